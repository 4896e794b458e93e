#include "store/blockdb/core/storage.h"

#include <algorithm>
#include <future>
#include <utility>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/time/clocks.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/space.h"
#include "platform/files/paths.h"
#include "store/blockdb/catalogue/find_storage.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/catalogue/table_check.h"
#include "store/blockdb/core/align_timelines.h"
#include "store/blockdb/files/flush_together.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/files/table/table_file_writer.h"
#include "store/blockdb/files/table/table_tail.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

constexpr int kSecondsBetweenTries = 10;
constexpr char16_t kNowhere[] = u"\\\\";  // no path, whatever is appended to it

bool has_pictures(TableKey key) { return key.table != kAudioTable; }

// Makes a new mark for a storage that can be written, and reads the old one otherwise.
ZNGUID mark_for(const std::u16string& path, bool may_write) {
    ZNGUID mark{};
    if (!may_write) return read_mark(path).value_or(mark);
    guid_gen(&mark);
    return mark;
}

// Marks the storage as open. If it is still marked so at the next start, the recorder has crashed,
// or the drive went away before the storage was closed.
StorageState state_at_first(const std::u16string& path, const ZNGUID& mark,
                            const StorageLock& lock) {
    if (lock.taken()) return StorageState::kTaken;
    return lock.held() && mark_schema_open(path, mark) ? StorageState::kWorks
                                                       : StorageState::kFails;
}

}  // namespace

BDBStorage::BDBStorage(BDBPartitionSet& partitions, uint32_t id, const std::u16string& path,
                       int64_t allotted, StorageLock lock, Care care)
    : partitions_(partitions),
      id_(id),
      path_(path),
      allotted_(allotted),
      care_(std::move(care)),
      lock_(std::move(lock)),
      mark_(id ? mark_for(path, lock_.held()) : ZNGUID{}),
      place_(lock_.place()),
      state_(state_at_first(path, mark_, lock_)) {
    for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
        timelines_[channel] = std::make_unique<BDBTimelineSlot>(path, channel);
    }
    RefreshSpace();
    io_thread_ = std::make_unique<BDBIoThread>([this] { EachSecond(); });
}

BDBStorage::~BDBStorage() { io_thread_->Finish(); }

// --- What is recorded here ----------------------------------------------------------------------

std::shared_ptr<BDBFileList> BDBStorage::FindFileList(TableKey key) const {
    BDBPartitionFiles* partition = partitions_.Find(key);
    return partition ? partition->ListOf(id_) : nullptr;
}

std::vector<std::shared_ptr<BDBFileList>> BDBStorage::FileLists() const {
    std::vector<std::shared_ptr<BDBFileList>> lists;
    for (BDBPartitionFiles* partition : partitions_.All()) lists.push_back(partition->ListOf(id_));
    return lists;
}

int64_t BDBStorage::UsedSize() const {
    int64_t size = 0;
    for (const auto& list : FileLists()) size += list->total_size();
    return size;
}

int64_t BDBStorage::EventSize() const {
    int64_t size = 0;
    for (const auto& list : FileLists()) {
        const uint32_t table = list->key().table;
        if (table != kFrameTable && table != kAudioTable) size += list->total_size();
    }
    return size;
}

utime BDBStorage::OldestTime() const {
    utime oldest = 0;
    for (const auto& list : FileLists()) {
        const utime time = has_pictures(list->key()) ? list->FirstTime() : 0;
        if (time && (!oldest || time < oldest)) oldest = time;
    }
    return oldest;
}

utime BDBStorage::NewestTime() const {
    utime newest = 0;
    for (const auto& list : FileLists()) {
        if (list->key().table == kFrameTable || list->key().table == kEventTable) {
            newest = std::max(newest, list->LastTime());
        }
    }
    return newest;
}

int BDBStorage::FileCount() const {
    int count = 0;
    for (const auto& list : FileLists()) count += list->count();
    return count;
}

BDBTimelineSlot* BDBStorage::Timeline(uint32_t channel) {
    return channel < timelines_.size() ? timelines_[channel].get() : nullptr;
}

bool BDBStorage::SaveTimeline(uint32_t channel) {
    BDBTimelineSlot* timeline = Timeline(channel);
    if (!timeline || has_failed() || !timeline->is_loaded()) return false;
    const auto is_there = [this] { return IsThere(); };
    // Somebody may have deleted the file.
    return timeline->Save(is_there) ||
           (timeline->Count() > 0 && fs_is_dir(channel_folder(folder(), channel).c_str()) &&
            ensure_timeline(folder(), channel) && timeline->Save(is_there));
}

void BDBStorage::SealTimeline(uint32_t channel) {
    Timeline(channel)->Seal([this] { return IsThere(); });
}

// --- What is deleted ----------------------------------------------------------------------------

utime BDBStorage::AgeOf(TableKey key, const TableFileDesc& desc) const {
    if (has_pictures(key)) return desc.last_time;
    // Sound is deleted just after the file of its pictures. Looks for that file among continuous
    // recordings first: a file of rare events may cover months, and would keep the sound of
    // continuous recordings for as long.
    for (const uint32_t table : {kFrameTable, kEventTable}) {
        const auto list = FindFileList({table, key.channel});
        if (!list || list->FirstTime() == 0) continue;
        const auto pictures = list->FindByTime(desc.last_time, false);
        if (pictures && pictures->last_time >= desc.last_time) return pictures->last_time + 1;
        break;
    }
    return desc.last_time;
}

utime BDBStorage::NextToGo() const {
    utime next = 0;
    for (const auto& list : FileLists()) {
        // While somebody holds the list's oldest file for a moment, the next one counts. If the
        // list were left out, the recordings here could seem newer than those on another drive,
        // which would then be overwritten first.
        const auto desc = list->FirstNotHeld();
        const utime age = desc && desc->last_time ? AgeOf(list->key(), *desc) : 0;
        if (age && (!next || age < next)) next = age;
    }
    return next;
}

std::optional<TableFileDesc> BDBStorage::TakeOut(BDBFileList& list, uint32_t file_id) {
    // Locks both changes together: a thread that finds the file gone from the list must find it in
    // `discarded_`.
    CsGuard guard(files_lock_);
    const auto desc = list.Take(file_id);
    if (!desc) return {};
    discarded_.insert(table_path(path_, list.key(), file_id));
    discarded_size_ += desc->file_size;
    return desc;
}

void BDBStorage::DeleteTakenOut(BDBFileList& list, const TableFileDesc& desc) {
    const std::u16string place = table_path(path_, list.key(), desc.file_id);
    bool leaves = IsThere() && delete_table_file(place);
    if (!leaves && !list.is_stuck) {
        // If the camera's folder takes files, only this file is protected. It then stays off the
        // list until the next start, because as the oldest file it would keep the others from being
        // deleted. Otherwise it comes back to the list.
        leaves = takes_files(channel_folder(folder(), list.key().channel));
        // Overwriting skips a stuck list, so that its other protected files stay on it and can be
        // played.
        list.is_stuck = leaves || takes_files(folder());
    }
    // FolderCheck may have put the file back on the list meanwhile.
    leaves ? void(list.Take(desc.file_id)) : void(list.Add(desc));
    GiveBack(discarded_size_, desc.file_size);
    {
        CsGuard guard(files_lock_);
        discarded_.erase(place);
    }
    // A full drive on which nothing can be deleted counts as failed.
    if (!leaves && !list.is_stuck && !HasRoom()) NoteFailure();
}

bool BDBStorage::Discard(const std::shared_ptr<BDBFileList>& list, uint32_t file_id) {
    const auto desc = TakeOut(*list, file_id);
    if (desc) PostJob([this, list, desc = *desc] { DeleteTakenOut(*list, desc); });
    return desc.has_value();
}

void BDBStorage::Delete(const std::shared_ptr<BDBFileList>& list, uint32_t file_id) {
    if (const auto desc = TakeOut(*list, file_id)) DeleteTakenOut(*list, *desc);
}

bool BDBStorage::IsDiscarded(const std::u16string& path) {
    CsGuard guard(files_lock_);
    return discarded_.contains(path);
}

// --- Room ---------------------------------------------------------------------------------------

bool BDBStorage::RefreshSpace() {
    if (has_failed()) return false;
    CsGuard asking(asking_lock_);
    refreshed_us_ = hqtime_now_us();
    platform::tell_length(platform::find_path(path_), Length());
    const auto space = platform::drive_space(path_[0]);
    // When a disk was unmounted, the folder where it was mounted shows the space of another disk.
    if (!space || !fs_is_dir(path_.c_str())) {
        Fail();
        return false;
    }
    CsGuard guard(space_lock_);
    total_ = space->total;
    free_ = space->free;
    if (!watch_) watch_ = std::make_unique<SpaceWatch>(free_);
    return true;
}

bool BDBStorage::Answers() const {
    constexpr int64_t kSilence_us = 5'000'000;
    return state_ == StorageState::kWorks && to_end_at_ == 0 &&
           (is_current || hqtime_now_us() - refreshed_us_ < kSilence_us);
}

bool BDBStorage::AnswersNow() {
    // Asks the drive itself. The storage's thread may have been silent only because it is busy on a
    // slow drive.
    if (!platform::drive_answers(path_[0])) Fail();
    refreshed_us_ = hqtime_now_us();
    return !has_failed();
}

bool BDBStorage::HasRoom() {
    CsGuard guard(space_lock_);
    return Answers() && watch_ && watch_->HasRoom(free_space());
}

int64_t BDBStorage::OverwriteStep() const {
    constexpr int64_t kSteps = 8;
    return std::clamp<int64_t>(Room() / kSteps, 1, kOverwriteStep);
}

bool BDBStorage::HasRoomInHand() {
    const bool has_room = HasRoom();
    const int64_t part = has_room_in_hand_ ? 2 : 1, left = RoomLeft() * part;
    // This function is called for each picture, and OverwriteStep adds up all lists. So it calls
    // OverwriteStep only when less room is left than the largest step.
    has_room_in_hand_ =
        Answers() && (has_room || left >= int64_t{kOverwriteStep} || left >= OverwriteStep());
    return has_room_in_hand_;
}

int64_t BDBStorage::Room() const {
    // In this order, a file that is being listed or deleted meanwhile counts twice rather than not
    // at all.
    int64_t own = unlisted_ + unfilled_;
    {
        CsGuard guard(files_lock_);
        own += UsedSize();
    }
    // The owner may have lowered the drive's limit below the size of what lies there.
    return std::min<int64_t>(own + free_space(), total_) - static_cast<int64_t>(kSpaceLowMark);
}

bool BDBStorage::IsTooSmall() {
    return !HasRoom() && free_space() <= kSpaceLowMark && Answers() && Room() <= 0;
}

bool BDBStorage::IsLimitTooSmall() const {
    return total_ <= kSpaceLowMark && UsedSize() > static_cast<int64_t>(total_);
}

bool BDBStorage::IsFileLongEnough(uint32_t used) const {
    constexpr uint32_t kShortest = 0x100000;
    constexpr int64_t kFilesEach = 8;
    if (used < kShortest) return false;
    const auto lists = FileLists();
    const int64_t recorded = std::ranges::count_if(lists, &BDBFileList::is_recorded);
    return used * recorded >= Room() / kFilesEach;
}

int64_t BDBStorage::RoomLeft() const {
    // Counts the space that open files have taken and not filled yet. Otherwise a small drive would
    // seem full as soon as these files begin.
    const int64_t free = free_space();
    return std::max<int64_t>(free + unfilled_ - int64_t{kSpaceLowMark}, 0);
}

int64_t BDBStorage::Length() const {
    CsGuard guard(files_lock_);
    return length_of(FileLists()) + unlisted_ + unfilled_ + discarded_size_;
}

void BDBStorage::GiveBack(std::atomic<int64_t>& taken, int64_t bytes) {
    CsGuard asking(asking_lock_);  // a thread that is asking now would set the old figure
    // Raises `free_` first. If `taken` sank first, too little space would seem free for a moment,
    // and recordings could be overwritten for nothing.
    free_ += bytes;
    taken -= bytes;
    RefreshSpace();
}

// --- Table files that are being recorded --------------------------------------------------------

void BDBStorage::BeginFile(std::shared_ptr<BDBTableFileWriter> file) {
    CsGuard guard(files_lock_);
    open_.push_back(std::move(file));
}

void BDBStorage::EndFile(const std::shared_ptr<BDBFileList>& list,
                         std::shared_ptr<BDBTableFileWriter> file, int64_t unfilled) {
    constexpr size_t kMostOpen = 200;  // each also has its index file open
    const uint32_t id = file->header().file_id;
    const bool is_empty = file->header().record_count == 0;
    const auto close = [this](const std::shared_ptr<BDBTableFileWriter>& ended) {
        CsGuard guard(files_lock_);
        std::erase(open_, ended);
    };
    // Keeps at most kMostOpen files open for a drive that hangs. The system writes the others to
    // the disk by itself when it can.
    if (is_empty || file->is_abandoned() || OpenFiles().size() > kMostOpen) {
        close(std::exchange(file, nullptr));
    }
    is_empty ? list->LetGo(id) : list->LetGoUntrimmed(id);
    {
        CsGuard guard(files_lock_);
        ending_.push_back([=, this] {
            const bool finished = file && file->Finish();
            GiveBack(unfilled_, unfilled);
            const bool ended = finished && file->Flush();
            RefreshSpace();  // shows that a slow drive still answers
            close(file);
            if (is_empty) return;
            list->LetGo(id);
            if (!file || file->is_abandoned()) return MendFile(list, id);
            if (!ended) NoteFailure();
        });
    }
    PostJob([this] { EndFiles(); });
    // A file without a record is of no use to anybody.
    if (is_empty) Discard(list, id);
    // When other programs have filled the drive, the next file needs the space that this one gives
    // back.
    if (is_current && free_space() < kSpaceLowMark / 2) WaitForJobs();
}

// Finishes all files that were passed to EndFile since the last call.
void BDBStorage::EndFiles() {
    std::vector<std::function<void()>> ending;
    {
        CsGuard guard(files_lock_);
        ending.swap(ending_);
    }
    flush_together(ending.size(), [&](size_t i) { ending[i](); });
}

bool BDBStorage::WaitForFiles(int silent_rounds) {
    const auto reached = std::make_shared<std::promise<void>>();
    const std::future<void> ended = reached->get_future();
    // Waits for the jobs that are due now, but not for steps, which may take minutes.
    PostJob([reached] { reached->set_value(); });
    int64_t answered = refreshed_us_;
    for (int silent = 0; ended.wait_for(kPatience) != std::future_status::ready;) {
        const bool gets_on = std::exchange(answered, refreshed_us_) != answered;
        silent = is_current || gets_on ? 0 : silent + 1;
        if (has_failed() || silent == silent_rounds) return false;
    }
    return true;
}

std::vector<std::shared_ptr<BDBTableFileWriter>> BDBStorage::OpenFiles() const {
    CsGuard guard(files_lock_);
    return open_;
}

bool BDBStorage::FlushFiles() {
    auto files = OpenFiles();
    std::erase_if(files, [](const auto& file) { return !file->BeginFlush(); });
    flush_together(files.size(), [&](size_t i) {
        BDBTableFileWriter& file = *files[i];
        // A failure with an abandoned file says nothing about the drive.
        if (!file.Flush() && !file.is_abandoned()) NoteFailure();
        RefreshSpace();  // shows that a slow drive still answers
        // When somebody has deleted or moved the file, nobody would find what is recorded into it.
        // Its writer then begins another file.
        if (is_gone(path_, file.path())) file.Abandon();
    });
    return !has_failed();
}

// --- Failures -----------------------------------------------------------------------------------

// Any thread may notice that a working drive has failed. Only the storage's own thread sets the
// other states, so this leaves them as they are.
void BDBStorage::Fail() {
    StorageState works = StorageState::kWorks;
    state_.compare_exchange_strong(works, StorageState::kFails);
}

void BDBStorage::NoteFailure() {
    if (!RefreshSpace() || free_ >= kLeastRoom) Fail();
}

bool BDBStorage::IsThere() const {
    if (has_failed()) return false;
    const FolderPlace there = place_of_folder(path_);
    return there == place_ || there == 0;
}

std::u16string BDBStorage::folder() const { return IsThere() ? path_ : kNowhere; }

void BDBStorage::EachSecond() {
    // After a crash, each file that was made since the last save has to be looked at: months of
    // them would take many minutes.
    constexpr int kBetweenSaves = 600;
    if (IsThere()) {
        RefreshSpace();
        FlushFiles();
        if (is_doubted_.exchange(false)) {
            if (!takes_files(path_)) Fail();
            for (const auto& list : FileLists()) list->is_closed = false;
        }
        seconds_failed_ = 0;
        if (++seconds_unsaved_ % kBetweenSaves == 0) {
            care_.save(*this);
            PostSteps([this, channel = 0u]() mutable {
                SealTimeline(channel);
                return ++channel == kTimelineChannels;
            });
        }
        return;
    }
    const FolderPlace there = place_of_folder(path_);
    const bool has_come = std::exchange(seen_, there) != there && there != 0;
    const bool due = seconds_failed_++ % kSecondsBetweenTries == 0;
    if (due || has_come) TryDrive();
}

void BDBStorage::End() {
    state_ = StorageState::kOver;
    LetGoOfDrive();
}

// Leaves nothing open, so that the owner can unmount the drive, or use it with another recorder.
void BDBStorage::LetGoOfDrive() {
    for (const auto& file : OpenFiles()) file->Abandon();
    lock_.Release();
}

StorageState BDBStorage::FindOut() {
    const Found found = find_storage(path_, mark_, lock_);
    if (found == Found::kTaken) return StorageState::kTaken;
    // Waits some seconds before it gives up the storage, because somebody may have renamed the
    // folder only for a moment.
    const bool for_long = id_ == 0 || seconds_failed_ > kSecondsBetweenTries;
    if (found == Found::kAnother || (found == Found::kNoStorage && for_long)) {
        return care_.renew(*this, found, std::move(lock_)) ? StorageState::kOver
                                                           : StorageState::kFails;
    }
    const bool works = found == Found::kOurs && lock_.held() && takes_files(path_) &&
                       mark_schema_open(path_, mark_);
    return works ? StorageState::kWorks : StorageState::kFails;
}

bool BDBStorage::TryDrive() {
    if (state_ == StorageState::kOver) return false;
    const auto lists = FileLists();
    const StorageState found = FindOut();
    if (found != StorageState::kWorks) {
        state_ = found;
        LetGoOfDrive();
        return false;
    }
    place_ = lock_.place();
    // The last records may not have reached the disk, or may not be in the lists yet.
    for (const auto& list : lists) {
        if (const auto last = list->Last()) MendFile(list, last->file_id);
    }
    state_ = StorageState::kWorks;
    for (uint32_t channel = 0; channel < kTimelineChannels; channel++)
        load_timeline(*this, channel);
    if (!CutEnd(lists)) return false;
    for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
        Timeline(channel)->DoubtFile();
        SaveTimeline(channel);
    }
    return true;
}

void BDBStorage::MendFile(const std::shared_ptr<BDBFileList>& list, uint32_t file_id) {
    if (!lock_.IsOf(path_) || !list->Hold(file_id)) return;
    std::shared_ptr<BDBTableFileWriter> table;
    const std::u16string path = table_path(path_, list->key(), file_id);
    if (BDBTableFileWriter::Open(path, &table) == kStoreOk) {
        table->Finish();
        table->Flush();
        list->Update(describe(table->header()));
    }
    list->LetGo(file_id);
}

}  // namespace zn
