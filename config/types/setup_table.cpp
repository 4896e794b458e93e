#include "config/types/setup_table.h"

#include "config/setup_types.h"
#include "config/types/defaults.h"

namespace zn {
namespace {

template <auto kMakeDefault>
constexpr SetupRow row(const char16_t* file, const char16_t* element, int flags = 0,
                       const char16_t* needed = u"", int at_least = 1) {
    using Record = decltype(kMakeDefault());
    return {file,
            element,
            flags,
            needed,
            at_least,
            &Record::record,
            [](void* target, const void* source) {
                *static_cast<Record*>(target) = *static_cast<const Record*>(source);
            },
            [](void* record) {
                Record made = kMakeDefault();
                // cfgNONE, cfgSET_DDNS and cfgSET_POS carry no version.
                if constexpr (requires { made.uVer; }) made.uVer = nsGetCurSetupVer();
                *static_cast<Record*>(record) = std::move(made);
            }};
}

// The row's number is the type.
constexpr SetupRow kRows[] = {
    row<empty_setup<cfgNONE>>(u"None.xml", u"camset"),
    row<default_cameras>(u"camera.xml", u"camset", kFixed, u"info"),
    row<default_ptz>(u"ptz_info.xml", u"ptzcamset", kFixed, u"info"),
    row<default_ptz_models>(u"ptz_list.xml", u"ptzlist", kReplaced, u"ptzitem"),
    row<default_microphones>(u"mic.xml", u"mic", kFixed, u"items"),
    row<default_alarm_inputs>(u"alarm_in.xml", u"alarm_in", kFixed, u"items"),
    row<default_alarm_outputs>(u"alarm_out.xml", u"alarm_out", kFixed, u"items"),
    row<default_external_outputs>(u"extout.xml", u"extout", 0, u"", 0),
    row<default_presets>(u"camability.xml", u"camability", kFixed, u"camablinfo"),
    row<default_camera_schedule>(u"camschedule.xml", u"camschd", kFixed, u"camtime", 3),
    row<default_recording_schedule>(u"recschedule.xml", u"recschd", kFixed,
                                    u"recschd_item\\rectime", 5),
    row<empty_setup<cfgSET_HOLIDAY>>(u"holiday.xml", u"holiday", kReplaced),
    row<default_event_storage>(u"evtstorage.xml", u"evtstorage"),
    row<default_alarm_recording>(u"armrec.xml", u"armrec", kFixed, u"items"),
    row<default_motion>(u"motion.xml", u"motion", kFixed, u"item"),
    row<default_object_watch>(u"objwch.xml", u"objwatch", kFixed, u"item"),
    row<default_alarm_events>(u"evtarmin.xml", u"evtarmin", kFixed, u"items"),
    row<default_video_loss>(u"vloss.xml", u"vloss", kFixed, u"items"),
    row<empty_setup<cfgSET_EMGC>>(u"emergency.xml", u"emergency", kInPlace),
    row<empty_setup<cfgSET_EMAIL>>(u"email.xml", u"email", kReplaced),
    row<empty_setup<cfgSET_EMAIL_GROUPLIST>>(u"emailgroup.xml", u"emailgrouplist", kReplaced),
    row<empty_setup<cfgSET_EMAIL_USERLIST>>(u"emailuser.xml", u"emailuserlist", kReplaced),
    row<default_network>(u"network.xml", u"networkinfo", kInPlace),
    row<empty_setup<cfgSET_EMG_MONITOR>>(u"emgc_monitor.xml", u"emgc_monitor", kReplaced),
    row<default_ports>(u"port.xml", u"port"),
    row<empty_setup<cfgSET_BACKSCHD>>(u"backschd.xml", u"backschd", kReplaced),
    row<default_log>(u"log.xml", u"log", kInPlace),
    row<default_time_servers>(u"timeserver.xml", u"timesvr", kReplaced),
    row<default_time_sync>(u"timesyncschd.xml", u"timesyncschd", kInPlace),
    row<default_languages>(u"language.xml", u"language", kReplaced),
    row<default_system>(u"system.xml", u"system", kInPlace),
    row<default_ddns>(u"ddns.xml", u"ddns", kInPlace),
    row<default_network_streams>(u"netstreamset.xml", u"netstreamset", kFixed),
    row<default_pos>(u"pos.xml", u"pos", kInPlace | kReplaced),
    row<empty_setup<cfgSET_POS_SETTING_LIST>>(u"pos_list.xml", u"pos_list", kReplaced),
    row<default_pos_formats>(u"pos_format.xml", u"format_list", kReplaced),
    row<default_system_info>(u"sys_info.xml", u"sys_info"),
    row<default_system_user>(u"sys_user.xml", u"sys_user"),
    row<default_date_formats>(u"dtformat.xml", u"dtformat"),
    row<default_preset_tours>(u"preset_tour.xml", u"tour_list", kReplaced),
    row<default_keypads>(u"keypad.xml", u"keypad", kFixed),
};

}  // namespace

const SetupRow* find_setup_row(int type) {
    return type >= 0 && type < count_setup_rows() ? &kRows[type] : nullptr;
}

int count_setup_rows() { return std::size(kRows); }

}  // namespace zn
