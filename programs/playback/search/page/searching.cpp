// The search page while a search starts, runs and ends.
#include "app/context/consoles/responses.h"
#include "common/time/utime.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/playing/days.h"
#include "programs/playback/playing/player.h"
#include "programs/playback/search/page/main_panel.h"
#include "programs/playback/search/results/pos_rst_panel.h"
#include "programs/playback/search/workers/workers.h"

namespace zn {
namespace {

constexpr char16_t kStopped[] = u"IDS_QRY_STOPPED", kAtLimit[] = u"IDS_QRY_AT_LIMIT";
constexpr char16_t kLabel[] = u"IDC_QRY_SCH_LBL";
constexpr uint32_t kDotPeriodMs = 200;
constexpr int kMostDots = 19;
// A recorder without tills never answers about sales, and one that hangs never answers at all.
constexpr uint32_t kPatienceMs = 15'000;

std::shared_ptr<const QryOpt> chosen_options() {
    QryOptPanel* const panel = QryMainPanel::GetOptPanel();
    return panel ? panel->TakeOptions() : nullptr;
}

bool is_finished(std::u16string_view text_id) { return text_id == QryWorker::kFinished; }

bool may_start() { return GetAppSts()->is_idle() && !GetAppSts()->IsShowMsgBox(); }

}  // namespace

// Asks for the timeline anew, because today may have new recordings. Searches for events and sales
// wait for it: they find only what it covers. The other searches begin at once, because the
// timeline is needed only when one of their results is played.
void QryMainPanel::ToggleSearch() {
    if (is_running()) return worker_->Stop(kStopped);
    const std::shared_ptr<const QryOpt> options = chosen_options();
    if (!options || !may_start()) return;
    const bool needs_timeline = options->type() == kSearchEvents || options->type() == kSearchSales;
    if (!GetPlbFrame()->days().catch_up() || !needs_timeline) return StartSearch(options);
    ClearResults();
    worker_ = make_timeline_waiter(*this, options);
    worker_->Start();
}

void QryMainPanel::OnCaughtUp() {
    if (!is_running() || !worker_->awaits_timeline()) return;
    StopSearch(0);
    StartSearch(chosen_options());
}

void QryMainPanel::StartSearch(std::shared_ptr<const QryOpt> options) {
    const AppCtx* const recorder = current_ctx();
    if (!options || !recorder || !GetRstPanel() || !may_start()) return;
    if (recorder->IsCovertCam(options->camera)) return tell_later(QryWorker::kFinished);
    if (!recorder->GetPlbMdProc()) return tell_later(QryWorker::kNotConnected);
    // A backup has no receipts and no query process. Events and thumbnails need neither.
    const SearchType type = options->type();
    if (recorder->IsBackupFolder() && (type == kSearchObjects || type == kSearchSales))
        return tell_later(u"IDS_QRY_NOT_IN_BACKUP");

    ClearResults();
    if (const std::optional<Refusal> refusal = options->refusal()) {
        warn(refusal->text_id, refusal->is_error ? MB_ICONERROR : MB_OK);
        // Playing may have hidden the area in which the user marks blocks. He needs it now.
        if (type == kSearchObjects && GetQryMainPanel()) GetQryMainPanel()->ShowObjArea(1, 1, 1);
        return;
    }
    worker_ = make_worker(*this, std::move(options));
    worker_->Start();
}

void QryMainPanel::StopSearch(int tell_user) {
    if (worker_) worker_->Stop(tell_user ? QryWorker::kFinished : nullptr);
}

void QryMainPanel::OnSearchStarted() {
    GetPlbFrame()->player().StopPlb();  // cancels stills that are on their way
    results_ = 0;
    GetPlbFrame()->views().ReassignSelCams();
    GetAppSts()->SetSearching(1);
    ShowSearchLabel(1);
    note_sign_of_life();
}

void QryMainPanel::OnSearchResult(const QryRstItem& item) {
    note_sign_of_life();
    ++results_;
    reached_ = std::max(item.time, item.end);
    if (QryRstPanel* const results = GetRstPanel()) results->AddResult(item);
}

void QryMainPanel::OnSearchFinished(const char16_t* text_id) {
    StopTimer(kSilenceTimer);
    ShowSearchLabel(0);
    GetAppSts()->SetSearching(0);
    GetPlbFrame()->player().follow_views();
    const bool at_limit = worker_->options()->is_reached_by(results_);
    // A search in finer steps covers only one interval of a coarser search. When it ends, the panel
    // still shows the range in which the coarser search can go on.
    const auto* const intervals = dynamic_cast<const QryThumbOpt*>(worker_->options().get());
    const bool is_finer = intervals && intervals->coarser;
    if (QryOptPanel* const panel = GetOptPanel()) {
        if (at_limit) panel->ContinueAt(reached_, worker_->options());
        if (!at_limit && !is_finer && text_id && is_finished(text_id)) panel->BeginAnew();
    }
    if (text_id) tell_later(at_limit && is_finished(text_id) ? kAtLimit : text_id);
}

// Posts a message that opens the box. The box runs a message loop of its own, which must not begin
// inside a worker's call or while a recorder is being removed.
void QryMainPanel::tell_later(const char16_t* text_id) {
    PostMsg(kMsgTell, reinterpret_cast<Param>(text_id));
}

Param QryMainPanel::OnTell(Param word, Param) {
    const auto* const text_id = reinterpret_cast<const char16_t*>(word);
    if (!GetAppSts()->IsCurCsl()) return untold_ = text_id, 0;
    if (!is_finished(text_id) && text_id != kStopped && text_id != kAtLimit)
        return warn(text_id, MB_OK);
    // Each text shows only what it has a place for: the count and the time, the count alone, or
    // neither.
    return MsgBox(
        format(LoadStringW(text_id), results_, GetPlbFrame()->time_format().clock_of(reached_))
            .c_str(),
        LoadStringW(u"IDS_QRY"));
}

void QryMainPanel::note_sign_of_life() {
    if (is_running()) StartTimer(kSilenceTimer, kPatienceMs);
}

void QryMainPanel::give_up() {
    const bool of_sales = worker_->options()->type() == kSearchSales && !worker_->awaits_timeline();
    worker_->Stop(of_sales ? u"IDS_QRY_NO_TILL" : QryWorker::kNotConnected);
}

// The recorder also goes when its user has logged out, so none of its pictures may stay.
void QryMainPanel::OnRecorderGone() {
    if (worker_) worker_->Stop(u"IDS_QRY_BROKEN_OFF");
    ClearResults();
    area_.set_background({}, {});
}

bool QryMainPanel::is_workers(uint32_t process) const {
    return is_running() && current_ctx() && process != 0 &&
           process == current_ctx()->GetProcId(worker_->process_kind());
}

void QryMainPanel::OnPicture(const DecodedPicture& picture) {
    if (is_workers(picture.process)) {
        note_sign_of_life();
        worker_->OnImage(picture);
    } else if (area_.is_shown()) {
        area_.set_background(picture.data, picture.format);
    }
}

void QryMainPanel::OnMediaStopped(uint32_t process, bool gave_up) {
    if (!is_workers(process)) return;
    note_sign_of_life();
    worker_->OnStopped(gave_up);
}

void QryMainPanel::OnPosResponse(const Response& response) {
    auto* const panel = dynamic_cast<QryPosRstPanel*>(GetRstPanel());
    if (!panel || !worker_) return;
    const auto fail = [this](bool is_answered) {
        StopSearch(0);
        tell_later(is_answered ? u"IDS_QRY_UNREADABLE" : u"IDS_QRY_REFUSED");
    };
    if (response.code() == response_to(kPkRequestPosItem)) {
        const auto receipt = response.body<PKB_POS_TRS_ITEM_RSP>();
        panel->OnTrsItemRsp(receipt.value_or(PKB_POS_TRS_ITEM_RSP{}));
        if (!receipt || receipt->search_failed) fail(receipt.has_value());
        return;
    }
    const auto answer = response.body<PKB_POS_TRS_RSP>();
    if (!answer || answer->search_failed) return fail(answer.has_value());
    if (!panel->OnTrsRsp(*answer)) return;
    const bool found = answer->found > 0 && !answer->transactions.empty();
    StopSearch(found);
    if (!found) tell_later(u"IDS_QRY_NODATA");
}

void QryMainPanel::ShowSearchLabel(int on) {
    // Instead of dots, the object search shows how far it has come.
    const bool has_dots = on && worker_->options()->type() != kSearchObjects;
    dots_ = 0;
    has_dots ? StartTimer(kDotsTimer, kDotPeriodMs) : StopTimer(kDotsTimer);
    SetChildWndText(kLabel, on ? LoadStringW(u"IDS_SEARCHING") : u"");
    SetChildWndText(u"IDC_QRY_SCH", LoadStringW(on ? u"IDS_STOP" : u"IDS_SEARCH"));
}

void QryMainPanel::add_dot() {
    dots_ = dots_ == kMostDots ? 0 : dots_ + 1;
    SetChildWndText(kLabel,
                    format(u"%s%s", LoadStringW(u"IDS_SEARCHING"), std::u16string(dots_, u'.')));
}

void QryMainPanel::ShowFrameTime(utime time) {
    if (!is_running()) return;
    note_sign_of_life();
    SYSTEMTIME at{};
    utime_to_localstm(time, at);
    SetChildWndText(
        kLabel, format(u"%d/%d/%d %d:%d:%d.%d %s...", at.wYear, at.wMonth, at.wDay, at.wHour,
                       at.wMinute, at.wSecond, at.wMilliseconds, LoadStringW(u"IDS_SEARCHING")));
}

}  // namespace zn
