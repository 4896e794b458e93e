// One page of the setup console in the test's own process, with the real skin, and with a recorder
// that does what the test says:
//
//     PageHost host(u"IDP_NET_DDNS");  // its user has every right, unless told otherwise
//     host.give(cfgSET_DDNS{.uRefreshTime = 3599});
//     host.user.click("IDC_SET_DDNS_START_APP");
//     EXPECT_EQ(host.leave(IDYES), 1);
//     EXPECT_EQ(host.saved<cfgSET_DDNS>().bsyncStart, 2);
//
// host.user.picture("page.png") shows it as it will look, on the screen that ZORVANE_SCREENS names:
// 1280x720 is the smallest.
#pragma once

#include <gtest/gtest.h>

#include "config/record_types.h"
#include "config/setup_manager.h"
#include "gui/engine/dialogs/msg_box.h"
#include "platform/desktop/classes/application.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/desktop/driver/testing/meanwhile.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

struct HostedRecorder {
    int cameras = 16, alarm_inputs = 16, alarm_outputs = 16, microphones = 16;
    std::vector<int> denied{};  // rights that its user lacks
};

class PageHost : private SetupLine {
 public:
    explicit PageHost(const char16_t* page, HostedRecorder recorder = {});
    // A page of the test's own, in the place that the skin gives to `name`.
    PageHost(const char16_t* name, Panel* (*make)(), HostedRecorder recorder = {});
    ~PageHost() override;

    zntest::Driver user;
    SetupPanel& page() const;

    // ---- What the recorder sends. give() sends a record that the page has asked for, or that
    // another console has changed
    template <class Record>
    void give(const Record& record) {
        give(kSetupTypeOf<Record>, &record);
    }
    void give(int type, const void* record, int size = 0);  // also a list of accounts
    // Gives all records that the page still waits for, as a new recorder has them, or as `edit`
    // changes them.
    void give_the_rest(void (*edit)(int type, void* record) = nullptr);
    void allow(int right, bool on = true);

    // ---- Leaving the page. With an `answer`, such as IDYES, the page must ask a question. With 0
    // it must not ask
    int leave(int answer = 0);
    // Presses a button of the page, and closes the boxes that this opens. A question gets `answer`,
    // or Escape if that is 0.
    void press(const char* button, int answer = 0);
    // What all boxes have said since the last call, one a line.
    std::string told() { return std::exchange(told_, {}); }
    bool refuses = false;  // if true, the recorder saves nothing

    // The record that the page has saved last. Fails the test if it has saved none.
    template <class Record>
    Record saved() {
        Record record;
        const std::vector<uint8_t>& image = images_[kSetupTypeOf<Record>];
        EXPECT_FALSE(image.empty()) << "it was not saved";
        SetupManager().LoadFromMemory(&record, kSetupTypeOf<Record>, image.data(), image.size());
        return record;
    }
    // The types of the records that the page has sent to be saved, in order, even if `on_save` has
    // refused them. The last record of each change has its type negated.
    std::vector<int> saves;
    int restarts = 0;  // that the page has asked for

    // If set, these load and save in place of the host. A list of accounts needs them, because it
    // is no record.
    std::function<int(int type, void* record)> on_load_sync;
    std::function<int(int type, const void* record, int last)> on_save;

 private:
    int IsUserPms(int right) const override { return rights_.GetBit(right); }
    int GetUserPms(Bitmask256& rights) const override { return rights = rights_, 1; }
    int GetCamCount() const override { return recorder_.cameras; }
    int GetArmInCount() const override { return recorder_.alarm_inputs; }
    int GetArmOutCount() const override { return recorder_.alarm_outputs; }
    int GetAudCount() const override { return recorder_.microphones; }
    int Load(int type) override;
    int LoadSync(int type, void* record) override;
    int SaveSync(int type, const void* record, int last) override;
    void SystemRebooting() override { ++restarts; }

    void answering(int answer, const std::function<void()>& act);
    void answer_box(int answer);

    // Has the main window, to which boxes and popups belong. Otherwise they could lie under it.
    platform::CWinApp program_;
    const HostedRecorder recorder_;
    Bitmask256 rights_{1};
    std::vector<int> awaited_;
    std::map<int, std::vector<uint8_t>> images_, given_;  // saved records; the recorder's records
    std::string told_;
    bool asked_ = false;
};

}  // namespace zn
