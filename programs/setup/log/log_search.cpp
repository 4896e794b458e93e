// The search in the recorder's log: a list of pages, which are asked for when they are first shown.
#include <algorithm>

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "common/time/utime.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"
#include "gui/controls/masked/date_picker.h"
#include "gui/controls/masked/time_picker.h"
#include "platform/drawing/text/text.h"
#include "programs/setup/log/log_panel.h"
#include "programs/setup/page/fields.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"IDC_LOG_VIEW_LIST", kRange[] = u"IDC_LOG_RANGE_COMBO",
                   kLevel[] = u"IDC_LOG_LEVEL_COMBO", kType[] = u"IDC_LOG_TYPE_COMBO",
                   kRows[] = u"IDC_LOG_COUNT_COMBO";

constexpr ListColumn kColumns[] = {
    {u"IDS_DATETIME", 186}, {u"IDS_LOG_LEVEL", 80}, {u"IDS_LOG_TYPE", 112}, {u"IDS_CONTENTS", 368}};
constexpr int kTextColumn = 3, kCellPadding = 20;

constexpr int kAsChosen = 0;
constexpr Choice kRanges[] = {{u"IDS_LOG_RANGE_1DAY", 1},
                              {u"IDS_LOG_RANGE_1WEEK", 7},
                              {u"IDS_LOG_RANGE_1MONTH", 30},
                              {u"IDS_LOG_RANGE_USER_DEFINED", kAsChosen}};
constexpr int kRowCounts[] = {50, 100, 200, 300, 500}, kUsualRows = 100;

constexpr struct {
    const char16_t *date, *time;
} kFrom = {u"IDC_LOG_START_DATE", u"IDC_LOG_START_TIME"},
  kTo = {u"IDC_LOG_END_DATE", u"IDC_LOG_END_TIME"};

constexpr uint32_t kAnswerTimer = 1, kPatienceMs = 30'000;

void show_moment(const SkinEngine& panel, const decltype(kFrom)& moment, utime time) {
    if (auto* const date = panel.GetCtrl<DatePicker>(moment.date)) date->SetDate(time);
    if (auto* const clock = panel.GetCtrl<TimePicker>(moment.time)) clock->SetTime(time);
}

utime read_moment(const SkinEngine& panel, const decltype(kFrom)& moment) {
    utime time = 0;
    if (auto* const date = panel.GetCtrl<DatePicker>(moment.date)) date->GetDate(time);
    if (auto* const clock = panel.GetCtrl<TimePicker>(moment.time)) clock->GetTime(time);
    return time;
}

}  // namespace

void LogPanel::prepare_search() {
    for (const auto& moment : {kFrom, kTo}) {
        if (auto* const date = GetCtrl<DatePicker>(moment.date))
            date->SetDateFormat(times_.date.c_str());
    }
    add_columns(*this, kList, kColumns);
    std::vector<Choice> levels{{u"IDS_ALL", 0}}, types{{u"IDS_ALL", 0}};
    for (const auto& [level, text_id] : kLogLevels) levels.push_back({text_id, level});
    for (const LogKind& kind : kLogKinds) types.push_back({kind.text_id, kind.type});
    fill_choices(*this, kLevel, levels);
    fill_choices(*this, kType, types);
    fill_choices(*this, kRange, kRanges);
    if (auto* const box = GetCtrl<ComboBox>(kRows)) {
        for (const int rows : kRowCounts) box->AddItem(WndText(rows).str(), rows);
    }
    choose(*this, kRows, kUsualRows);
    OnRange();
}

void LogPanel::OnRange() {
    const int days = chosen(*this, kRange, kAsChosen);
    if (days == kAsChosen) return;
    const utime now = getcurutime();
    show_moment(*this, kFrom, now - days * kDay);
    show_moment(*this, kTo, now);
    shown_from_ = read_moment(*this, kFrom), shown_to_ = read_moment(*this, kTo);
}

void LogPanel::enable_search(bool on) {
    for (const char16_t* const control :
         {u"IDC_LOG_SEARCH_BTN", u"IDC_LOG_FIRST_BTN", u"IDC_LOG_PREV_BTN", u"IDC_LOG_NEXT_BTN",
          u"IDC_LOG_LAST_BTN", u"IDC_LOG_GOTO_BTN", u"IDC_LOG_PRINT_BTN", u"IDC_LOG_SAVEAS_BTN",
          kRows, kLevel, kType}) {
        enable_ctrl(*this, control, on);
    }
}

// ---- Questions and answers: one at a time, because an answer does not name its question

bool LogPanel::ask(const PKB_LOG_REQ& wanted) {
    ZnSession* const session = current_session();
    return session && session->GetLogItem(wanted.from, wanted.to, wanted.level, wanted.type,
                                          wanted.first, wanted.count);
}

void LogPanel::ask_for(int first) {
    asked_.first = first;
    asked_.count = pages_.rows();
    waiting_ = ask(asked_);
    if (!waiting_) return void(MsgBox(LoadStringW(u"IDS_CONN_FAILED"), LoadStringW(u"IDS_SET")));
    enable_search(false);
    StartTimer(kAnswerTimer, kPatienceMs);
}

void LogPanel::OnSearch() {
    // A date or time that the user has changed counts, whatever the range beside it says.
    if (read_moment(*this, kFrom) != shown_from_ || read_moment(*this, kTo) != shown_to_)
        choose(*this, kRange, kAsChosen);
    OnRange();  // counts "Last day" back from now, not from when it was chosen
    const utime from = read_moment(*this, kFrom), to = read_moment(*this, kTo);
    if (to < from) return void(MsgBox(LoadStringW(u"IDS_DATETIME_ERROR"), LoadStringW(u"IDS_SET")));
    asked_.from = from, asked_.to = to;
    search();
}

void LogPanel::search() {
    asked_.level = static_cast<uint16_t>(chosen(*this, kLevel, 0));
    asked_.type = static_cast<uint16_t>(chosen(*this, kType, 0));
    searching_ = true;
    pages_.set_rows(chosen(*this, kRows, kUsualRows));
    ask_for(0);
}

// Repeats the last search with the new filter.
void LogPanel::OnFilter() {
    if (asked_.to && !waiting_) search();
}

void LogPanel::AddLogRsp(const PKB_LOG_RSP& answer) {
    if (!waiting_) return;
    waiting_ = false;
    StopTimer(kAnswerTimer);
    searching_ ? pages_.begin(answer) : pages_.add(answer);
    enable_search(true);
    fill();
}

int LogPanel::OnTimer(TimerEvent* event) {
    if (event->id != kAnswerTimer) return OkCancelPanel::OnTimer(event);
    StopTimer(kAnswerTimer);
    waiting_ = false;
    enable_search(true);
    MsgBox(LoadStringW(u"IDS_LOG_NO_ANSWER"), LoadStringW(u"IDS_SET"));
    return 1;
}

// ---- Pages

void LogPanel::go_to(int page) {
    if (waiting_ || !pages_.go_to(page)) return;
    searching_ = false;
    pages_.is_complete() ? fill() : ask_for(pages_.first());
}

void LogPanel::OnGoTo() {
    const int page = static_cast<int>(read_number(*this, u"IDC_LOG_GOTO_EDIT", 0));
    if (page != pages_.page()) go_to(page);
}

void LogPanel::OnRows() {
    if (!pages_.found()) return;
    pages_.set_rows(chosen(*this, kRows, kUsualRows));
    go_to(pages_.page());
}

void LogPanel::fill() {
    auto* const list = GetCtrl<ListCtrl>(kList);
    if (!list) return;
    SetChildWndText(u"IDC_LOG_PAGE_EDIT", format(u"%d/%d", pages_.page(), pages_.pages()));
    list->SetRedraw(false);
    list->DeleteAllItems();
    int widest = kColumns[kTextColumn].width;
    for (const LogRecord* const record : pages_.shown()) {
        const int row = list->InsertItem(list->GetItemCount(), u"");
        int column = 0;
        for (const std::u16string& text : log_row(*record, times_))
            list->SetItemText(row, column++, text);
        widest =
            std::max(widest, platform::text_width(list->GetFont(), record->text) + kCellPadding);
    }
    list->SetColumnWidth(kTextColumn, widest);
    list->SetRedraw(true);
    list->Invalidate();
}

}  // namespace zn
