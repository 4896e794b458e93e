#include <gtest/gtest.h>

#include "config/records/cameras.h"
#include "config/types/defaults.h"

namespace zn {
namespace {

// ZnSession::LoadSyncSetup gives these sizes to its callers. A wrong size may also mean that a
// field was declared with the wrong type.
TEST(SetupRecords, HaveTheirSizes) {
    const struct {
        int32_t size, expected;
    } cases[] = {
        {cfgNONE().Size(), 4},
        {cfgSET_CAMERA().Size(), 12},
        {cfgSET_CAM_INFO().Size(), 16},
        {cfgSET_IPCAM_INFO().Size(), 4},
        {cfgSET_CAMABL_INFO().Size(), 8},
        {cfgSET_FRAME_INFO().Size(), 14},
        {cfgSET_CAMTIME().Size(), 144},
        {cfgSET_RECSCHD_ITEM().Size(), 6},
        {cfgSET_HOLIDAY_ITEM().Size(), 32},
        {cfgSET_BACKSCHD_ITEM().Size(), 57},
        {cfgSET_PTZINFO().Size(), 15},
        {cfgSET_PTZ_LIST().Size(), 12},
        {cfgSET_PRESET_TOUR_ITEM().Size(), 406},
        {cfgSET_PRESET_TOUR_CAM().Size(), 4},
        {cfgSET_PRESET_TOUR_CAM{.tours = {{}}}.Size(), 410},
        {cfgSET_MIC_INFO().Size(), 18},
        {cfgSET_ARMIN_ITEM().Size(), 150},
        {cfgSET_ARMOUT_ITEM().Size(), 294},
        {cfgSET_EXTOUT{.divisions = {{}, {}, {}}, .spots = {{}, {}}}.Size(), 130},
        {cfgSET_POS().Size(), 1},
        {cfgSET_POS_SETTING().Size(), 31},
        {cfgSET_POS_SETTING_LIST().Size(), 16},
        {cfgSET_POS_FORMAT_ITEM().Size(), 0},
        {cfgSET_KEYPAD().Size(), 14},
        {cfgSET_KEYPAD_INFO().Size(), 18},
        {cfgSET_EVTSTG().Size(), 19},
        {default_alarm_recording().Size(), 524},
        {cfgSET_ZONE_ITEM().Size(), 282},
        {cfgSET_MD_ZONE_ITEM().Size(), 288},
        {cfgSET_MD_ITEM().Size(), 36},
        {cfgSET_EVT_ARMIN_ITEM().Size(), 33},
        {cfgSET_VLOSS_ITEM().Size(), 21},
        {cfgSET_EMGC().Size(), 40},
        {cfgSET_NETINFO{.szSysName = u"Office", .szConnPwd = u"5829"}.Size(), 71},
        {cfgSET_PORT().Size(), 24},
        {cfgSET_DDNS().Size(), 14},
        {default_network_streams().Size(), 236},
        {cfgSET_EMG_MONITOR_ITEM().Size(), 41},
        {cfgSET_EMAIL_ITEM().Size(), 38},
        {cfgSET_EMAIL_GROUP().Size(), 6},
        {cfgSET_SYSTEM().Size(), 50},
        {cfgSET_LOG{.szPath = u"C:\\Log"}.Size(), 30},
        {cfgSET_SYS_USER().Size(), 8},
        {default_languages().Size(), 110},
        {default_date_formats().Size(), 116},
        {cfgSET_TIMESVR().Size(), 13},
        {cfgSET_TIMESYNCSCHD().Size(), 32},
        {cfgSET_DISPCAM{.items = {{.szName = u"Hall"}}}.Size(), 148},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.size, c.expected) << "in case " << &c - cases;
    }
}

TEST(SetupRecords, CopyAndCompareDeeply) {
    cfgSET_CAMERA cameras = default_cameras();
    cfgSET_CAMERA copy = cameras;
    EXPECT_EQ(copy, cameras);
    copy.items[5].ipcameras[0].szIpCamAddr = u"10.0.0.5";
    EXPECT_NE(copy, cameras);
    copy = cameras;
    EXPECT_EQ(copy, cameras);
    copy = copy;
    EXPECT_EQ(copy, cameras);

    copy.items[0].szName = nullptr;
    cameras = copy;
    EXPECT_NE(cameras.items[0].szName, SetupText(u""));
    EXPECT_EQ(cameras.items[0].szName, u"");
    EXPECT_EQ(cameras.items[0].szName, std::u16string());
    EXPECT_EQ(ZnStringW(), cameras.items[0].szName);
    copy.RemData();
    EXPECT_EQ(copy.items.size(), 0);
}

TEST(SetupRecords, HaveListsThatConsolesEdit) {
    SetupList<cfgSET_EMAIL_USER> users = {{u"Ann", u"a@x"}, {u"Bo", u"b@x"}};
    users.push_back({u"Cy", u"c@x"});
    users.erase(0);
    EXPECT_EQ(users, (SetupList<cfgSET_EMAIL_USER>{{u"Bo", u"b@x"}, {u"Cy", u"c@x"}}));
    EXPECT_EQ(users.get(1).szName, u"Cy");
    EXPECT_EQ(users.get(2).szName, u"");
    EXPECT_EQ(users.get(-1), cfgSET_EMAIL_USER());
    users.erase(1);
    users.erase(0);
    EXPECT_EQ(users.size(), 0);
}

// Some values of a new recorder, on which other programs rely.
TEST(SetupDefaults, AreThoseOfTheFactory) {
    const cfgSET_CAMERA cameras = default_cameras();
    ASSERT_EQ(cameras.items.size(), 32);
    EXPECT_EQ(cameras.items[31].szName, u"Camera 32");
    EXPECT_EQ(cameras.items[31].ipcameras[0].szIpCamModel, u"VORN PT");

    EXPECT_EQ(default_alarm_inputs().items[15].nID, 0);
    EXPECT_EQ(default_alarm_outputs().items[15].nID, 15);
    EXPECT_EQ(default_log().cbLogItem, 0x77Eu);
    EXPECT_EQ(default_network().uPort, 12000u);
    EXPECT_EQ(default_microphones().items[31].cbLinkCam, uint64_t{1} << 31);

    const cfgSET_CAMABL_INFO preset = default_presets().items[4];
    EXPECT_EQ(preset.uRGB, 0x6AB48Eu);
    EXPECT_EQ(preset.frames[31].vrfResFmt, 4370);
    EXPECT_EQ(preset.frames[31].vqtRecQlt, 4355);

    const cfgSET_MD_ITEM motion = default_motion().items[3];
    EXPECT_EQ(motion.uLinkCam, 8u);
    ASSERT_EQ(motion.zones.size(), 15);
    for (int z = 0; z < 15; ++z) {
        const bool all = z % 5 == 4;
        EXPECT_EQ(motion.zones[z].szZoneName == u"ALL", all);
        EXPECT_EQ(motion.zones[z].uZoneType, all);
        EXPECT_EQ(motion.zones[z].nSchdType, all ? z / 5 : -1);
        EXPECT_EQ(motion.zones[z].uMdSet[15], 0xFFFFu);
        EXPECT_EQ(motion.zones[z].uMdSet[16], 0u);
    }
    EXPECT_EQ(motion.zones[5].szZoneName, u"Area 1");
}

}  // namespace
}  // namespace zn
