#include "server/engine/context/settings/server_settings.h"

#include <gtest/gtest.h>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "config/types/defaults.h"

namespace zn {
namespace {

class ServerSettingsTest : public testing::Test {
 protected:
    ServerSettingsTest() {
        fs_del_dir(kFolder);
        SetupManager::SetRepositoryName(kFolder);
    }
    static constexpr char16_t kFolder[] = u"C:\\settings";
    ServerSettings settings_;
};

TEST_F(ServerSettingsTest, ARecordThatWasHandedOutOutlivesTheSavingOfANewOne) {
    const auto before = settings_.Get<cfgSET_NETINFO>();
    cfgSET_NETINFO changed = *before;
    changed.szSysName = u"Shop";
    uint8_t* image;
    uint32_t length;
    SetupManager().SaveToMemory(&changed, kSetupNetwork, image, length);
    EXPECT_EQ(settings_.SetSetupFileData(kSetupNetwork, image, length), 0);
    delete[] image;

    EXPECT_EQ(before->szSysName, u"DVR");
    EXPECT_EQ(settings_.Get<cfgSET_NETINFO>()->szSysName, u"Shop");
    EXPECT_EQ(ServerSettings().Get<cfgSET_NETINFO>()->szSysName, u"Shop");
}

TEST_F(ServerSettingsTest, WhatIsNotSavedIsToldAsAFailure) {
    std::vector<uint8_t> image;
    ASSERT_EQ(settings_.GetSetupFileData(kSetupLog, image), 0);
    EXPECT_NE(settings_.SetSetupFileData(kSetupNetwork, image.data(), image.size()), 0);
    EXPECT_NE(settings_.SetSetupFileData(kSetupLog, image.data(), 0), 0);
    for (int no_type : {-1, 0, 41}) {
        std::vector<uint8_t> none;
        EXPECT_NE(settings_.GetSetupFileData(no_type, none), 0);
        EXPECT_NE(settings_.SetSetupFileData(no_type, image.data(), image.size()), 0);
    }

    fs_del_file(u"C:\\settings\\log.xml");
    fs_mak_dir(u"C:\\settings\\log.xml\\in the way");
    EXPECT_NE(settings_.SetSetupFileData(kSetupLog, image.data(), image.size()), 0);
    EXPECT_NE(settings_.Set(default_log()), 0);
}

TEST_F(ServerSettingsTest, EventProtectionAlwaysReadsAsOff) {
    cfgSET_SYSTEM system = default_system();
    system.bUseEventProtect = 1;
    SetupManager().Save(&system, kSetupSystem);
    std::vector<uint8_t> image;
    settings_.GetSetupFileData(kSetupSystem, image);
    SetupManager().LoadFromMemory(&system, kSetupSystem, image.data(), image.size());
    EXPECT_EQ(system.bUseEventProtect, 0);
}

TEST_F(ServerSettingsTest, CamerasThatAFileLacksAreRecordedLikeNewOnes) {
    cfgSET_RECSCHD whole = default_recording_schedule();
    whole.items[0].tables[3].uIdx[5] = kRecordMotion;
    cfgSET_RECSCHD half = whole;
    half.items.resize(2);
    half.items[0].tables.resize(8);
    SetupManager().Save(&half, kSetupRecordSchedule);
    EXPECT_TRUE(*settings_.Get<cfgSET_RECSCHD>() == whole);
}

TEST_F(ServerSettingsTest, AnOldMotionRecordGetsZonesForEachKindOfDay) {
    cfgSET_MOTION old = default_motion();
    old.uVer = 1;
    old.items[0].zones = {{.uBlockCnt = 16, .uLevel = 33, .uMdSet = {5}},
                          {.uBlockCnt = 4},
                          {.uBlockCnt = 64}};  // more rows than a zone has, and two zones too few
    SetupManager().Save(&old, kSetupMotion);
    settings_.LoadAll();

    const auto motion = ServerSettings().Get<cfgSET_MOTION>();
    const auto& zones = motion->items[0].zones;
    ASSERT_EQ(zones.size(), 15);
    for (int day = 0; day < 3; day++) {
        const cfgSET_MD_ZONE_ITEM* group = &zones[5 * day];
        EXPECT_EQ(group[0].szZoneName, u"Area 1");
        EXPECT_EQ(group[0].uLevel, 33);
        EXPECT_EQ(group[0].uMdSet[0], 5u);
        EXPECT_EQ(group[0].nSchdType, -1);
        EXPECT_EQ(group[1].uMdSet[3], 15u);
        EXPECT_EQ(group[1].uMdSet[4], 0u);
        EXPECT_EQ(group[4].szZoneName, u"ALL");
        EXPECT_EQ(group[4].nSchdType, day);
    }
}

TEST_F(ServerSettingsTest, ADailyTimeSyncIsNextDueWithinADayAtItsHour) {
    for (uint16_t hour : {0, 12, 23}) {
        settings_.Set(cfgSET_TIMESYNCSCHD{.bUseSchd = 1, .uMode = 1, .uDay = 1, .uHour = hour});
        utime before, after;
        getcurutime(&before);
        settings_.UpdateTimeSyncSchd();
        getcurutime(&after);
        const utime due =
            settings_.Get<cfgSET_TIMESYNCSCHD>()->utLastUpdateTime + kDay + hour * kHour;
        EXPECT_GT(due, before - kHour);  // the hour by which daylight time may shift it
        EXPECT_LE(due, after + kDay + kHour);
        EXPECT_EQ(due % (15 * kMinute), 0);
    }
}

}  // namespace
}  // namespace zn
