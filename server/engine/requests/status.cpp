// What the recorder is, and how it does.
#include "common/files/file_io.h"
#include "common/program/module_path.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/network.h"
#include "config/records/system.h"
#include "net/sockets/address.h"
#include "platform/text/format.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/disk_health.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/alarms/alarm_control.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/requests/handlers.h"
#include "services/system/system_info.h"

namespace zn::requests {
namespace {

std::u16string name_or(const SetupText& name, const char16_t* pattern, int index) {
    return name == u"" ? platform::format(pattern, index + 1) : name.c_str();
}

template <size_t kSize>
std::u16string text_of(const char16_t (&field)[kSize]) {
    return {field, std::find(field, field + kSize, u'\0')};
}

PKB_HDD_STATUS_RSP::Disk describe_disk(uint32_t number, const _tagSmartAttribute& attributes,
                                       const _tagSmartThreshold& least) {
    constexpr int kHighestTemperature = 54;
    const _tagSmartThreshold& now = attributes.values;
    PKB_HDD_STATUS_RSP::Disk disk{
        number,
        {.values = {now.temperature, now.transfer_errors, now.power_cycles, now.power_on_hours,
                    now.read_errors, now.reallocated_sectors, now.seek_errors, now.spin_up_time,
                    now.start_stop_count, now.write_errors}},
        {text_of(attributes.model), text_of(attributes.serial_number)}};
    uint32_t* const warnings = disk.health.warnings;
    warnings[SmartValues::kTemperature] = now.temperature > kHighestTemperature;
    warnings[SmartValues::kTransferErrors] =
        is_in_danger(now.transfer_errors, least.transfer_errors);
    warnings[SmartValues::kReadErrors] = is_in_danger(now.read_errors, least.read_errors);
    warnings[SmartValues::kSeekErrors] = is_in_danger(now.seek_errors, least.seek_errors);
    warnings[SmartValues::kWriteErrors] = is_in_danger(now.write_errors, least.write_errors);
    return disk;
}

// A user who may not see a camera isn't told how it records, because that would tell him of motion
// there. His consoles show nothing of the camera anyway.
uint32_t told_record_type(const Request& request, int camera) {
    return request.client.sees(camera) ? request.ctx.states().GetRecType(camera) : kRecNone;
}
uint32_t told_state(const Request& request, int camera) {
    const uint32_t state = request.ctx.states().GetCamState(camera);
    return request.client.sees(camera) ? state : state & ~kCameraInstantRecording;
}

}  // namespace

bool get_server_info(Request& request) {
    DvrSvrCtx& ctx = request.ctx;
    ServerSettings& settings = ctx.settings();
    for (const SetupType type :
         {kSetupCamera, kSetupNetwork, kSetupAlarmIn, kSetupAlarmOut, kSetupSystem}) {
        if (!settings.GetSetupData(type))
            return request.Answer(PKB_SVR_INFO_FAILURE{}, kResultFailed);
    }
    PKB_SVR_INFO_RSP info;
    info.version = settings.GetZnVer();
    info.protocol = kProtocolVersion;
    info.model = ctx.capture().GetModelType();
    info.name = name_or(settings.Get<cfgSET_NETINFO>()->szSysName, u"Zorvane", 0);
    const CameraStates& states = ctx.states();
    const auto cameras = settings.Get<cfgSET_CAMERA>();
    for (int i = 0; i < ctx.GetCamCount(); ++i) {
        info.cameras.push_back({name_or(cameras->items.get(i).szName, u"Camera%02d", i),
                                states.GetCamType(i), told_state(request, i),
                                told_record_type(request, i)});
    }
    const auto inputs = settings.Get<cfgSET_ARMIN>();
    for (int i = 0; i < ctx.GetAlarmInCount(); ++i) {
        info.alarm_inputs.push_back(
            {name_or(inputs->items.get(i).szName, u"AlarmIn%02d", i), states.GetArmInSts(i)});
    }
    const auto outputs = settings.Get<cfgSET_ARMOUT>();
    for (int i = 0; i < ctx.alarms().output_count(); ++i) {
        info.alarm_outputs.push_back(
            {name_or(outputs->items.get(i).szName, u"AlarmOut%02d", i), states.GetArmOutSts(i)});
    }
    info.video_format = settings.Get<cfgSET_SYSTEM>()->uVideFormat;
    info.audio.resize(ctx.GetAudioCount());
    return request.Answer(info);
}

bool get_server_version(Request& request) {
    return request.Answer(request.ctx.settings().GetZnVer());
}

bool get_system_info(Request& request) {
    const PcDescription& pc = request.ctx.pc();
    return request.Answer(PKB_SVRSYS_INFO_RSP{pc.processor, pc.system_name, pc.system_version,
                                              pc.service_pack, pc.lan_card, pc.graphics_card,
                                              pc.memory});
}

bool get_camera_states(Request& request) {
    const CameraStates& states = request.ctx.states();
    PKB_CAM_STS_RSP answer;
    for (int i = 0; i < request.ctx.GetCamCount(); ++i) {
        answer.cameras.push_back(
            {states.GetCamType(i), told_record_type(request, i), told_state(request, i)});
    }
    return request.Answer(answer);
}

bool get_alarm_inputs(Request& request) {
    PKB_ARMIN_STS_RSP answer;
    for (int i = 0; i < request.ctx.GetAlarmInCount(); ++i) {
        answer.states.push_back(request.ctx.states().GetArmInSts(i));
    }
    return request.Answer(answer);
}

bool get_alarm_outputs(Request& request) {
    PKB_ARMOUT_STS_RSP answer;
    for (int i = 0; i < request.ctx.alarms().output_count(); ++i) {
        answer.states.push_back(request.ctx.states().GetArmOutSts(i));
    }
    return request.Answer(answer);
}

bool get_serial_ports(Request& request) {
    std::vector<stSerialPortInfo> ports;
    SystemInfo::GetSerialPortInfo(ports);
    PKB_GET_COMPORT_RSP answer;
    for (const stSerialPortInfo& port : ports) {
        answer.ports.push_back({static_cast<uint16_t>(port.number), port.usb, port.port_name,
                                port.friendly_name, port.description});
    }
    return request.Answer(answer);
}

bool get_disk_health(Request& request) {
    DvrSvrCtx& ctx = request.ctx;
    PKB_HDD_STATUS_RSP answer;
    for (int disk = 0; disk < ctx.disks().GetHddDeviceCnt(); ++disk) {
        _tagSmartAttribute attributes;
        _tagSmartThreshold thresholds;
        if (!ctx.disks().GetHddStatus(disk, &attributes, &thresholds)) continue;
        answer.disks.push_back(describe_disk(disk, attributes, thresholds));
    }
    for (const DB_ALLOC_ITEM& drive : ctx.store().GetHddDrives()) {
        if (drive.in_use) answer.drives.push_back(static_cast<char16_t>(drive.letter));
    }
    const StoreFigures figures = ctx.store().GetDBAllocedInfo().value_or(StoreFigures{});
    answer.total = figures.total;
    answer.used = figures.used;
    answer.used_by_events = figures.events;
    return request.Answer(answer);
}

// A port also counts as used when it belongs to a program of the suite that does not run just now.
bool is_port_used(Request& request, const uint32_t& port) {
    ServerSettings& settings = request.ctx.settings();
    const auto network = settings.Get<cfgSET_NETINFO>();
    const bool ours = port == network->uPort || port == network->uUpAgentPort ||
                      port == settings.Get<cfgSET_PORT>()->uWebDvrPort ||
                      port == kBackupConsolePort;
    const bool used = ours || port > UINT16_MAX || sock_is_port_used(static_cast<uint16_t>(port));
    return request.Answer(PKB_PORT_USED_RSP{port, used});
}

bool get_remote_count(Request& request) {
    return request.Answer(PKB_REMOTE_COUNT_RSP{request.ctx.clients().GetConnectionCount()});
}

bool get_server_list(Request& request) {
    ZnStringW folder;
    GetModuleDir(folder);
    PKB_GET_SVR_LIST_RSP answer;
    if (FileIO file; file.Open((folder.str() + u"\\svrlist.xml").c_str(),
                               kFileRead | kFileShareRead | kFileShareWrite | kFileShareDelete)) {
        answer.file.resize(file.GetFileSize32());
        answer.file.resize(
            file.Read(answer.file.data(), static_cast<uint32_t>(answer.file.size())));
    }
    return request.Answer(answer);
}

}  // namespace zn::requests
