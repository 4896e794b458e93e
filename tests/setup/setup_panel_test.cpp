// What SetupPanel does for every page, so that no page proves it again.
#include <gmock/gmock.h>

#include "app/panels/status/app_sts.h"
#include "config/records/cameras.h"
#include "config/records/network.h"
#include "config/records/system.h"
#include "gui/engine/frames/frame.h"
#include "programs/setup/page/fields.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr char kAccount[] = "IDC_SET_DDNS_ID";
const cfgSET_DDNS kStored{.szAccountId = u"old", .uRefreshTime = 600};

void type_account(PageHost& host, const std::string& text) {
    host.user.click(kAccount);
    host.user.key("Ctrl+A");
    host.user.type(text);
}

TEST(SetupPanel, AsksOnceAndDoesWhatTheAnswerSays) {
    const struct {
        int answer, leaves;
        size_t saves;
        std::string shown;
    } cases[] = {{IDYES, 1, 1, "new"}, {IDNO, 1, 0, "new"}, {IDCANCEL, 0, 0, "new"}};
    for (const auto& c : cases) {
        PageHost host(u"IDP_NET_DDNS");
        EXPECT_FALSE(host.user.enabled(kAccount));
        host.give(kStored);
        EXPECT_EQ(host.leave(), 1);
        type_account(host, "new");
        host.give(cfgSET_DDNS{.szAccountId = u"twice"});
        EXPECT_EQ(host.leave(c.answer), c.leaves);
        EXPECT_EQ(host.saves.size(), c.saves);
        EXPECT_EQ(host.user.text(kAccount), c.shown);
        // After No the page loads its record anew, and is disabled until that has come.
        EXPECT_EQ(host.user.enabled(kAccount), c.answer != IDNO);
    }
}

TEST(SetupPanel, SavesItsEditsBesideWhatSomebodyElseHasSaved) {
    PageHost host(u"IDP_NET_DDNS");
    host.give(kStored);
    type_account(host, "new");
    host.give(cfgSET_DDNS{.szAccountId = u"old", .uRefreshTime = 1200});
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_DDNS>().szAccountId, u"new");
    EXPECT_EQ(host.saved<cfgSET_DDNS>().uRefreshTime, 1200u);
    EXPECT_EQ(host.leave(), 1) << "it shows both";
}

TEST(SetupPanel, AFailedSaveIsToldAndLosesNoEdit) {
    PageHost host(u"IDP_NET_DDNS");
    host.give(kStored);
    type_account(host, "new");
    host.refuses = true;
    EXPECT_EQ(host.leave(IDYES), 0);
    EXPECT_THAT(host.told(), HasSubstr("has not saved"));
    host.page().OnSvrInfo();  // the recorder is back
    EXPECT_EQ(host.user.text(kAccount), "new");
    host.refuses = false;
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_DDNS>().szAccountId, u"new");
    EXPECT_EQ(host.leave(), 1);
}

TEST(SetupPanel, FollowsTheUsersRight) {
    PageHost host(u"IDP_NET_DDNS", {.denied = {PMS_SET_DDNS}});
    host.give(kStored);
    EXPECT_EQ(host.user.text(kAccount), "");
    host.allow(PMS_SET_DDNS);
    host.give(kStored);
    EXPECT_EQ(host.user.text(kAccount), "old");
    type_account(host, "new");
    host.allow(PMS_SET_DDNS, false);
    EXPECT_FALSE(host.user.enabled(kAccount));
    EXPECT_EQ(host.leave(), 1);
    host.allow(PMS_SET_DDNS);
    host.give(kStored);
    EXPECT_EQ(host.user.text(kAccount), "old");
}

// A page that edits two records and only shows a third. The text "both" changes both records, and
// "wrong" does not pass the check.
class TwoRecords : public SetupPanel {
 public:
    TwoRecords() : SetupPanel(PMS_SET_DDNS) {}
    int UseCamBar() const override { return 1; }

    static inline std::vector<std::string> heard;

 private:
    void show() override {
        show_text(*this, kEdit, ddns_->szAccountId);
        heard.push_back("camera " + std::to_string(curCam));
    }
    void read() override {
        read_text(*this, kEdit, ddns_->szAccountId);
        port_->uWebDvrPort += ddns_->szAccountId == u"both";
    }
    bool check() override { return !(ddns_->szAccountId == u"wrong"); }
    Restart restart() const override {
        return *ddns_ == ddns_.saved() ? Restart::kNone : Restart::kAsked;
    }
    void on_saved(const PageRecord& record) override {
        heard.push_back("saved " + std::to_string(record.type()));
    }
    void on_dropped() override { heard.push_back("dropped"); }

    static constexpr char16_t kEdit[] = u"IDC_SET_DDNS_ID";
    Edited<cfgSET_DDNS> ddns_{*this};
    Shown<cfgSET_DTFORMAT> formats_{*this};
    Edited<cfgSET_PORT> port_{*this};
};

class TwoRecordsPage : public testing::Test {
 protected:
    TwoRecordsPage()
        : host(u"IDP_NET_DDNS", []() -> Panel* { return new TwoRecords; },
               {.cameras = 4, .denied = {PMS_CAM1}}) {
        TwoRecords::heard.clear();
        host.give(kStored);
        host.give(cfgSET_PORT{.uWebDvrPort = 80});
        EXPECT_THAT(TwoRecords::heard, ElementsAre());
        host.give_the_rest();
    }
    PageHost host;
};

TEST_F(TwoRecordsPage, SavesThoseThatHaveChangedAndRestartsOnlyWhenAllWentWell) {
    type_account(host, "both");
    host.refuses = true;
    EXPECT_EQ(host.leave(IDYES), 0);
    EXPECT_THAT(host.told(), HasSubstr("stops for some seconds"));
    host.refuses = false;
    host.on_save = [](int type, const void*, int) { return type == kSetupDdns; };
    EXPECT_EQ(host.leave(IDYES), 0);
    EXPECT_EQ(host.restarts, 0);
    host.on_save = nullptr;
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.restarts, 1);
    EXPECT_THAT(host.saves, ElementsAre(kSetupDdns, -kSetupPort, -kSetupPort));
    EXPECT_THAT(TwoRecords::heard, ElementsAre("camera 1", "saved 31", "saved 24"));
}

TEST_F(TwoRecordsPage, StaysWhereSomethingIsWrongAndTellsWhenItsEditsAreDropped) {
    type_account(host, "wrong");
    EXPECT_EQ(host.leave(), 0);
    GetFrame()->DestroyWindow();
    EXPECT_THAT(TwoRecords::heard, ElementsAre("camera 1", "dropped"));
}

TEST_F(TwoRecordsPage, GoesWhereTheCameraBarSaysButNotToHiddenCameras) {
    EXPECT_FALSE(host.user.enabled("IDC_CAM_01"));
    EXPECT_FALSE(host.user.visible("IDC_CAM_05"));
    host.user.click("IDC_CAM_03");
    EXPECT_EQ(host.page().SelCam(0), 0);
    EXPECT_EQ(GetAppSts()->GetCurCamId(), 2);
    EXPECT_EQ(host.user.describe("IDC_CAM_03"), "checked");
    EXPECT_THAT(TwoRecords::heard, ElementsAre("camera 1", "camera 2"));
}

}  // namespace
}  // namespace zn
