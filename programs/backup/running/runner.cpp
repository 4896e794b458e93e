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
#include "programs/backup/jobs/orderer.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

using State = BakJob::State;

constexpr uint32_t kTimer = 1, kIdlePeriodMs = 1000, kBusyPeriodMs = 50;

constexpr int64_t kNoLimit = INT64_MAX;
constexpr int64_t kConnectionPatienceMs = 30'000, kUpdatePatienceMs = 1010,
                  kSizePatienceMs = 3'600'000, kFolderPeriodMs = 10'000, kFolderPatienceMs = 60'000,
                  kFolderPatienceAtEndMs = 3000;

// How long a missing drive is not reported: it may be mounted later than this console starts.
constexpr int64_t kDrivesComeMs = 10 * kMinute;
// How long a job that was ordered on another PC, or a question without an answer, may keep other
// jobs waiting.
constexpr int64_t kLongestTurnMs = 10 * kMinute;

// A job that was begun three times and interrupted each time is not tried again: it may be what
// ends the console or the recorder.
constexpr uint32_t kMostTries = 3;

// `status` is a BurnStatus.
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

// Whether the job has waited for a drive so long that the user must be told.
bool has_waited(const BakJob& job) {
    return job.lacks_since_ms && hqtime_now_ms() - job.lacks_since_ms >= kDrivesComeMs;
}

// A job whose login is refused begins without its recorder, so that it fails and the user is told.
bool can_begin(const BakJob& job) { return job.refusal != kResultOk || has_recorder(job); }

// Keeps the manager for ever, because a media process that hangs still uses it.
void leave_behind(const std::shared_ptr<MdBakMgr>& manager) {
    static auto& left = *new std::vector<std::shared_ptr<MdBakMgr>>;
    left.push_back(manager);
}

}  // namespace

// For this PC's recorder, any login will do, because it lets the PC's programs do everything. A
// user on another PC still gets only what he may copy: when he ordered the backup, this recorder
// removed all other cameras from the order.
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
    close_question();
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
    close_question();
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

int BakRunner::OnTimer(TimerEvent*) {
    const utime now = trusted_now();
    outcomes_.begin_anew(now);
    jobs_.PlanRuns(now, outcomes_.turns());
    look_for_drives();
    stage_ == kIdle ? PickAndRun() : look();
    return 1;
}

void BakRunner::PickAndRun() {
    const int next = jobs_.Next(can_begin);
    if (next < 0 || jobs_.jobs()[next].is_still_happening())
        return void(StartTimer(kTimer, kIdlePeriodMs));
    job_ = {jobs_.jobs()[next]};
    jobs_.Change(next, [](BakJob& job) {
        ++job.begun;
        // Forgets that the login was refused earlier. If the recorder is lost during this try, the
        // job must wait for it, not fail because of that refusal.
        job.refusal = kResultOk;
        job.state = State::kRunning;
    });
    if (job_.refusal != kResultOk && !has_recorder(job_))
        return fail(about_target(u"IDS_BAK_REFUSED") + u' ' +
                    LoadStringW(refusal_of_result(job_.refusal)));
    if (job_.begun >= kMostTries) return fail(about_target(u"IDS_BAK_INTERRUPTED"));
    RunJob();
}

// Gives another turn to runs whose drive has come, and to those that have waited so long that they
// must report the missing drive.
void BakRunner::look_for_drives() {
    if (hqtime_now_ms() - drives_seen_ms_ < kFolderPeriodMs) return;
    drives_seen_ms_ = hqtime_now_ms();
    if (stage_ == kIdle) jobs_.Admit(has_waited);
    for (const BakJob& waiting : jobs_.jobs()) {
        const std::u16string& folder = waiting.path;
        if (waiting.state != State::kLacksTarget || !looked_for_.insert(folder).second) continue;
        background_.Aside([this, alive = life(), folder] {
            return [=, this, is_there = room_in(folder).has_value()] {
                if (!*alive) return;
                looked_for_.erase(folder);
                jobs_.Admit([&](const BakJob& job) {
                    return is_there && job.state == State::kLacksTarget && job.path == folder;
                });
            };
        });
    }
}

void BakRunner::RunJob() {
    enter(kConnecting, kConnectionPatienceMs);
    if (!process()) GetCtxMgr()->ConnectMds(job_.recorder, kProcBackup);
    look();
}

void BakRunner::look() {
    if (gives_way()) return give_way();
    if (stage_ == kCopying) return follow_copying();
    if (stage_ == kBurning) return follow_burning();
    if (stage_ == kPreparing || stage_ == kClosing) look_at_folder();
    if (stage_ == kIdle) return;
    // Ends the job without waiting for the question's box to close: a box that was opened later may
    // prevent that.
    if (question_ && job_.cancelled) return finish();
    if (question_ && holds_up_others()) return fail(LoadStringW(u"IDS_BAK_UNANSWERED") + asked_);
    show_({u"IDS_BAK_RUNNING", 0, 1});
    const bool too_late = hqtime_now_ms() - begun_ms_ >= patience_ms_;
    if (job_.cancelled && stage_ < kPreparing) {
        finish();
    } else if (stage_ == kConnecting && process()) {
        // What was just recorded can be read only after this request.
        enter(kUpdating, kUpdatePatienceMs);
        recorder()->GetSession()->UpdateLastRecordedTime(job_.cambit, job_.starttime, job_.endtime);
    } else if (too_late) {
        stage_ == kUpdating ? measure() : wait_for_recorder();
    }
}

// Whether a job that was ordered on another PC makes way: it has spent too long on its present
// step, and a run of the schedule or an export of this PC waits.
bool BakRunner::gives_way() const {
    const auto is_own = [](const BakJob& job) { return job.orderer.empty() && can_begin(job); };
    return stage_ <= kCopying && !job_.orderer.empty() &&
           hqtime_now_ms() - begun_ms_ >= kLongestTurnMs && jobs_.Next(is_own) >= 0;
}

// Whether a question has kept other jobs waiting too long. The user may have gone home.
bool BakRunner::holds_up_others() const {
    const auto waits = [](const BakJob& job) {
        return job.state == State::kWaiting && can_begin(job);
    };
    return hqtime_now_ms() - begun_ms_ >= kLongestTurnMs && jobs_.Next(waits) >= 0;
}

// Ends this try of the job. The try doesn't count as interrupted, however often this happens.
void BakRunner::give_way() {
    if (stage_ == kCopying) {
        stop_copying(process());
        // Deletes the previous try's copy, unless it may hold recordings that the recorder lost.
        if (job_.is_still_recorded) {
            background_.Aside([before = job_.interrupted] {
                delete_unfinished(before);
                return Background::Then();
            });
        }
    }
    jobs_.Change(jobs_.running(), [](BakJob& job) { --job.begun; });
    wait_for_recorder();
}

// Asks the recorder for the size of the copy if this kind of backup, or a disc, needs it, and after
// an interruption: the answer also tells whether the unfinished copy may be deleted. A size that
// the job already knows will do, except for a run of the schedule and after an interruption: only
// the recorder knows what there is to copy by now.
void BakRunner::measure() {
    const bool was_interrupted = !job_.folder.empty();
    const bool needs_size = bak_kind(job_.backuptype).needs_size || job_.is_for_disc() ||
                            (was_interrupted && !job_.is_pictures());
    const bool is_known = job_.backupsize && !job_.is_run() && !was_interrupted;
    if (is_known || !needs_size || !recorder()) return prepare();
    enter(kMeasuring, kSizePatienceMs);
    ++sizes_awaited_[job_.recorder];
    recorder()->GetSession()->GetBackupSize(job_.cambit, job_.starttime, job_.endtime,
                                            with_outlook(job_.evtmask));
}

void BakRunner::on_answer(const Response& response) {
    if (response.code() == response_to(kPkUpdateLastRecordedTime)) {
        if (stage_ == kUpdating && response.key() == job_.recorder) measure();
        return;
    }
    // Only the recorder's last answer is about this try of the job: earlier answers are about tries
    // that have ended without waiting for them.
    const bool is_last = --sizes_awaited_[response.key()] == 0;
    if (!is_last || stage_ != kMeasuring || response.key() != job_.recorder) return;
    const auto size = response.body<BackupOutlook>();
    size ? take_size(*size) : break_off();
}

void BakRunner::take_size(const BackupOutlook& size) {
    job_.is_still_recorded = size.is_told && !size.has_lost;
    // How much a run of the schedule had already copied when it began to wait for a missing drive.
    const uint64_t copied = job_.is_run() ? job_.backupsize : 0;
    if (job_.is_run()) job_.drives_away = size.drives_away;
    if (job_.drives_away && (copied || size.pictures == 0 || !has_waited(job_)))
        return wait_for_drive(State::kLacksRecordings, away_text());
    if (size.pictures == 0 || size.bytes == copied) return find_nothing(size);
    job_.backupsize = size.bytes;
    prepare();
}

void BakRunner::prepare() {
    enter(kPreparing, kNoLimit);
    aside([job = BakJob(job_), pattern = format_.pattern(),
           has_all = job_.is_still_recorded] { return prepare_backup(job, pattern, has_all); },
          [this](const Preparation& outcome) { StartJobBackup(outcome); });
}

void BakRunner::StartJobBackup(const Preparation& outcome) {
    if (job_.cancelled) return finish();
    if (outcome.result == Preparation::kDoneBefore) return finish_copy(outcome.needed);
    if (outcome.result == Preparation::kWithdrawn) return withdraw();
    if (outcome.result == Preparation::kNoDrive && job_.is_run())
        return wait_for_drive(State::kLacksTarget, about_target(u"IDS_BAK_NO_DRIVE_YET"));
    if (outcome.result == Preparation::kNoDrive) return fail(about_target(u"IDS_BAK_NO_DRIVE"));
    if (outcome.result == Preparation::kReadOnly) return fail(about_target(u"IDS_BAK_READ_ONLY"));
    if (outcome.result == Preparation::kTooLarge) return fail(LoadStringW(u"IDS_BAK_TOO_LARGE"));
    if (outcome.result == Preparation::kNoDisc) return ask_for_disc();
    if (outcome.result == Preparation::kFullDisc) return ask_to_erase(outcome);
    if (outcome.result == Preparation::kNoRoom || outcome.result == Preparation::kNoStaging)
        return fail(room_text(outcome));
    if (outcome.result != Preparation::kReady || !process()) return break_off();

    job_.interrupted = std::exchange(job_.folder, outcome.folder);
    job_.failure = job_.remark = u"";
    note_findings();
    job_.manager = outcome.manager;
    MdProcBak& copying = *process();
    job_.process_id = copying.GetProcId();
    copying.InitBackup(job_.manager.get(), base_folder(job_).c_str());
    enter(kCopying, kNoLimit);
    if (job_.audio) StartAudioMedia(&copying, job_.cambit);
    if (GetCtxMgr()->StartMds(recorder(), kProcBackup, job_.cambit, job_.starttime, job_.endtime,
                              1)) {
        return;
    }
    copying.ForceStop();
    break_off();
}

void BakRunner::follow_copying() {
    MdProcBak* const copying = process();
    // The connection was lost, and perhaps there is already a new one.
    if (!copying || copying->GetProcId() != job_.process_id) return wait_for_recorder();
    if (copying->IsBakState(kProcStopped, 1)) {
        job_.end = copying->GetEnd();
        if (job_.end->result == kBakFailed && copying->GetSrc()->IsCutOff())
            return wait_for_recorder();
        const bool burns = job_.end->result == kBakUnfinished && job_.is_for_disc();
        return burns ? enter(kBurning, kNoLimit) : end_copy();
    }
    const utime reached = copying->GetPrgsTime();
    const bool is_within = reached >= job_.starttime && reached <= job_.endtime;
    show_({u"IDS_BAK_RUNNING", is_within ? reached - job_.starttime : 0,
           job_.endtime - job_.starttime});

    look_at_folder();
}

// Ends the job if its folder hangs, so that the other jobs go on: a drive or a network folder may
// hang for ever, and so does everything that uses it.
void BakRunner::look_at_folder() {
    if (hangs(kFolderPatienceMs)) {
        if (stage_ == kCopying) stop_copying(process());
        return fail(about_target(u"IDS_BAK_HANGS"));
    }
    if (looks_at_folder_ || hqtime_now_ms() - folder_seen_ms_ < kFolderPeriodMs) return;
    looks_at_folder_ = true;
    folder_seen_ms_ = hqtime_now_ms();
    aside([job = BakJob(job_)] { return std::pair(may_still_order(job), is_almost_full(job)); },
          [this](const std::pair<bool, bool>& seen) {
              const auto [may_order, almost_full] = seen;
              looks_at_folder_ = false;
              if (!may_order && stage_ == kCopying) {
                  stop_copying(process());
                  return withdraw();
              }
              if (!almost_full || std::exchange(job_.told_almost_full, true)) return;
              notices_.Tell(LoadStringW(u"IDS_BAK_MEDIA_ALMOST_FULL"));
          });
}

void BakRunner::withdraw() {
    fail(platform::format(LoadStringW(u"IDS_BAK_WITHDRAWN"), job_.path, job_.orderer));
}

bool BakRunner::hangs(int64_t patience_ms) const {
    const bool folder_hangs = looks_at_folder_ && hqtime_now_ms() - folder_seen_ms_ > patience_ms;
    return folder_hangs || (job_.manager && job_.manager->InsertingForMs() > patience_ms);
}

void BakRunner::stop_copying(MdProcBak* copying) {
    if (!copying) return;
    if (!hangs(kFolderPatienceAtEndMs)) return copying->ForceStop();
    copying->StopBackup();  // so that copying ends if its folder answers some day
    leave_behind(job_.manager);
    GetCtxMgr()->DisconnectMds(job_.recorder, kProcBackup);
}

// The job begins anew when its recorder is back.
void BakRunner::wait_for_recorder() {
    if (job_.cancelled) return finish();
    rest();
    jobs_.Change(jobs_.running(), [](BakJob& job) { job.state = State::kWaiting; });
}

// The run stays in the list, and the other jobs have their turn. The user is told of the missing
// drive after some minutes, and only once.
void BakRunner::wait_for_drive(State lack, std::u16string why) {
    if (job_.cancelled) return finish();
    const bool is_told = has_waited(job_);
    if (is_told && why != job_.failure) note({.failure = why});
    const int64_t since_ms = job_.lacks_since_ms ? job_.lacks_since_ms : hqtime_now_ms();
    rest();
    jobs_.Change(jobs_.running(), [&](BakJob& job) {
        job.state = lack;
        job.remark = why;
        job.lacks_since_ms = is_told ? 0 : since_ms;
        if (is_told) job.failure = why;
        job.begun = 0;  // nothing has interrupted it
        job.folder.clear();
    });
}

// Burning needs no recorder, so it goes on even when the recorder is lost.
void BakRunner::follow_burning() {
    const int status = job_.manager->GetStarburnSts();
    if (status == kBurnFinished) return end_copy();
    show_({burning_text(status), job_.manager->GetCDDVDWritePrgs(), 100});
}

void BakRunner::break_off() {
    if (!has_recorder(job_)) return wait_for_recorder();
    const bool is_too_large = job_.manager && job_.manager->IsTooLarge();
    fail(is_too_large ? LoadStringW(u"IDS_BAK_TOO_LARGE") : about_target(u"IDS_BAK_FAILED"));
}

void BakRunner::end_copy() {
    const BakResult result = job_.end->result;
    if (job_.cancelled || result == kBakCancelled) return finish();
    if (job_.end->has_found_nothing) {
        const char16_t* const text =
            job_.end->whole_from ? u"IDS_BAK_GONE" : u"IDS_BAK_CALC_SIZE_MSG";
        return fail(LoadStringW(text) + format_.text_of(job_.starttime, job_.endtime));
    }
    if (result != kBakDone && stage_ == kBurning) return fail(LoadStringW(u"IDS_BAK_NOT_BURNT"));
    if (result != kBakDone && !job_.end->has_all_but_unread) return break_off();
    find_faults();
    if (job_.is_for_disc()) return finish_copy(job_.backupsize);
    enter(kClosing, kNoLimit);
    const auto name = [this] {
        // Deletes the copy that an interrupted try has left, unless the new one lacks something:
        // the old one may have it.
        const std::u16string done_anew = job_.failure.empty() ? job_.interrupted : u"";
        aside(
            [folder = job_.folder, done_anew] {
                const std::optional<uint64_t> size = name_as_whole(folder);
                if (size) delete_unfinished(done_anew);
                return size;
            },
            [this](std::optional<uint64_t> size) { size ? finish_copy(*size) : break_off(); });
    };
    // Gives the copy its name only after the list was written. If this console is killed after
    // that, the next one finds the copy by its name, and reads in the list what the copy lacks.
    background_.Do([=, this, alive = life(), step = step_] {
        return [=, this] {
            if (*alive && step == step_) name();
        };
    });
}

std::u16string BakRunner::about_target(const char16_t* text_id) const {
    return platform::format(LoadStringW(text_id), job_.is_for_disc() ? job_.driver : job_.path);
}

std::u16string BakRunner::away_text() const {
    std::u16string letters;
    for (char16_t letter = u'A'; letter <= u'Z'; ++letter) {
        if (job_.drives_away >> (letter - u'A') & 1)
            letters += platform::format(letters.empty() ? u"%c:" : u", %c:", letter);
    }
    return platform::format(LoadStringW(u"IDS_BAK_AWAY"), letters);
}

void BakRunner::find_faults() {
    const uint64_t without = job_.end->cameras ? job_.cambit & ~job_.end->cameras : 0;
    if (without)
        job_.remark =
            platform::format(LoadStringW(u"IDS_BAK_WITHOUT"), camera_names(recorder(), without));
    if (job_.end->whole_from)
        job_.failure = job_.drives_away ? away_text()
                                        : platform::format(LoadStringW(u"IDS_BAK_OVERWRITTEN"),
                                                           format_.text_of(job_.end->whole_from));
    if (job_.end->has_all_but_unread) {
        if (!job_.failure.empty()) job_.failure += u' ';
        job_.failure += LoadStringW(u"IDS_BAK_UNREAD");
    }
    note_findings();
}

// Notes in the list what is known of the copy, for the next console if this one is killed.
void BakRunner::note_findings() {
    jobs_.Change(jobs_.running(), [this](BakJob& job) {
        std::tie(job.folder, job.failure, job.remark) =
            std::tie(job_.folder, job_.failure, job_.remark);
    });
}

// Ends a job that has a copy. If missing drives have more recordings, the copy stays, and the run
// waits for the drives.
void BakRunner::finish_copy(uint64_t size) {
    const BackupOutcome outcome{.folder = job_.is_for_disc() ? u"" : job_.folder,
                                .size = size,
                                .failure = job_.failure,
                                .remark = job_.remark};
    if (!job_.drives_away || job_.failure.empty()) return finish(outcome);
    note(outcome);
    jobs_.Change(jobs_.running(), [this](BakJob& job) { job.backupsize = job_.backupsize; });
    wait_for_drive(State::kLacksRecordings, job_.failure);
}

void BakRunner::find_nothing(const BackupOutlook& size) {
    const std::u16string range = format_.text_of(job_.starttime, job_.endtime);
    if (size.has_lost) return fail(LoadStringW(u"IDS_BAK_GONE") + range);
    const std::u16string nothing = LoadStringW(u"IDS_BAK_CALC_SIZE_MSG") + range;
    if (!job_.is_run()) return fail(nothing);
    // It is no failure if the run was missed, because the PC may have been off, and the recorder
    // with it. Nor is it one if the run has already copied everything.
    if (job_.is_missed || size.pictures) return finish();
    size.was_due ? fail(nothing) : finish({{.remark = nothing}});
}

void BakRunner::fail(const std::u16string& why) { finish({{.failure = why}}); }

void BakRunner::note(BackupOutcome outcome) {
    outcome.copied = copied_text(job_, format_);
    if (outcome.has_failed()) notices_.Tell(outcome.copied + u'\n' + outcome.failure);
    outcome.entry = job_.entry;
    outcome.orderer = job_.orderer;
    outcome.due = job_.due;
    outcome.failure = in_one_line(outcome.failure);
    outcome.remark = in_one_line(outcome.remark);
    outcome.time = trusted_now();
    outcomes_.Add(outcome);
}

void BakRunner::finish(const std::optional<BackupOutcome>& outcome) {
    if (outcome) {
        note(*outcome);
    } else if (job_.is_scheduled()) {
        outcomes_.Add({.entry = job_.entry, .due = job_.due, .noted = trusted_now()});
    }
    rest();
    jobs_.Finish(jobs_.running());
}

void BakRunner::rest() {
    job_ = {};
    enter(kIdle, kNoLimit);
    show_({nullptr, 0, 1});
}

// ---- From outside

void BakRunner::TakeSchedule(std::vector<BakJob> jobs) {
    const utime now = trusted_now();
    std::vector<std::u16string> entries;
    for (const BakJob& job : jobs) entries.push_back(job.entry);
    outcomes_.Follow(entries, now);
    if (!jobs_.TakeSchedule(std::move(jobs))) StopJobBackup();
    jobs_.PlanRuns(now, outcomes_.turns());
}

void BakRunner::on_drives_changed() {
    jobs_.Admit([](const BakJob& job) { return job.state == State::kLacksRecordings; });
}

// For an entry of the schedule, leaves out its next run, if that is due within a day. Does nothing
// while an earlier run of the entry copies or waits: the user means that one, but has the entry
// selected.
void BakRunner::LeaveOut(int row) {
    const BakJob* const job = jobs_.get(row);
    if (!job) return;
    const utime now = trusted_now();
    const auto is_its_run = [job](const BakJob& run) {
        return run.is_run() && run.entry == job->entry;
    };
    if (job->rule && (job->due >= now + kDay || std::ranges::any_of(jobs_.jobs(), is_its_run)))
        return;
    if (row == jobs_.running()) return StopJobBackup();
    if (job->is_scheduled()) outcomes_.Add({.entry = job->entry, .due = job->due});
    job->rule ? jobs_.PlanRuns(now, outcomes_.turns()) : jobs_.Finish(row);
}

void BakRunner::StopJobBackup() {
    job_.cancelled = true;
    if (stage_ == kCopying && process()) process()->StopBackup();
    if (stage_ == kBurning) job_.manager->GetMdStg()->StgStop();
}

void BakRunner::on_recorder_gone(const AppCtx& recorder) {
    sizes_awaited_.erase(recorder.GetKey());
    if (recorder.GetKey() != job_.recorder) return;
    if (stage_ == kCopying) stop_copying(dynamic_cast<MdProcBak*>(recorder.GetMdProc(kProcBackup)));
    if (stage_ != kIdle && stage_ <= kCopying) wait_for_recorder();
}

void BakRunner::on_recorder_moved(const ipkey& old_key, const ipkey& key) {
    if (job_.recorder == old_key) job_.recorder = key;
    if (auto sizes = sizes_awaited_.extract(old_key)) {
        sizes.key() = key;
        sizes_awaited_.insert(std::move(sizes));
    }
}

}  // namespace zn
