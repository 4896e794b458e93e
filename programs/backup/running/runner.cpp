#include "programs/backup/running/runner.h"

#include <utility>

#include "app/context/recorders/addresses.h"
#include "app/context/recorders/ctx_mgr.h"
#include "app/panels/logins/login_check.h"
#include "app/panels/shared/camera_name.h"
#include "client/media/backup/backup_files.h"
#include "client/media/backup/backup_process.h"
#include "client/media/processes/media_functions.h"
#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/windows/message.h"
#include "services/identity/messages.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

constexpr uint32_t kTimer = 1, kIdlePeriodMs = 1000, kBusyPeriodMs = 50;

constexpr int64_t kNoLimit = INT64_MAX;
constexpr int64_t kConnectionPatienceMs = 30'000, kUpdatePatienceMs = 1010,
                  kSizePatienceMs = 3'600'000, kFolderPeriodMs = 10'000, kFolderPatienceMs = 60'000,
                  kFolderPatienceAtEndMs = 3000;

// One that three ends of a program have interrupted may be their cause.
constexpr uint32_t kMostTries = 3;

// By BurnStatus.
const char16_t* burning_text(int status) {
    switch (status) {
        case kBurnStarted:
            return u"IDS_BAK_STARBURN_STS_INIT";
        case kBurnPreparing:
        case kBurnErasing:
            return u"IDS_BAK_STARBURN_STS_INIT_DEV";
        case kBurnWriting:
            return u"IDS_BAK_STARBURN_STS_BURNING";
        default:
            return u"IDS_BAK_STARBURN_STS_CLOSE_SESS";
    }
}

std::u16string in_one_line(std::u16string text) {
    std::erase(text, u'\r');
    std::ranges::replace(text, u'\n', u' ');
    return text;
}

// When the recorder has pictures of these kinds, of any camera.
std::vector<BakRange> recorded_times(const PKB_TIMELINE_RSP& timeline, uint32_t kinds) {
    std::vector<BakRange> times;
    for (const auto& camera : timeline.cameras) {
        for (const auto& span : camera.spans) {
            const auto is_wanted = [kinds](const auto& cause) {
                return !(cause.kind & kRecAudio) && cause.kind & kinds;
            };
            if (std::ranges::any_of(span.causes, is_wanted))
                times.push_back({span.start, span.end});
        }
    }
    std::ranges::sort(times, {}, &BakRange::start);
    return times;
}

// One that will never have its recorder only fails.
bool can_begin(const BakJob& job) { return job.refusal != kResultOk || has_recorder(job); }

// A process that hangs uses it for ever.
void leave_behind(const std::shared_ptr<MdBakMgr>& manager) {
    static auto& left = *new std::vector<std::shared_ptr<MdBakMgr>>;
    left.push_back(manager);
}

}  // namespace

// This PC's own recorder lets its programs do everything. From an order of another PC it has taken
// out what that user may not copy.
bool is_logged_in_for(const ListedBackup& job, const ipkey& key) {
    const AppCtx* const recorder = GetCtxMgr() ? GetCtxMgr()->GetCtx(key) : nullptr;
    return recorder && (key == local_recorder_key() ||
                        (job.id == recorder->GetId() && job.pwd == recorder->GetPwd()));
}

bool has_recorder(const BakJob& job) {
    if (!is_logged_in_for(job, job.recorder)) return false;
    const AppCtx* const recorder = GetCtxMgr()->GetCtx(job.recorder);
    if (recorder->GetSession()->State() == kNotConnected) return false;
    MdProc* const process = recorder->GetMdProc(kProcBackup);
    return !process || process->GetSrc()->State() == kConnected;
}

BakRunner::BakRunner(BakJobList& jobs, Background& background, Notices& notices,
                     BakOutcomes& outcomes, std::function<void(const BakProgress&)> show)
    : jobs_(jobs),
      background_(background),
      notices_(notices),
      outcomes_(outcomes),
      show_(std::move(show)) {
    Create();
    StartTimer(kTimer, kIdlePeriodMs);
}

BakRunner::~BakRunner() {
    if (stage_ == kCopying) stop_copying(process());
}

AppCtx* BakRunner::recorder() const {
    return GetCtxMgr() ? GetCtxMgr()->GetCtx(job_.recorder) : nullptr;
}

MdProcBak* BakRunner::process() const {
    return recorder() ? dynamic_cast<MdProcBak*>(recorder()->GetMdProc(kProcBackup)) : nullptr;
}

// ---- From one step to the next

void BakRunner::enter(Stage stage, int64_t patience_ms) {
    stage_ = stage;
    ++step_;
    begun_ms_ = hqtime_now_ms();
    patience_ms_ = patience_ms;
    folder_seen_ms_ = begun_ms_;
    looks_at_folder_ = false;
    StartTimer(kTimer, kBusyPeriodMs);
}

void BakRunner::look_soon() {
    if (stage_ == kIdle) StartTimer(kTimer, kBusyPeriodMs);
}

bool BakRunner::has_next() const { return jobs_.Next(trusted_now(), can_begin) >= 0; }

int BakRunner::OnTimer(TimerEvent*) {
    const utime now = trusted_now();
    jobs_.PlanRuns(now);
    stage_ == kIdle ? PickAndRun(now) : look();
    return 1;
}

void BakRunner::PickAndRun(utime now) {
    const int next = jobs_.Next(now, can_begin);
    if (next < 0) return void(StartTimer(kTimer, kIdlePeriodMs));
    job_ = jobs_.jobs()[next];
    cancelled_ = told_almost_full_ = is_still_recorded_ = false;
    burnt_ = kBakFailed;
    whole_from_ = 0;
    lacks_unread_ = false;
    copied_cameras_ = 0;
    jobs_.Begin(next);
    if (job_.refusal != kResultOk && !has_recorder(job_))
        return fail(about_target(u"IDS_BAK_REFUSED") + u' ' +
                    LoadStringW(refusal_of_result(job_.refusal)));
    if (job_.begun >= kMostTries) return fail(about_target(u"IDS_BAK_INTERRUPTED"));
    RunJob();
}

void BakRunner::RunJob() {
    enter(kConnecting, kConnectionPatienceMs);
    if (!process()) GetCtxMgr()->ConnectMds(job_.recorder, kProcBackup);
    look();
}

void BakRunner::look() {
    if (stage_ == kCopying) return follow_copying();
    if (stage_ == kBurning) return follow_burning();
    if (stage_ == kPreparing || stage_ == kClosing) look_at_folder();
    if (stage_ == kIdle) return;
    show_({u"IDS_BAK_RUNNING", 0, 1});
    const bool too_late = hqtime_now_ms() - begun_ms_ >= patience_ms_;
    if (cancelled_ && stage_ < kPreparing) {
        end(End::kCancelled);
    } else if (stage_ == kConnecting && process()) {
        // What was just recorded can be read only when the recorder has been told.
        enter(kUpdating, kUpdatePatienceMs);
        if (!job_.folder.empty()) recorder()->GetSession()->GetRecPeriod();
        recorder()->GetSession()->UpdateLastRecordedTime(job_.cambit, job_.starttime, job_.endtime);
    } else if (too_late) {
        stage_ == kUpdating ? search() : end(End::kFailed);
    }
}

// Only the recorder knows which runs of the schedule have something to copy.
void BakRunner::search() {
    if (!job_.is_scheduled() || !recorder()) return measure();
    enter(kSearching, kSizePatienceMs);
    ++answers_awaited_[job_.recorder];
    const utime now = trusted_now();
    recorder()->GetSession()->GetTmln(job_.cambit, job_.starttime,
                                      job_.is_missed ? std::max(now, job_.endtime) : job_.endtime);
}

void BakRunner::take_recorded(const PKB_TIMELINE_RSP& timeline) {
    const std::vector<BakRange> recorded = recorded_times(timeline, job_.evtmask);
    if (!job_.is_missed) return recorded.empty() ? find_nothing() : measure();
    const utime now = trusted_now();
    const std::vector<BakRun> runs = MissedRuns(*job_.rule, job_.turns, now, recorded);
    if (runs.empty()) return pass_over(now);
    runs.front().start == job_.due ? measure() : pass_over(runs.front().start - 1);
}

void BakRunner::pass_over(utime up_to) {
    enter(kIdle, kNoLimit);
    show_({nullptr, 0, 1});
    jobs_.PassOver(jobs_.running(), up_to);
}

void BakRunner::measure() {
    const bool needs_size = bak_kind(job_.backuptype).needs_size || job_.is_for_disc();
    if (job_.backupsize || !needs_size || !recorder()) return prepare();
    enter(kMeasuring, kSizePatienceMs);
    ++answers_awaited_[job_.recorder];
    recorder()->GetSession()->GetBackupSize(job_.cambit, job_.starttime, job_.endtime,
                                            job_.evtmask);
}

void BakRunner::on_answer(const Response& response) {
    if (response.code() == response_to(kPkUpdateLastRecordedTime)) {
        if (stage_ == kUpdating && response.key() == job_.recorder) search();
        return;
    }
    if (response.code() == response_to(kPkGetRecPeriod)) {
        const auto period = response.body<PKB_REC_PERIOD_RSP>();
        // The oldest recordings go first.
        if (period && response.key() == job_.recorder)
            is_still_recorded_ = period->first && period->first < job_.starttime;
        return;
    }
    // Only the recorder's last answer is about this job: an earlier one may have been cancelled.
    const bool is_last = --answers_awaited_[response.key()] == 0;
    const Stage stage = response.code() == response_to(kPkGetTmln) ? kSearching : kMeasuring;
    if (!is_last || stage_ != stage || response.key() != job_.recorder) return;
    if (stage == kSearching) {
        const auto timeline = response.body<PKB_TIMELINE_RSP>();
        timeline ? take_recorded(*timeline) : end(End::kFailed);
    } else {
        const auto size = response.body<PKB_BACKUP_SIZE_RSP>();
        size ? take_size(*size) : end(End::kFailed);
    }
}

void BakRunner::take_size(const PKB_BACKUP_SIZE_RSP& size) {
    if (size.bytes == 0) return find_nothing();
    job_.backupsize = size.bytes;
    prepare();
}

void BakRunner::prepare() {
    enter(kPreparing, kNoLimit);
    aside(
        [job = job_, pattern = format_.pattern(), is_still_recorded = is_still_recorded_] {
            return prepare_backup(job, pattern, is_still_recorded);
        },
        [this](const Preparation& outcome) { StartJobBackup(outcome); });
}

void BakRunner::StartJobBackup(const Preparation& outcome) {
    if (cancelled_) return end(End::kCancelled);
    if (outcome.result == Preparation::kDoneBefore) return finish_copy(outcome.needed);
    if (outcome.result == Preparation::kWithdrawn)
        return fail(platform::format(LoadStringW(u"IDS_BAK_WITHDRAWN"), job_.path, job_.orderer));
    if (outcome.result == Preparation::kNoDrive) return fail(about_target(u"IDS_BAK_NO_DRIVE"));
    if (outcome.result == Preparation::kTooLarge) return fail(LoadStringW(u"IDS_BAK_TOO_LARGE"));
    if (outcome.result == Preparation::kNoDisc) return ask_for_disc();
    if (outcome.result == Preparation::kFullDisc) return ask_to_erase(outcome);
    if (outcome.result == Preparation::kNoRoom || outcome.result == Preparation::kNoStaging)
        return fail(room_text(outcome));
    if (outcome.result != Preparation::kReady || !process()) return end(End::kFailed);
    if (outcome.is_tight) notices_.Tell(LoadStringW(u"IDS_BAK_LACK_STG_SPACE"));

    interrupted_ = std::exchange(job_.folder, outcome.folder);
    job_.failure = job_.remark = u"";
    jobs_.SetFolder(jobs_.running(), job_.folder);
    manager_ = outcome.manager;
    MdProcBak& copying = *process();
    process_id_ = copying.GetProcId();
    copying.InitBackup(manager_.get(), base_folder(job_).c_str());
    enter(kCopying, kNoLimit);
    if (job_.audio) StartAudioMedia(&copying, job_.cambit);
    if (GetCtxMgr()->StartMds(recorder(), kProcBackup, job_.cambit, job_.starttime, job_.endtime,
                              1)) {
        return;
    }
    copying.ForceStop();
    end(End::kFailed);
}

void BakRunner::follow_copying() {
    MdProcBak* const copying = process();
    // Its line was lost, and perhaps there is a new one.
    if (!copying || copying->GetProcId() != process_id_) return wait_for_recorder();
    if (copying->IsBakState(kProcStopped, 1)) {
        const BakResult result = copying->GetResult();
        whole_from_ = copying->GetWholeFrom();
        lacks_unread_ = copying->HasAllButUnread();
        copied_cameras_ = manager_->GetMdBak()->copied_cameras();
        if (result == kBakFailed && copying->GetSrc()->IsCutOff()) return wait_for_recorder();
        const bool burns = result == kBakUnfinished && job_.is_for_disc();
        return burns ? enter(kBurning, kNoLimit) : end(end_of(result));
    }
    const utime reached = copying->GetPrgsTime();
    const bool is_within = reached >= job_.starttime && reached <= job_.endtime;
    show_({u"IDS_BAK_RUNNING", is_within ? reached - job_.starttime : 0,
           job_.endtime - job_.starttime});

    look_at_folder();
}

// A drive or a network folder may hang for ever, and all that uses it too. The other jobs go on.
void BakRunner::look_at_folder() {
    if (hangs(kFolderPatienceMs)) {
        if (stage_ == kCopying) stop_copying(process());
        return fail(about_target(u"IDS_BAK_HANGS"));
    }
    if (looks_at_folder_ || hqtime_now_ms() - folder_seen_ms_ < kFolderPeriodMs) return;
    looks_at_folder_ = true;
    folder_seen_ms_ = hqtime_now_ms();
    aside([job = job_] { return is_almost_full(job); },
          [this](bool almost_full) {
              looks_at_folder_ = false;
              if (!almost_full || std::exchange(told_almost_full_, true)) return;
              notices_.Tell(LoadStringW(u"IDS_BAK_MEDIA_ALMOST_FULL"));
          });
}

bool BakRunner::hangs(int64_t patience_ms) const {
    const bool folder_hangs = looks_at_folder_ && hqtime_now_ms() - folder_seen_ms_ > patience_ms;
    return folder_hangs || (manager_ && manager_->InsertingForMs() > patience_ms);
}

void BakRunner::stop_copying(MdProcBak* copying) {
    if (!copying) return;
    if (!hangs(kFolderPatienceAtEndMs)) return copying->ForceStop();
    copying->StopBackup();  // in case that its folder answers some day
    leave_behind(manager_);
    GetCtxMgr()->DisconnectMds(job_.recorder, kProcBackup);
}

// The job begins anew when it is back.
void BakRunner::wait_for_recorder() {
    if (cancelled_) return finish();
    manager_.reset();
    enter(kIdle, kNoLimit);
    show_({nullptr, 0, 1});
    jobs_.SetState(jobs_.running(), BakJob::State::kWaiting);
}

// The burn goes on when the recorder is lost.
void BakRunner::follow_burning() {
    const int status = manager_->GetStarburnSts();
    if (status != kBurnFinished)
        return show_({burning_text(status), manager_->GetCDDVDWritePrgs(), 100});
    const BakResult result = process() ? process()->GetResult() : kBakUnfinished;
    end(end_of(result == kBakUnfinished ? burnt_ : result));
}

BakRunner::End BakRunner::end_of(BakResult result) const {
    if (cancelled_ || result == kBakCancelled) return End::kCancelled;
    return result == kBakDone || lacks_unread_ ? End::kDone : End::kFailed;
}

void BakRunner::end(End how) {
    if (how == End::kFailed && !has_recorder(job_)) return wait_for_recorder();
    if (how == End::kFailed && manager_ && manager_->IsTooLarge())
        return fail(LoadStringW(u"IDS_BAK_TOO_LARGE"));
    if (how == End::kFailed) return fail(about_target(u"IDS_BAK_FAILED"));
    if (how == End::kCancelled) return finish();
    note_findings();
    if (job_.is_for_disc()) return finish_copy(job_.backupsize);
    enter(kClosing, kNoLimit);
    const auto name = [this] {
        // Of a copy that lacks something, the interrupted one may have more.
        const std::u16string done_anew = job_.failure.empty() ? interrupted_ : u"";
        aside(
            [folder = job_.folder, done_anew] {
                const std::optional<uint64_t> size = name_as_whole(folder);
                if (size) delete_unfinished(done_anew);
                return size;
            },
            [this](std::optional<uint64_t> size) {
                size ? finish_copy(*size) : end(End::kFailed);
            });
    };
    // After the list was written: a successor that finds the copy by its name knows of it only what
    // stands there.
    background_.Do([=, this, alive = life(), step = step_] {
        return [=, this] {
            if (*alive && step == step_) name();
        };
    });
}

std::u16string BakRunner::about_target(const char16_t* text_id) const {
    return platform::format(LoadStringW(text_id), job_.is_for_disc() ? job_.driver : job_.path);
}

void BakRunner::note_findings() {
    const uint64_t without = copied_cameras_ ? job_.cambit & ~copied_cameras_ : 0;
    if (without)
        job_.remark =
            platform::format(LoadStringW(u"IDS_BAK_WITHOUT"), camera_names(recorder(), without));
    if (whole_from_)
        job_.failure =
            platform::format(LoadStringW(u"IDS_BAK_OVERWRITTEN"), format_.text_of(whole_from_));
    if (lacks_unread_) {
        if (!job_.failure.empty()) job_.failure += u' ';
        job_.failure += LoadStringW(u"IDS_BAK_UNREAD");
    }
    jobs_.SetFindings(jobs_.running(), job_.failure, job_.remark);
}

// The copy is kept.
void BakRunner::finish_copy(uint64_t size) {
    if (!job_.failure.empty()) notices_.Tell(job_.failure);
    finish({{.folder = job_.is_for_disc() ? u"" : job_.folder,
             .size = size,
             .failure = job_.failure,
             .remark = job_.remark}});
}

// A quiet night is no failure, unless the camera was to record all of it.
void BakRunner::find_nothing() {
    const std::u16string text =
        LoadStringW(u"IDS_BAK_CALC_SIZE_MSG") + format_.text_of(job_.starttime, job_.endtime);
    if (job_.evtmask & kRecContinuous) return fail(text);
    finish({{.remark = in_one_line(text)}});
}

void BakRunner::fail(const std::u16string& why) {
    notices_.Tell(why);
    finish({{.failure = in_one_line(why)}});
}

void BakRunner::finish(std::optional<BackupOutcome> outcome) {
    manager_.reset();
    const bool was_run = outcome.has_value();
    if (was_run) {
        outcome->copied = copied_text(job_, format_);
        getcurutime(&outcome->time);
    }
    if (was_run || !job_.entry.empty()) {
        if (!was_run) outcome.emplace();
        outcome->entry = job_.entry;
        outcome->orderer = job_.orderer;
        outcome->due = job_.due;
        outcomes_.Add(*outcome);
    }
    enter(kIdle, kNoLimit);
    show_({nullptr, 0, 1});
    jobs_.Finish(jobs_.running(), was_run);
}

// ---- From outside

void BakRunner::TakeSchedule(std::vector<BakJob> jobs) {
    const utime now = trusted_now();
    std::vector<std::u16string> entries;
    for (const BakJob& job : jobs) entries.push_back(job.entry);
    outcomes_.Follow(entries, now);
    for (BakJob& job : jobs) {
        job.turns = outcomes_.turns(job.entry);
        plan_run(job, now);
    }
    if (!jobs_.TakeSchedule(std::move(jobs))) StopJobBackup();
}

void BakRunner::LeaveOut(int row) {
    const BakJob* const job = jobs_.get(row);
    if (!job) return;
    if (row == jobs_.running()) return StopJobBackup();
    const BackupOutcome none{.entry = job->entry, .due = job->due};
    if (jobs_.LeaveOut(row) && !none.entry.empty()) outcomes_.Add(none);
}

void BakRunner::StopJobBackup() {
    cancelled_ = true;
    if (stage_ == kCopying && process()) process()->StopBackup();
    if (stage_ == kBurning) manager_->GetMdStg()->StgStop();
}

void BakRunner::on_recorder_gone(const AppCtx& recorder) {
    answers_awaited_.erase(recorder.GetKey());
    if (recorder.GetKey() != job_.recorder) return;
    if (stage_ == kCopying) stop_copying(dynamic_cast<MdProcBak*>(recorder.GetMdProc(kProcBackup)));
    if (stage_ != kIdle && stage_ <= kCopying) wait_for_recorder();
}

void BakRunner::on_recorder_moved(const ipkey& old_key, const ipkey& key) {
    if (job_.recorder == old_key) job_.recorder = key;
    if (auto sizes = answers_awaited_.extract(old_key)) {
        sizes.key() = key;
        answers_awaited_.insert(std::move(sizes));
    }
}

Param BakRunner::OnTold(Param result, Param) {
    burnt_ = static_cast<BakResult>(result);
    return 0;
}

const MessageMap* BakRunner::GetMessageMap() const {
    static const MessageMap map{Wndless::GetMessageMap(),
                                {on_message(g_uStoppedBackup, &BakRunner::OnTold)}};
    return &map;
}

}  // namespace zn
