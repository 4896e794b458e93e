#include "server/engine/context/settings/server_settings.h"

#include <gtest/gtest.h>

#include <thread>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "config/types/defaults.h"
#include "platform/files/path_parts.h"
#include "platform/text/utf.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/lost_files.h"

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

TEST_F(ServerSettingsTest, ARecordInUseStaysAsItIsWhenANewOneIsSaved) {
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

// `is_fit` may wait for a drive that hangs.
TEST_F(ServerSettingsTest, OthersSaveWhileARecordIsJudged) {
    std::vector<uint8_t> image;
    ASSERT_EQ(settings_.GetSetupFileData(kSetupLog, image), 0);
    int times = 0;
    const auto is_fit = [&](const void*) {
        if (++times == 1) std::thread([&] { settings_.Set(default_log()); }).join();
        return true;
    };
    EXPECT_EQ(settings_.SetSetupFileData(kSetupLog, image.data(), image.size(), is_fit), 0);
    EXPECT_EQ(times, 2);  // again, because the record was saved meanwhile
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

TEST_F(ServerSettingsTest, WhatWasSavedAnewIsNoLongerToldAsLost) {
    settings_.LoadAll();
    std::vector<uint8_t> image;
    ASSERT_EQ(settings_.GetSetupFileData(kSetupLog, image), 0);
    const std::u16string file = SetupManager().GetFileName(kSetupLog);
    for (const std::string what : {"", "<LOG"}) {
        fs_replace_file(file.c_str(), what.data(), what.size());
        ServerSettings after;
        after.LoadAll();
        EXPECT_TRUE(was_lost(file));
        EXPECT_EQ(after.SetSetupFileData(kSetupLog, image.data(), image.size()), 0);
        EXPECT_FALSE(was_lost(file));
        EXPECT_TRUE(fs_is_exist((file + u".old").c_str()));
    }
}

// A folder in the file's place stands for a file that the recorder may not read: tests may run as
// root, who can read every file.
constexpr struct {
    const char* what;
    void (*happen)(const std::u16string& file, const std::string& bytes);
} kMishaps[] = {
    {"not readable",
     [](auto& file, auto&) { fs_del_file(file.c_str()), fs_mak_dir(file.c_str()); }},
    {"missing", [](auto& file, auto&) { fs_del_file(file.c_str()); }},
    {"empty", [](auto& file, auto&) { fs_replace_file(file.c_str(), "", 0); }},
    {"cut", [](auto& file,
               auto& bytes) { fs_replace_file(file.c_str(), bytes.data(), bytes.size() / 2); }},
    {"noise",
     [](auto& file, auto& bytes) {
         std::string noise(bytes.size(), 0);
         for (size_t i = 0; i < noise.size(); i++) noise[i] = static_cast<char>(i * i >> 3);
         fs_replace_file(file.c_str(), noise.data(), noise.size());
     }},
};

TEST_F(ServerSettingsTest, WhateverBefallsItsFilesAllCamerasAreRecordedAndNothingIsDeleted) {
    settings_.LoadAll();
    settings_.Update<cfgSET_SYSTEM>([](cfgSET_SYSTEM& system) {
        system.uDbWriteType = 1;  // stops when full
        system.bUseDBAutoDel = 1, system.uRetentionType = 2, system.uRetentionTime = 30;
    });
    settings_.Update<cfgSET_CAMERA>([](cfgSET_CAMERA& cameras) { cameras.items[6].bCovert = 1; });
    settings_.Update<cfgSET_NETINFO>([](cfgSET_NETINFO& network) { network.btConType = 0; });
    SetupManager manager;
    std::map<std::u16string, std::string> files;
    for (int type = 1; type < manager.GetSchemaCount(); type++)
        files[manager.GetFileName(type)] = *read_setup_file(manager.GetFileName(type));

    for (const auto& [what, happen] : kMishaps) {
        SCOPED_TRACE(what);
        for (const auto& [file, bytes] : files) happen(file, bytes);
        ServerSettings left;
        left.LoadAll();
        const auto cameras = left.Get<cfgSET_CAMERA>();
        const auto hours = left.Get<cfgSET_RECSCHD>();
        const auto rates = left.Get<cfgSET_CAMABILITY>();
        for (int camera = 0; camera < 16; camera++) {
            EXPECT_TRUE(cameras->items.get(camera).bEnable);
            EXPECT_EQ(cameras->items.get(camera).bCovert, camera == 6);
            EXPECT_EQ(hours->items.get(2).tables.get(camera).uIdx[143], kRecordAlways);
            EXPECT_GT(rates->items.get(0).frames.get(camera).uFrameRate, 0);
        }
        const auto system = left.Get<cfgSET_SYSTEM>();
        EXPECT_EQ(system->uDbWriteType, 1);
        EXPECT_TRUE(!system->bUseDBAutoDel || system->uRetentionTime == 30);
        EXPECT_EQ(left.Get<cfgSET_NETINFO>()->btConType, 0) << "closed to other PCs";

        std::u16string told;
        ServerLog log;
        log.UpdateLogWriteSet(*left.Get<cfgSET_LOG>());
        log.AddListener([&](auto, auto, const std::u16string& text) { told += text; });
        tell_lost_settings(left, log);
        for (const auto& [file, bytes] : files) {
            EXPECT_NE(told.find(platform::name_of(file)), told.npos) << platform::to_utf8(file);
            fs_del_dir(file.c_str());
            fs_del_file((file + u".bad").c_str());
            fs_replace_file(file.c_str(), bytes.data(), bytes.size());
        }
        // Files that could not be read are taken as soon as they can be.
        EXPECT_EQ(left.ReadAgain().size(), happen == kMishaps[0].happen ? files.size() : 0);
    }
}

TEST_F(ServerSettingsTest, SchedulesKeepTheirLocalTimesInAnotherTimeZone) {
    const auto reading = [](auto time) { return utime_to_localutime(static_cast<utime>(time)); };
    const auto clock = [&](utime time) { return (reading(time) % kDay + kDay) % kDay; };
    const char* const zone = getenv("TZ");
    const std::string before = zone ? zone : "";
    setenv("TZ", "UTC0", 1);
    settings_.LoadAll();
    utime summer = 0, winter = 0;
    localstm_to_utime({2026, 7, 0, 1, 7, 0, 0, 0}, summer, 1);
    localstm_to_utime({2026, 1, 0, 1, 0, 0, 0, 0}, winter, 1);
    // One entry as the page saves it for a backup at 07:00 of what was recorded from 00:00 to
    // 06:00, and one with a date.
    settings_.Set(cfgSET_BACKSCHD{
        .items = {{.utStartTime = 7 * kHour, .utRangeEnd = 6 * kHour}, {.utStartTime = summer}}});
    settings_.Set(cfgSET_HOLIDAY{.items = {{.utStart = static_cast<uint64_t>(winter)}}});
    for (const char* const next : {"CET-1CEST,M3.5.0,M10.5.0/3", "JST-9", "EST5EDT,M3.2.0,M11.1.0",
                                   "AEST-10AEDT,M10.1.0,M4.1.0/3", "UTC0"}) {
        setenv("TZ", next, 1);
        EXPECT_EQ(settings_.FollowTimeZone().size(), 2u);
        EXPECT_TRUE(settings_.FollowTimeZone().empty());
        const auto backups = settings_.Get<cfgSET_BACKSCHD>();
        EXPECT_EQ(clock(backups->items[0].utStartTime), 7 * kHour) << next;
        EXPECT_EQ(clock(backups->items[0].utRangeStart), 0) << next;
        EXPECT_EQ(clock(backups->items[0].utRangeEnd), 6 * kHour) << next;
        EXPECT_EQ(reading(backups->items[1].utStartTime), summer) << next;
        const auto holidays = settings_.Get<cfgSET_HOLIDAY>();
        EXPECT_EQ(reading(holidays->items[0].utStart), winter) << next;
        EXPECT_EQ(holidays->items[0].utEnd, 0u);
    }
    before.empty() ? unsetenv("TZ") : setenv("TZ", before.c_str(), 1);
}

TEST_F(ServerSettingsTest, AnOldMotionRecordGetsZonesForEachKindOfDay) {
    cfgSET_MOTION old = default_motion();
    old.uVer = 1;
    // The camera has 3 zones instead of 5, and the last one claims 64 rows, where only 32 fit.
    old.items[0].zones = {
        {.uBlockCnt = 16, .uLevel = 33, .uMdSet = {5}}, {.uBlockCnt = 4}, {.uBlockCnt = 64}};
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

}  // namespace
}  // namespace zn
