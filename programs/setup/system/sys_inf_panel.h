// The page that tells what this recorder is: its name and place, its PC and drives, and what was
// done to them.
#pragma once

#include "config/records/network.h"
#include "config/records/system.h"
#include "programs/setup/page/setup_panel.h"
#include "programs/setup/system/service_diary.h"

namespace zn {

// "512 MB", rounded up. The recorder tells no more than 4 GB.
std::u16string memory_text(uint32_t bytes);

class SysInfPanel : public SetupPanel {
 public:
    SysInfPanel() : SetupPanel(PMS_SET_SYSINFO) {}

    void OnAnswer(const Response& answer) override;
    const MessageMap* GetMessageMap() const override;

 protected:
    virtual std::u16string logged_in() const;  // the user of this console

 private:
    void prepare() override;
    void request() override;
    void show() override;
    void read() override;
    void enable(bool on) override;

    void show_recorder();
    void show_drives();

    std::u16string date_text(utime date) const;
    void fill_diary();
    void OnUnreadable();
    void save_diary();
    void enable_diary();
    bool ask_for_note(DiaryItem& note);
    void OnNote(NMHDR* change, Param*);
    void OnAdd();
    void OnChange();
    void OnDelete();

    Edited<cfgSET_NETINFO> net_{*this};
    Edited<cfgSET_SYS_INFO> place_{*this};
    Shown<cfgSET_DTFORMAT> formats_{*this};
    ServiceDiary diary_;
    int note_ = -1;  // the row of the chosen note; -1: none
};

}  // namespace zn
