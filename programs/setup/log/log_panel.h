// The window of the event log: what the recorder logs, and a search in its log. The system page
// opens it, and hands it the recorder's answers:
//
//     LogPanel panel;
//     panel.SetDateFormat(...), panel.SetTimeFormat(...);
//     panel.DoModal();  // meanwhile, for each answer to kPkGetLogItem: panel.AddLogRsp(answer)
#pragma once

#include "app/common/shared/panel_basics.h"
#include "config/records/system.h"
#include "programs/setup/log/log_pages.h"

namespace zn {

class LogPanel : public OkCancelPanel {
 public:
    LogPanel() : OkCancelPanel(u"IDP_LOG") {}

    void SetDateFormat(const char16_t* pattern) { times_.date = pattern; }
    void SetTimeFormat(const char16_t* pattern) { times_.time = pattern; }
    void AddLogRsp(const PKB_LOG_RSP& answer);

    void OnInit(InitEvent* event) override;
    void OnOK() override;
    int OnTimer(TimerEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 protected:
    virtual bool ask(const PKB_LOG_REQ& wanted);  // asks the recorder; false when there is none

 private:
    // log_panel.cpp: the settings of the log
    void show_settings();
    cfgSET_LOG read_settings() const;
    bool save(const cfgSET_LOG& wanted);
    void OnEnter() {}  // keeps the window open: users press Enter after typing into a field
    void OnFolder();
    void OnDaysTyped();

    // log_search.cpp: what was logged
    void prepare_search();
    void enable_search(bool on);
    void ask_for(int first);
    void fill();
    void go_to(int page);
    void OnRange();
    void OnSearch();
    void search();
    void OnFilter();
    void OnRows();
    void OnFirst() { go_to(1); }
    void OnPrevious() { go_to(pages_.page() - 1); }
    void OnNext() { go_to(pages_.page() + 1); }
    void OnLast() { go_to(pages_.pages()); }
    void OnGoTo();

    // log_copies.cpp: saving and printing what the list shows
    std::vector<LogRow> shown_rows() const;
    void OnSave();
    void OnPrint();

    TimeFormat times_;
    cfgSET_LOG saved_;
    bool loaded_ = false;

    LogPages pages_;
    utime shown_from_ = 0, shown_to_ = 0;  // what the chosen range has put into the fields
    PKB_LOG_REQ asked_;                    // the last question
    bool waiting_ = false, searching_ = false;
};

}  // namespace zn
