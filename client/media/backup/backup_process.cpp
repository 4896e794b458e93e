#include "client/media/backup/backup_process.h"

#include "client/media/backup/backup_manager.h"
#include "client/media/decoding/audio_decoder.h"
#include "client/media/decoding/frame_buffer.h"
#include "client/media/processes/stream_blocks.h"
#include "common/diagnostics/debug_output.h"
#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "media/base/pixels/square_picture.h"
#include "media/records/frame_kinds.h"
#include "platform/windows/message.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

// After such a silence the job has failed: a recorder that hangs, or whose cable is cut, says
// nothing.
constexpr int64_t kLongestSilenceMs = 2 * kMinute;
constexpr int64_t kBetweenLooksMs = 50;

// The message is posted, not sent, because the console's thread may be waiting for this one.
void tell_windows(BakResult result) {
    const bool by_user = result == kBakCancelled;
    platform::post_message(platform::HWND_BROADCAST,
                           by_user ? g_uForceClosedBackup : g_uStoppedBackup,
                           by_user ? kBakDone : result, 0);
}

}  // namespace

// Hands the recorder's blocks to the manager, as they are or decoded.
class MdProcBak::Job {
 public:
    explicit Job(MdBakMgr& own) : manager(own), item_(*own.GetBakupParam()) {
        frames_.SetPos(item_.start, 1);
    }

    bool InsertBakup(const BorrowedBlock& block);
    // Writes the pictures of the inserted frames. Called when the frames' blocks have been given
    // back, so that a recorder on this PC fetches the next ones meanwhile.
    bool write_pictures();
    // Whether all of the range was copied. The job goes on after a block that cannot be decoded,
    // because the rest is still worth having, but the copy is then not whole.
    bool is_whole() const { return has_pictures_ && undecoded_ <= 0; }
    bool has_pictures() const { return has_pictures_; }

    // RecordKind bits.
    uint32_t kinds() const {
        return bak_kind(item_.type).chooses_kinds ? item_.native.record_types : ~0u;
    }

    MdBakMgr& manager;
    bool has_begun = false;       // the source has accepted the request to start
    int64_t silent_since_ms = 0;  // 0 while blocks come
    int64_t last_look_ms = 0;     // when we last checked whether the recorder is there

 private:
    bool insert_sound(const BorrowedBlock& block);

    const BakupItem& item_;
    FrameBuf frames_;
    std::map<int32_t, AudDecoder>
        sound_decoders_;         // one for each camera: it remembers the last block
    bool has_pictures_ = false;  // pictures that lie in the range
    uint64_t decodable_ = 0;     // the cameras of which a key frame has come
    int64_t undecoded_ = 0;      // blocks without a picture or sound so far
};

bool MdProcBak::Job::InsertBakup(const BorrowedBlock& block) {
    const STREAMHDR& header = block.header();
    // The network and opened backups give one picture more, with its sound. After a pause, that may
    // be hours late.
    if (header.time > item_.end) return true;
    // The recorder begins at a key frame, which may lie well before the range.
    const bool due = header.kind == kStrmVideo && header.time >= item_.start;
    has_pictures_ |= due;
    const BakKind& kind = bak_kind(item_.type);
    if (kind.is_as_recorded) return manager.InsertBakup(block.camera(), header);
    if (block.camera() >= FrameBuf::kCameras) return false;
    if (header.kind == kStrmVideo) {
        // A camera's pictures before its first key frame cannot be decoded, and do not count as
        // failures: among the oldest recordings, the key frame may have been deleted already.
        decodable_ |= uint64_t{header.frame_kind == kStrmKeyFrame} << block.camera();
        undecoded_ += due && decodable_ >> block.camera() & 1;
        frames_.AddFrameBuffering(block.camera(), &header);
    }
    return header.kind != kStrmAudio || kind.is_pictures || insert_sound(block);
}

bool MdProcBak::Job::write_pictures() {
    frames_.Decoding();
    for (; frames_.Front(); frames_.Release(0)) {
        const std::optional<BufFrame>& picture = frames_.Front()->picture;
        if (!picture) continue;
        --undecoded_;
        const SquarePicture square(*picture->data, picture->format.resolution);
        const tagStrmFmt format{
            .time = picture->time, .width = square.size.cx, .height = square.size.cy};
        if (!manager.InsertDecoded(picture->camera, square.planes, format)) return false;
    }
    return true;
}

bool MdProcBak::Job::insert_sound(const BorrowedBlock& block) {
    const STREAMHDR& header = block.header();
    if (header.time <= item_.start - kSecond) return true;
    AudDecoder& decoder = sound_decoders_[block.camera()];
    if (!decoder.Load(ZNGUID{header.codec})) return false;
    const auto samples = decoder.Decode({block.data(), static_cast<size_t>(header.data_length)});
    const tagStrmFmt format{.is_audio = true, .time = header.time, .audio = header.audio};
    undecoded_ += samples.empty();
    return samples.empty() || manager.InsertDecoded(block.camera(), samples, format);
}

MdProcBak::MdProcBak() : MdProc(kProcBackup) {}

MdProcBak::~MdProcBak() {
    SetCbFunc(nullptr);
    Destroy();
}

int MdProcBak::InitBackup(MdBakMgr* manager, const char16_t* path) {
    if (!manager || !path || !manager->GetBakupParam()) return 0;
    const std::lock_guard guard(mutex_);
    job_ = std::make_unique<Job>(*manager);
    end_ = std::make_shared<BakEnd>();
    progress_ = 0;
    m_bForceStopBakup = false;
    stand_alone_ = manager->IsMQType();
    backup_state_ = kProcRunning;
    return 1;
}

int MdProcBak::StopBackup() {
    m_bForceStopBakup = true;
    return 1;
}

int MdProcBak::IsBakState(uint32_t state, int exact) const {
    return exact ? backup_state_ == state : backup_state_ & state;
}

int MdProcBak::SetPrgsTime(utime time) {
    for (utime old = progress_; time > old;) {
        if (progress_.compare_exchange_weak(old, time)) return 1;
    }
    return 0;
}

int MdProcBak::onSrcChanged(int count) {
    for (int i = 0; i < count; ++i) {
        std::unique_lock lock(mutex_);
        std::optional<BorrowedBlock> block(std::in_place, *GetSrc(), i);
        if (!job_ || IsState(kProcStopped, 0) || !*block || block->header().data_length <= 0)
            continue;
        job_->has_begun = true;
        job_->silent_since_ms = 0;
        const STREAMHDR& header = block->header();
        bool written = !m_bForceStopBakup;
        if (written && block->is_coded() && !is_marker(header)) {
            if (header.kind == kStrmVideo) SetPrgsTime(header.time);
            written = job_->InsertBakup(*block);
        }
        const bool last = header.state == kStrmLast || header.state == kStrmNoFrame;
        const bool unread = last && is_marker(header) && block->tells_video_loss();
        if (last && is_marker(header)) end_.load()->whole_from = block->lost_until(job_->kinds());
        const int32_t camera = block->camera();
        block.reset();
        written = written && job_->write_pictures();
        if (written && !last) continue;
        end_job(lock, camera, written, unread);
        // The callback may have begun a new job, to which the rest of these blocks does not belong.
        while (++i < count) BorrowedBlock(*GetSrc(), i);
    }
    return 1;
}

void MdProcBak::onSrcIdle() {
    std::unique_lock lock(mutex_);
    const int64_t now = hqtime_now_ms();
    if (!job_ || IsState(kProcStopped, 0)) return;
    // A job begins when the source accepts the request to start. When the source has refused it,
    // the console was told, and has given the job up.
    job_->has_begun |= GetSrc()->GetStartCbit() != 0;
    if (!job_->silent_since_ms) job_->silent_since_ms = job_->last_look_ms = now;
    if (now - job_->last_look_ms < kBetweenLooksMs) return;
    job_->last_look_ms = now;
    if (job_->has_begun && (m_bForceStopBakup || GetSrc()->IsCutOff() ||
                            now - job_->silent_since_ms > kLongestSilenceMs)) {
        end_job(lock, 0, false);
    }
}

// Closes the files and tells the end even when the job was stopped from outside.
int MdProcBak::onStop() {
    std::unique_lock lock(mutex_);
    if (!IsState(kProcStopped, 0)) return 1;  // the next job runs: its blocks must stay queued
    MdProc::onStop();
    if (job_ && job_->has_begun) end_job(lock, 0, false);
    return 1;
}

void MdProcBak::ForceStop() {
    std::unique_lock lock(mutex_);
    if (job_) end_job(lock, 0, false);
}

void MdProcBak::end_job(std::unique_lock<std::mutex>& lock, int32_t camera, bool whole,
                        bool unread) {
    const std::unique_ptr<Job> job = std::move(job_);
    MdBakMgr& manager = job->manager;
    StopMedia(this, kEveryCamera);
    StopAudioMedia(this, kEveryCamera);
    const std::shared_ptr<BakEnd> end = end_;
    end->has_found_nothing = whole && !unread && !job->has_pictures();
    whole = manager.StopBakup() && whole && job->is_whole();
    end->has_all_but_unread = whole && unread && !manager.GetBakupParam()->is_for_disc();
    if (manager.GetMdBak()) end->cameras = manager.GetMdBak()->copied_cameras();
    whole = whole && !unread;

    const auto settle = [end, path = manager.GetBakupParam()->path](BakResult as) {
        if (as == kBakFailed) ZnTrace(u"The backup to %s has failed.\n", path.c_str());
        end->result = as;
    };
    BakResult result = m_bForceStopBakup ? kBakCancelled : whole ? kBakDone : kBakFailed;
    if (result == kBakDone && manager.GetBakupParam()->is_for_disc()) {
        const auto over = [settle](bool burnt) {
            settle(burnt ? kBakDone : kBakFailed);
            tell_windows(burnt ? kBakDone : kBakFailed);
        };
        const bool burns = manager.WriteRemovableDevice() && manager.BurningStart(over);
        result = burns ? kBakUnfinished : kBakFailed;
    }
    if (result != kBakUnfinished) settle(result);
    if (result == kBakFailed) manager.SetStarburnSts(kBurnFinished);
    backup_state_ = kProcStopped;
    lock.unlock();

    // A job whose recorder has gone waits for it, and is begun anew.
    const bool is_tried_again = result == kBakFailed && GetSrc()->IsCutOff();
    notify(*this, kMdEnded, MdEnd{GetProcId(), camera, 0}, kMdEndStopped);
    if (result != kBakUnfinished) tell_windows(is_tried_again ? kBakUnfinished : result);
}

}  // namespace zn
