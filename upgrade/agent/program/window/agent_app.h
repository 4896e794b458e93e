// The upgrade agent on a desktop: an icon in the panel, with a menu, and the windows of an upgrade.
#pragma once

#include <memory>

#include "app/common/application/win_app_cmn.h"
#include "upgrade/agent/upgrade_agent.h"

namespace zn {

class CoverFrame;

class AgentApp : public WinAppCmn, public AgentFace {
 public:
    // Doesn't check whether another agent runs. Before the program calls Main(), it must make sure
    // that none does, with or without a window.
    AgentApp();
    ~AgentApp() override;

    bool InitInstance() override;
    int ExitInstance() override;

    std::u16string ChoosePackage() override;
    void Tell(const char16_t* text) override;
    void ShowUpgrading(bool shown) override;

 private:
    CoverFrame* frame_ = nullptr;  // deletes itself
    uint32_t key_hook_ = 0;        // while the frame covers the screen
    std::unique_ptr<UpgradeAgent> agent_;
};

}  // namespace zn
