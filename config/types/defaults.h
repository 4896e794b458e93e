// The first settings of a new recorder. They also replace what a damaged settings file has lost.
// When a file is whole and only lacks an attribute, the attribute gets its default from the
// record's list of fields instead (config/records/field_list.h).
//
// A record that is loaded with these values also gets the current version in uVer, and "" for every
// text that is not set here.
#pragma once

#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/events.h"
#include "config/records/network.h"
#include "config/records/ptz.h"
#include "config/records/schedules.h"
#include "config/records/system.h"

namespace zn {

template <class Record>
Record empty_setup() {
    return {};
}
cfgSET_CAMERA default_cameras();
cfgSET_PTZ_CAM default_ptz();
cfgSET_PTZ_LIST default_ptz_models();
cfgSET_MIC default_microphones();
cfgSET_ARMIN default_alarm_inputs();
cfgSET_ARMOUT default_alarm_outputs();
cfgSET_EXTOUT default_external_outputs();
cfgSET_CAMABILITY default_presets();
cfgSET_CAMSCHD default_camera_schedule();
cfgSET_RECSCHD default_recording_schedule();
cfgSET_EVTSTG default_event_storage();
cfgSET_ARMREC default_alarm_recording();
cfgSET_MOTION default_motion();
cfgSET_OBJWCH default_object_watch();
cfgSET_EVT_ARMIN default_alarm_events();
cfgSET_VLOSS default_video_loss();
cfgSET_NETINFO default_network();
cfgSET_PORT default_ports();
cfgSET_LOG default_log();
cfgSET_TIMESVR default_time_servers();
cfgSET_TIMESYNCSCHD default_time_sync();
cfgSET_LANGUAGE default_languages();
cfgSET_SYSTEM default_system();
cfgSET_DDNS default_ddns();
cfgSET_NETSTREAM default_network_streams();
cfgSET_POS default_pos();
cfgSET_POS_FORMAT_LIST default_pos_formats();
cfgSET_SYS_INFO default_system_info();
cfgSET_SYS_USER default_system_user();
cfgSET_DTFORMAT default_date_formats();
cfgSET_PRESET_TOUR default_preset_tours();
cfgSET_KEYPAD default_keypads();

}  // namespace zn
