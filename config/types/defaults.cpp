#include "config/types/defaults.h"

#include "config/ptz_scripts.h"
#include "media/records/camera_count.h"
#include "media/records/ddns_defaults.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kCameras = kMostCameras;
constexpr int kContacts = 16;  // alarm inputs, and as many outputs
constexpr COLORREF kBlue = 0xFF0000;

template <class Make>
auto list_of(int count, Make make) {
    SetupList<decltype(make(0))> list;
    list.resize(count);
    for (int i = 0; i < count; ++i) list[i] = make(i);
    return list;
}

// Adds 1 to the index, because people count from 1.
SetupText numbered(const char16_t* pattern, int index) {
    return platform::format(pattern, index + 1);
}

constexpr uint64_t bit(int index) { return uint64_t{1} << index; }

}  // namespace

cfgSET_CAMERA default_cameras() {
    return {.items = list_of(kCameras, [](int i) {
                return cfgSET_CAM_INFO{.bEnable = 1,
                                       .szName = numbered(u"Camera %d", i),
                                       .btBrightness = 127,
                                       .btContrast = 127,
                                       .btHue = 127,
                                       .btSaturation = 127,
                                       .ipcameras = {{.szIpCamModel = kUsualIpCamModel}}};
            })};
}

cfgSET_PTZ_CAM default_ptz() {
    return {.items = list_of(kCameras, [](int) {
                return cfgSET_PTZINFO{.szPTZModelName = u"Unknown",
                                      .nPTZBps = 9600,
                                      .uPort = 1,
                                      .uDatabit = 8,
                                      .uStopbit = 1};
            })};
}

cfgSET_PTZ_LIST default_ptz_models() {
    const std::u16string folder = ptz_script_folder();
    cfgSET_PTZ_LIST list;
    if (!folder.empty()) list = {.szPath = folder, .items = list_ptz_models(folder)};
    return list;
}

cfgSET_MIC default_microphones() {
    return {.items = list_of(kCameras, [](int i) {
                return cfgSET_MIC_INFO{.bEnable = 1,
                                       .szAudName = numbered(u"Audio %d", i),
                                       .bLive = 1,
                                       .bAgc = 1,
                                       .uVolume = 10,
                                       .uSampleRate = 8,
                                       .uSampleSize = 8,
                                       .cbLinkCam = bit(i)};
            })};
}

// All inputs have the number 0, unlike the outputs.
cfgSET_ARMIN default_alarm_inputs() {
    return {.items = list_of(kContacts, [](int i) {
                cfgSET_ARMIN_ITEM item = {.szName = numbered(u"AI %d", i), .uDiscardTime = 1000};
                std::ranges::fill(item.bOnOff, 1);
                return item;
            })};
}

cfgSET_ARMOUT default_alarm_outputs() {
    return {.items = list_of(kContacts, [](int i) {
                cfgSET_ARMOUT_ITEM item = {.nID = static_cast<uint16_t>(i),
                                           .szName = numbered(u"AO %d", i),
                                           .nRunTime = 10,
                                           .uRetryTimes = 3};
                std::ranges::fill(item.bOnOff, 1);
                return item;
            })};
}

cfgSET_EXTOUT default_external_outputs() {
    return {.uMode = 1,
            .uDwellTime = 3,
            .uCurDiv = 4,
            .divisions = {{.uDiv = 4, .cbDivCam = bit(4) - 1},
                          {.uDiv = 9, .cbDivCam = bit(9) - 1},
                          {.uDiv = 16, .cbDivCam = bit(16) - 1}},
            .spots = {{.uDwellTime = 3}, {.uDwellTime = 3}}};
}

cfgSET_CAMABILITY default_presets() {
    // The colours of the five presets in the week plan, chosen for a dark page: teal, amber, blue,
    // rose, green.
    static constexpr COLORREF kColours[] = {0x8A8F3D, 0x54B3E0, 0xC89480, 0x9A7CC9, 0x6AB48E};
    return {.items = list_of(std::size(kColours), [](int i) {
                return cfgSET_CAMABL_INFO{.szName = numbered(u"Type %d", i),
                                          .uRGB = kColours[i],
                                          .frames = list_of(kCameras, [](int) {
                                              return cfgSET_FRAME_INFO{.uRecQuality = 90,
                                                                       .vrfResFmt = 0x1112,
                                                                       .uWidth = 352,
                                                                       .uHeight = 240,
                                                                       .uFrameRate = 10,
                                                                       .uFrameRateX = 30,
                                                                       .vqtRecQlt = 0x1103};
                                          })};
            })};
}

cfgSET_CAMSCHD default_camera_schedule() {
    return {.items = list_of(3, [](int) { return cfgSET_CAMTIME{}; })};
}

cfgSET_RECSCHD default_recording_schedule() {
    return {.items = list_of(3, [](int day) {
                return cfgSET_RECSCHD_ITEM{.uRecSchdType = static_cast<uint16_t>(day),
                                           .tables = list_of(kCameras, [](int) {
                                               cfgSET_RECTIME table;
                                               std::ranges::fill(table.uIdx, kRecordAlways);
                                               return table;
                                           })};
            })};
}

cfgSET_EVTSTG default_event_storage() {
    return {.uContinue = 30, .uAlm = 20, .uPreAlm = 10, .uMotion = 30, .uEtcEvt = 10};
}

cfgSET_ARMREC default_alarm_recording() {
    return {.items = list_of(kCameras, [](int) {
                return cfgSET_ARMREC_INFO{
                    .nPreQuality = 70, .nPreFrame = 30, .nPostQuality = 70, .nPostFrame = 30};
            })};
}

// What motion detection and object watch do on an event of camera `i`.
template <class Item>
static Item default_watch(int i, uint8_t use) {
    return {.bUse = use,
            .uPreRecTime = 5,
            .uPostRecTime = 5,
            .uLinkCam = bit(i),
            .uPresetCam = static_cast<uint16_t>(i)};
}

template <class Zone>
static Zone default_zone(SetupText name) {
    return {.szZoneName = name, .uBlockCnt = 16, .uLevel = 60, .bDispArea = 1, .clrRGB = kBlue};
}

template <class Zone>
static void select_all_blocks(Zone& zone) {
    std::fill_n(zone.uMdSet, 16, 0xFFFF);  // 16 rows of 16 blocks
}

// Each camera has five zones for each of the three kinds of days. At first only the fifth, the
// whole picture, is in force.
cfgSET_MOTION default_motion() {
    return {.items = list_of(kCameras, [](int i) {
                auto item = default_watch<cfgSET_MD_ITEM>(i, 1);
                item.zones = list_of(3 * kMotionAreas, [](int z) {
                    const bool all = z % kMotionAreas == kMotionAreas - 1;
                    auto zone = default_zone<cfgSET_MD_ZONE_ITEM>(
                        all ? u"ALL" : numbered(u"Area %d", z % kMotionAreas));
                    zone.uZoneType = all;
                    zone.nSchdType = static_cast<int16_t>(all ? z / kMotionAreas : -1);
                    select_all_blocks(zone);
                    return zone;
                });
                return item;
            })};
}

cfgSET_OBJWCH default_object_watch() {
    return {.items = list_of(kCameras, [](int i) {
                auto item = default_watch<cfgSET_OBJWCH_ITEM>(i, 0);
                item.zones = list_of(5, [](int z) {
                    auto zone = default_zone<cfgSET_ZONE_ITEM>(numbered(u"Zone%d", z));
                    if (z == 0) select_all_blocks(zone);
                    return zone;
                });
                return item;
            })};
}

cfgSET_EVT_ARMIN default_alarm_events() {
    return {.items = list_of(kContacts, [](int i) {
                return cfgSET_EVT_ARMIN_ITEM{
                    .uPreRecTime = 5, .uPostRecTime = 5, .uPresetCam = static_cast<uint16_t>(i)};
            })};
}

cfgSET_VLOSS default_video_loss() {
    return {.items = list_of(kCameras, [](int) { return cfgSET_VLOSS_ITEM{}; })};
}

cfgSET_NETINFO default_network() {
    return {.szSysName = u"DVR",
            .btConType = 1,
            .uPort = 12000,
            .uBandwidth = 1'000'000,
            .uMaxAcceptable = 100,
            .uLiveVideoQuality = 70,
            .bAllowWebDVR = 1,
            .bAllowCMS = 1,
            .szConnPwd = u"5829",
            .uUpAgentPort = 12004};
}

cfgSET_PORT default_ports() {
    return {.uDvrPort = 12000, .uBackupPort = 12001, .uEmgMonPort = 12005, .uWebDvrPort = 12003};
}

cfgSET_LOG default_log() {
    return {.szPath = u"C:\\Log",
            .uDuration = 30,
            .uMaxSize = 1000,
            .cbLogItem = 0x77E};  // all types but searches and motion
}

cfgSET_TIMESVR default_time_servers() {
    return {.szSelSvrName = u"pool.ntp.org",
            .items = {{u"time.cloudflare.com"}, {u"time.nist.gov"}, {u"pool.ntp.org"}}};
}

cfgSET_TIMESYNCSCHD default_time_sync() {
    return {.uMode = kSyncDaily, .uCycleHour = 12, .uDay = 1, .uHour = 6, .uOverwriteMode = 1};
}

cfgSET_LANGUAGE default_languages() {
    static constexpr const char16_t* kNames[] = {
        u"English", u"Japanese", u"Chinese",    u"French",  u"German",
        u"Italian", u"Polish",   u"Portuguese", u"Russian", u"Spanish",
    };
    return {.szLang = kNames[0], .items = list_of(std::size(kNames), [](int i) {
                                     return cfgSET_LANG_ITEM{static_cast<uint16_t>(i), kNames[i]};
                                 })};
}

cfgSET_SYSTEM default_system() {
    return {.uVideFormat = kVideoNtsc,
            .uDwellTime = 3,
            .uIplbTime = 300,
            .uIbakTime = 300,
            .uRetentionType = kKeepHours,
            .uRetentionTime = 6};
}

cfgSET_DDNS default_ddns() {
    return {.szHostAddr = u"ddns.zorvane.example",  // the owner replaces it by a real service
            .uServerPort = kDdnsServerPort,
            .uClientPort = kDdnsClientPort,
            .uRefreshTime = kDdnsRefreshSeconds};
}

cfgSET_NETSTREAM default_network_streams() {
    return {.items = list_of(kCameras, [](int) {
                return cfgSET_NETSTREAM_ITEM{
                    .uFrameRate = 10, .vrfResolution = 0x1112, .vqtQuality = 0x2103};
            })};
}

cfgSET_POS default_pos() { return {.bUse = 1}; }

cfgSET_POS_FORMAT_LIST default_pos_formats() {
    return {.items = {{.szPosFormatModel = u"VSI-Pro",
                       .szExceptionCode = u"NO SALE",
                       .szMachineTrans = u"0001",
                       .szKey_STrans = u"000001",
                       .szKey_ETrans = u"CHANGE",
                       .szCancel = u"V-",
                       .szMoney = u"B",
                       .szTotal = u"***TOTAL",
                       .szDate = u"YYYY/MM/DD",
                       .szTime = u"HH:mm:ss",
                       .szCash = u"CASH",
                       .szCard = u"CARD",
                       .szUserCutoff0 = u"SUBTOTAL",
                       .szUserCutoff1 = u"VAT",
                       .szUserCutoff2 = u"FOOD",
                       .szUserCutoff3 = u"NET",
                       .szUserCutoff4 = u"ITEMS"}}};
}

cfgSET_SYS_INFO default_system_info() { return {.szLocation = u"Office"}; }

cfgSET_SYS_USER default_system_user() { return {.szDefLoginId = u"admin"}; }

cfgSET_DTFORMAT default_date_formats() {
    return {.lpCurDateFormat = u"YYYY/MM/DD",
            .lpCurTimeFormat = u"HH:mm:ss",
            .lpCurDelimiter = u"/",
            .delimiters = {{0, u"/"}, {0, u"."}, {0, u"-"}},
            .formats = {{0, u"YYYY/MM/DD"},
                        {0, u"MM/DD/YYYY"},
                        {0, u"DD/MM/YYYY"},
                        {1, u"HH:mm:ss"},
                        {1, u"hh:mm:ss"},
                        {1, u"tt hh:mm:ss"},
                        {1, u"hh:mm:ss tt"}}};
}

cfgSET_PRESET_TOUR default_preset_tours() {
    return {.items = list_of(kCameras, [](int i) { return cfgSET_PRESET_TOUR_CAM{.ciCam = i}; })};
}

cfgSET_KEYPAD default_keypads() {
    return {.uDvrId = 1, .items = list_of(kMostKeypads, [](int i) {
                             return cfgSET_KEYPAD_INFO{.uKeypadId = static_cast<uint16_t>(i),
                                                       .szKeypadName = numbered(u"Keypad %d", i),
                                                       .szModelName = u"KPX-7100",
                                                       .nBps = 9600,
                                                       .nAddress = 1,
                                                       .uPort = 1,
                                                       .uDatabit = 8};
                         })};
}

}  // namespace zn
