#include "programs/backup/running/runner.h"

#include <utility>

#include "app/context/recorders/ctx_mgr.h"
#include "client/media/backup/backup_files.h"
#include "client/media/backup/backup_process.h"
#include "client/media/processes/media_functions.h"
#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/windows/message.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr uint32_t kTimer = 1, kIdlePeriodMs = 1000, kBusyPeriodMs = 50;

constexpr int64_t kNoLimit = INT64_MAX;
constexpr int64_t kConnectionPatienceMs = 30'000, kUpdatePatienceMs = 1010,
                  kSizePatienceMs = 3'600'000, kSpacePeriodMs = 10'000;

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

}  // namespace

BakRunner::BakRunner(BakJobList& jobs, Background& background, Notices& notices,
                     std::function<void(const BakProgress&)> show)
    : jobs_(jobs), background_(background), notices_(notices), show_(std::move(show)) {
    Create();
    StartTimer(kTimer, kIdlePeriodMs);
}

BakRunner::~BakRunner() {
    if (stage_ == kCopying) cut_short(process());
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
    StartTimer(kTimer, kBusyPeriodMs);
}

void BakRunner::look_soon() {
    if (stage_ == kIdle) StartTimer(kTimer, kBusyPeriodMs);
}

int BakRunner::OnTimer(TimerEvent*) {
    stage_ == kIdle ? PickAndRun() : look();
    return 1;
}

void BakRunner::PickAndRun() {
    utime now = 0;
    getcurutime(&now);
    const int next = jobs_.Next(
        now, [](const BakJob& job) { return GetCtxMgr() && GetCtxMgr()->GetCtx(job.recorder); });
    if (next < 0) return void(StartTimer(kTimer, kIdlePeriodMs));
    job_ = jobs_.jobs()[next];
    cancelled_ = told_almost_full_ = false;
    burnt_ = kBakFailed;
    jobs_.SetState(next, BakJob::State::kRunning);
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
    show_({u"IDS_BAK_RUNNING", 0, 1});
    const bool too_late = hqtime_now_ms() - begun_ms_ >= patience_ms_;
    if (cancelled_ && stage_ < kPreparing) {
        end(End::kCancelled);
    } else if (stage_ == kConnecting && process()) {
        // What was just recorded can be read only when the recorder has been told.
        enter(kUpdating, kUpdatePatienceMs);
        recorder()->GetSession()->UpdateLastRecordedTime(job_.cambit, job_.starttime, job_.endtime);
    } else if (too_late) {
        stage_ == kUpdating ? measure() : end(End::kFailed);
    }
}

void BakRunner::measure() {
    const bool needs_size = job_.backuptype == kBakNative || job_.is_for_disc();
    if (job_.backupsize || !needs_size || !recorder()) return prepare();
    enter(kMeasuring, kSizePatienceMs);
    ++sizes_awaited_[job_.recorder];
    recorder()->GetSession()->GetBackupSize(job_.cambit, job_.starttime, job_.endtime,
                                            job_.evtmask);
}

void BakRunner::on_answer(const Response& response) {
    if (response.code() == response_to(kPkUpdateLastRecordedTime)) {
        if (stage_ == kUpdating && response.key() == job_.recorder) measure();
        return;
    }
    if (response.code() != response_to(kPkGetBackupSize)) return;
    // Only the recorder's last answer is about this job: an earlier one may have been cancelled.
    const bool is_last = --sizes_awaited_[response.key()] == 0;
    if (!is_last || stage_ != kMeasuring || response.key() != job_.recorder) return;
    const auto size = response.body<PKB_BACKUP_SIZE_RSP>();
    if (!size) return end(End::kFailed);
    if (size->bytes == 0)
        return fail(LoadStringW(u"IDS_BAK_CALC_SIZE_MSG") +
                    format_.text_of(job_.starttime, job_.endtime));
    job_.backupsize = size->bytes;
    prepare();
}

void BakRunner::prepare() {
    enter(kPreparing, kNoLimit);
    aside([job = job_, pattern = format_.pattern()] { return prepare_backup(job, pattern); },
          [this](const Preparation& outcome) { StartJobBackup(outcome); });
}

void BakRunner::StartJobBackup(const Preparation& outcome) {
    if (cancelled_) return end(End::kCancelled);
    if (outcome.result == Preparation::kNoDisc) return ask_for_disc();
    if (outcome.result == Preparation::kFullDisc) return ask_to_erase(outcome);
    if (outcome.result == Preparation::kNoRoom) return fail(room_text(outcome));
    if (outcome.result != Preparation::kReady || !process()) return end(End::kFailed);
    if (outcome.is_tight) notices_.Tell(LoadStringW(u"IDS_BAK_LACK_STG_SPACE"));

    manager_ = outcome.manager;
    MdProcBak& copying = *process();
    process_id_ = copying.GetProcId();
    copying.InitBackup(manager_.get(), base_folder(job_).c_str());
    enter(kCopying, kNoLimit);
    space_seen_ms_ = hqtime_now_ms();
    if (job_.audio) StartAudioMedia(&copying, job_.cambit);
    if (GetCtxMgr()->StartMds(recorder(), kProcBackup, job_.cambit, job_.starttime, job_.endtime,
                              1)) {
        return;
    }
    copying.ForceStop();
    end(End::kFailed);
}

void BakRunner::follow_copying() {
    const MdProcBak* const copying = process();
    // Its line was lost, and perhaps there is a new one.
    if (!copying || copying->GetProcId() != process_id_) return end(End::kFailed);
    if (copying->IsBakState(kProcStopped, 1)) {
        const BakResult result = copying->GetResult();
        const bool burns = result == kBakUnfinished && job_.is_for_disc();
        return burns ? enter(kBurning, kNoLimit) : end(end_of(result));
    }
    const utime reached = copying->GetPrgsTime();
    const bool is_within = reached >= job_.starttime && reached <= job_.endtime;
    show_({u"IDS_BAK_RUNNING", is_within ? reached - job_.starttime : 0,
           job_.endtime - job_.starttime});

    if (told_almost_full_ || hqtime_now_ms() - space_seen_ms_ < kSpacePeriodMs) return;
    space_seen_ms_ = hqtime_now_ms();
    aside([folder = manager_->GetBakupParam()->path.str()] { return is_almost_full(folder); },
          [this](bool almost_full) {
              if (!almost_full || std::exchange(told_almost_full_, true)) return;
              notices_.Tell(LoadStringW(u"IDS_BAK_MEDIA_ALMOST_FULL"));
          });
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
    return result == kBakDone ? End::kDone : End::kFailed;
}

void BakRunner::end(End how) {
    if (how == End::kFailed)
        return fail(platform::format(LoadStringW(u"IDS_BAK_FAILED"),
                                     job_.is_for_disc() ? job_.driver : job_.path));
    if (how == End::kCancelled || !job_.is_scheduled() || job_.is_for_disc())
        return finish(false, {});
    enter(kClosing, kNoLimit);
    aside([folder = manager_->GetBakupParam()->path.str()] { return size_of_folder(folder); },
          [this](uint64_t size) { finish(false, size); });
}

void BakRunner::fail(const std::u16string& why) {
    notices_.Tell(why);
    finish(true, {});
}

void BakRunner::finish(bool failed, std::optional<uint64_t> size) {
    manager_.reset();
    enter(kIdle, kNoLimit);
    show_({nullptr, 0, 1});
    jobs_.Finish(jobs_.running(), failed, size);
}

// ---- From outside

void BakRunner::cut_short(MdProcBak* copying) {
    if (copying) copying->ForceStop();  // it uses the manager until then
    if (!job_.is_for_disc()) mark_unfinished(manager_->GetBakupParam()->path.str());
}

void BakRunner::StopJobBackup() {
    cancelled_ = true;
    if (stage_ == kCopying && process()) process()->StopBackup();
    if (stage_ == kBurning) manager_->GetMdStg()->StgStop();
}

void BakRunner::on_recorder_gone(const AppCtx& recorder) {
    sizes_awaited_.erase(recorder.GetKey());
    if (recorder.GetKey() != job_.recorder) return;
    if (stage_ == kCopying) {
        cut_short(dynamic_cast<MdProcBak*>(recorder.GetMdProc(kProcBackup)));
        end(End::kFailed);
    } else if (stage_ != kIdle && stage_ < kCopying) {
        enter(kIdle, kNoLimit);
        show_({nullptr, 0, 1});
        jobs_.SetState(jobs_.running(), BakJob::State::kWaiting);
    }
}

void BakRunner::on_recorder_moved(const ipkey& old_key, const ipkey& key) {
    if (job_.recorder == old_key) job_.recorder = key;
    if (auto sizes = sizes_awaited_.extract(old_key)) {
        sizes.key() = key;
        sizes_awaited_.insert(std::move(sizes));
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
