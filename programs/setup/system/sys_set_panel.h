// The page "General": what happens when drives are full or recordings are old, the live view's
// buttons, regular restarts, the language, and the tools.
#pragma once

#include "config/records/devices.h"
#include "config/records/system.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class LogPanel;

class SysSetPanel : public SetupPanel {
 public:
    SysSetPanel() : SetupPanel(PMS_SET_SYSSET) {}
    void OnAnswer(const Response& answer) override;
    int OnNotify(NotifyEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void show() override;
    void read() override;
    void enable(bool on) override;
    bool check() override;
    bool is_sure() override;
    Restart restart() const override;
    void on_saved(const PageRecord& record) override;

    void read_full_drives();
    void read_retention();
    void enable_dependent();
    void OnRetentionTyped();
    void keep_retention();
    void keep_lengths();
    void OnCopySettings();
    void OnUpgrade();
    void OnLog();

    Edited<cfgSET_LANGUAGE> language_{*this};
    Edited<cfgSET_SYSTEM> system_{*this};
    Shown<cfgSET_ARMOUT> outputs_{*this};
    Shown<cfgSET_DTFORMAT> formats_{*this};
    LogPanel* log_ = nullptr;  // while it is open
    int typed_retention_ = 0;  // as typed, before the chosen unit limits it
    bool keeping_retention_ = false;
};

}  // namespace zn
