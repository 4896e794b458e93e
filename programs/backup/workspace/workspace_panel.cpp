#include "programs/backup/workspace/workspace_panel.h"

#include <algorithm>
#include <utility>

#include "app/panels/drives/eject_usb_panel.h"
#include "common/time/clocks.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"
#include "gui/controls/signs/prgs_ctrl.h"
#include "gui/engine/dialogs/files/file_entries.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"
#include "programs/backup/frame/frame.h"
#include "programs/backup/jobs/job_texts.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"IDC_BAK_LIST", kBar[] = u"IDC_BAK_PRGS", kInfo[] = u"IDC_BAK_INFO",
                   kLastRun[] = u"IDC_PREV_BAK_SIZE_LBL", kFreeSize[] = u"IDC_FREE_BAK_SIZE_LBL";
constexpr int kStatusColumn = 5, kBarRange = 1000;
constexpr int64_t kDotPeriodMs = 500;

constexpr ListColumn kColumns[] = {
    {u"IDS_BAK_LIST_COLUMN_TYPE", 90},           {u"IDS_BAK_LIST_COLUMN_START_TIME", 180},
    {u"IDS_BAK_LIST_COLUMN_TIME_RANGE", 356},    {u"IDS_BAK_LIST_COLUMN_FORMAT", 76},
    {u"IDS_BAK_LIST_COLUMN_SCHEDULE_TYPE", 104}, {u"IDS_BAK_LIST_COLUMN_STATUS", 390}};

const char16_t* status_id(const BakJob& job, const BakOutcomes& outcomes) {
    if (!has_recorder(job)) return u"IDS_BAK_STATUS_NO_RECORDER";
    if (job.lacks_drive()) return u"IDS_BAK_STATUS_NO_DRIVE";
    const BackupOutcome* const last = job.rule ? outcomes.last(job.entry) : nullptr;
    if (!last || !last->has_failed()) return u"";
    return last->has_copy() ? u"IDS_BAK_STATUS_NOT_WHOLE" : u"IDS_BAK_STATUS_FAILED";
}

std::u16string size_entry(const char16_t* label_id, uint64_t bytes) {
    return platform::format(u"%s : %s", LoadStringW(label_id), size_text(bytes));
}

// A row number doesn't identify a job: rows move up when a job above them ends.
std::pair<int64_t, std::u16string> identity_of(const BakJob& job) {
    return {job.number, job.entry};
}

// When the backup ended, and how. The folder is named as other programs know it, if its drive is
// there.
std::u16string outcome_text(const BackupOutcome& outcome, const BakTimeFormat& format) {
    std::u16string text = format.text_of(outcome.time);
    if (outcome.has_copy()) text += u", " + size_text(outcome.size);
    for (const std::u16string& told : {outcome.failure, outcome.remark}) {
        if (!told.empty()) text += u'\n' + told;
    }
    if (outcome.folder.empty()) return text;
    const bool is_all = !outcome.has_failed() && outcome.remark.empty();
    const char16_t* const done_id = is_all ? u"IDS_BAK_DONE" : u"IDS_BAK_LIES_IN";
    const std::u16string place = platform::to_utf16(platform::native_path(outcome.folder));
    return text + u'\n' +
           platform::format(LoadStringW(done_id), place.empty() ? outcome.folder : place);
}

}  // namespace

const MessageMap* BakWorkspacePanel::GetMessageMap() const {
    using P = BakWorkspacePanel;
    static const MessageMap map{
        Panel::GetMessageMap(),
        {on_command(u"IDC_BAK_LIST_UP", &P::OnUp), on_command(u"IDC_BAK_LIST_DN", &P::OnDown),
         on_command(u"IDC_BAK_LIST_DEL", &P::OnDelete), on_command(u"IDC_BAK_EJT_USB", &P::OnEject),
         on_notify(LVN_ITEMCHANGED, kList, &P::OnItemChanged)}};
    return &map;
}

void BakWorkspacePanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    add_columns(*this, kList, kColumns);
    if (auto* const bar = GetCtrl<PrgsCtrl>(kBar)) bar->SetRange(0, kBarRange);
    Refill();
}

// ---- What is shown

void BakWorkspacePanel::Refill() {
    auto* const list = GetCtrl<ListCtrl>(kList);
    BakFrame* const frame = BakFrame::Get();
    if (!list || !frame) return;
    const std::vector<BakJob>& jobs = frame->jobs().jobs();
    refilling_ = true;
    list->DeleteAllItems();
    for (const BakJob& job : jobs) {
        const int row = list->InsertItem(list->GetItemCount(), u"");
        int column = 0;
        for (const std::u16string& text : row_texts(job, frame->format()))
            list->SetItemText(row, column++, text);
        const char16_t* const id = status_id(job, frame->outcomes());
        if (*id) list->SetItemText(row, kStatusColumn, LoadStringW(id));
    }
    refilling_ = false;
    show_status();
    show_last_export(*frame);
    show_ctrl(*this, u"IDC_BAK_NONE", jobs.empty());
    enable_ctrl(*this, u"IDC_BAK_EJT_USB", frame->jobs().running() < 0);
    if (jobs.empty()) chosen_.reset();
    const auto chosen = chosen_ ? std::ranges::find(jobs, *chosen_, identity_of) : jobs.begin();
    choose(chosen == jobs.end() ? -1 : chosen - jobs.begin());
    if (selected_ < 0) return;
    constexpr uint32_t kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    list->SetItemState(selected_, kChosen, kChosen);
    list->SetSelectionMark(selected_);
    list->EnsureVisible(selected_);
}

void BakWorkspacePanel::choose(int row) {
    selected_ = row;
    if (const BakJob* const job = BakFrame::Get()->jobs().get(row)) chosen_ = identity_of(*job);
    ShowDetails();
}

void BakWorkspacePanel::ShowDetails() {
    BakFrame* const frame = BakFrame::Get();
    const BakJob* const job = frame ? frame->jobs().get(selected_) : nullptr;
    SetChildWndText(kInfo, job ? detail_text(*job, frame->format()) : u"");
    const BackupOutcome* const last =
        job && job->rule ? frame->outcomes().last(job->entry) : nullptr;
    SetChildWndText(kLastRun, last ? platform::format(u"%s : %s", LoadStringW(u"IDS_PREV_BAK_SIZE"),
                                                      outcome_text(*last, frame->format()))
                              : job ? job->remark
                                    : u"");
    const std::u16string folder =
        job && job->is_scheduled() && !job->is_for_disc() ? job->path : u"";
    if (std::exchange(free_of_, folder) != folder) SetChildWndText(kFreeSize, u"");
    // A folder that has not answered yet is not asked again: each question to a drive that hangs
    // blocks a thread, and the backups need these.
    if (folder.empty() || !asked_.insert(folder).second) return;
    frame->background().Aside([this, alive = life(), folder] {
        return [=, this, room = room_in(folder)] {
            if (!*alive) return;
            asked_.erase(folder);
            if (folder == free_of_)
                SetChildWndText(kFreeSize, room ? size_entry(u"IDS_FREE_BAK_SIZE", *room) : u"");
        };
    });
}

// Shows how the last export has ended, whatever the list holds: a short export can be done before
// anybody has seen its row.
void BakWorkspacePanel::show_last_export(const BakFrame& frame) {
    const BackupOutcome* const last = frame.outcomes().last(u"");
    SetChildWndText(u"IDC_BAK_LAST",
                    last ? last->copied + u'\n' + outcome_text(*last, frame.format()) : u"");
}

void BakWorkspacePanel::show_progress(const BakProgress& progress) {
    if (auto* const bar = GetCtrl<PrgsCtrl>(kBar))
        bar->SetPos((progress.done * kBarRange + progress.total / 2) /
                    std::max<int64_t>(progress.total, 1));
    if (!progress.status_id || hqtime_now_ms() < dots_due_ms_) return;
    dots_due_ms_ = hqtime_now_ms() + kDotPeriodMs;
    dots_ = (dots_ + 1) % 5;
    status_ = LoadStringW(progress.status_id) + std::u16string(dots_, u'.');
    show_status();
}

void BakWorkspacePanel::show_status() {
    auto* const list = GetCtrl<ListCtrl>(kList);
    const int row = BakFrame::Get() ? BakFrame::Get()->jobs().running() : -1;
    if (list && row >= 0) list->SetItemText(row, kStatusColumn, status_);
}

// ---- What the user does

void BakWorkspacePanel::OnItemChanged(NMHDR* change, Param*) {
    const auto& item = *reinterpret_cast<const NMLISTVIEW*>(change);
    const bool is_selected = item.uNewState & LVIS_SELECTED;
    if (refilling_ || is_selected == (item.iItem == selected_)) return;
    choose(is_selected ? item.iItem : -1);
}

void BakWorkspacePanel::MoveSelected(int by) { BakFrame::Get()->jobs().Move(selected_, by); }

void BakWorkspacePanel::OnDelete() { BakFrame::Get()->runner().LeaveOut(selected_); }

void BakWorkspacePanel::OnEject() { EjectUsbPanel().DoModal(); }

}  // namespace zn
