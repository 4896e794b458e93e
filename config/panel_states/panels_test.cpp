#include <gtest/gtest.h>

#include "config/panel_states/records.h"
#include "config/panel_states/setup_panel_manager.h"

namespace zn {
namespace {

constexpr int kPanels[] = {0,  10, 11, 12, 13, 14, 20, 30, 31, 32, 33, 40, 41,
                           42, 43, 44, 45, 50, 60, 61, 62, 63, 70, 71, 72, 73};

TEST(SetupPanelManager, KeepsAllPanelsInOneFile) {
    SetupPanelManager::SetRepositoryName(u"C:\\panels");
    SetupPanelManager manager;
    for (const int type : kPanels) {
        char* record = new char[manager.GetTypeSize(type)]();
        ASSERT_EQ(manager.Load(record, type), 0) << type;
        record[0] = static_cast<char>(type + 100);
        ASSERT_EQ(manager.Save(record, type), 0) << type;
        EXPECT_EQ(manager.RemSetupData(record, type), 1);
    }
    for (const int type : kPanels) {
        char* record = new char[manager.GetTypeSize(type)]();
        ASSERT_EQ(manager.Load(record, type), 0);
        EXPECT_EQ(record[0], static_cast<char>(type + 100));
        manager.RemSetupData(record, type);
    }
    EXPECT_FALSE(manager.IsValidType(1));
    EXPECT_EQ(manager.RemSetupData(nullptr, 1), 0);
}

TEST(SetupPanelManager, StartsWithTheOrdinaryStates) {
    SetupPanelManager::SetRepositoryName(u"C:\\newpanels");
    SetupPanelManager manager;
    cfgSET_REC_CAMSCHD_PANEL schedule = {};
    ASSERT_EQ(manager.Load(&schedule, 30), 0);
    EXPECT_EQ(schedule.bCamSchdCtrl, 5);
    EXPECT_EQ(schedule.bUseMaxFrame, 0);
    EXPECT_EQ(schedule.nQualityStep, 5);

    uint8_t* image;
    uint32_t length;
    ASSERT_EQ(manager.SaveToMemory(&schedule, 30, image, length), 0);
    cfgSET_REC_CAMSCHD_PANEL read = {};
    EXPECT_EQ(manager.LoadFromMemory(&read, 30, image, length), 26);
    EXPECT_EQ(memcmp(&read, &schedule, sizeof(read)), 0);
    delete[] image;

    // nExcType is 16 in a new panel, but 5 in a stored panel that lacks this attribute.
    cfgSET_REC_RECSCHD_PANEL modes = {};
    manager.Load(&modes, 31);
    EXPECT_EQ(modes.nExcType, 16);
    const std::u16string_view text = u"<proj><rec_recschd_pnl bMotion='1'/></proj>";
    manager.LoadFromMemory(&modes, 31, text.data(), text.size() * 2);
    EXPECT_EQ(modes.nExcType, 5);
    EXPECT_EQ(modes.bMotion, 1);
    EXPECT_EQ(modes.bAtmPos, 5);
}

}  // namespace
}  // namespace zn
