// Shows how far the removal is, and in the same window how it ended: the skin from which a message
// box would be made is gone by then.
#pragma once

#include <mutex>
#include <thread>

#include "gui/engine/panels/panel.h"
#include "install/uninstall/removal.h"

namespace zn {

class RemovalPanel : public Panel {
 public:
    RemovalPanel(Removal& removal, const std::string& product)
        : Panel(1, u"IDP_UNINSTALL"), removal_(removal), product_(product) {}
    ~RemovalPanel() override;
    bool is_removed() const { return removed_; }

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    // Close the window only when the removal has ended.
    void OnOK() override { close(); }
    void OnCancel() override { close(); }
    const MessageMap* GetMessageMap() const override;

 private:
    Param OnSetupNotify(Param notice, Param done);
    void close();

    Removal& removal_;
    const std::string product_;
    std::thread thread_;
    bool removed_ = false, ended_ = false;
    std::mutex mutex_;  // guards the name
    std::string name_;
};

// What the window and the terminal say about the result.
std::string removal_result(const std::string& product, const Removal& removal, bool removed);

}  // namespace zn
