/*
 * Keeps table files sorted by number, one list per storage, and picks from them the file to play,
 * hold or delete next. A file enters through Add(), is guarded by its held and untrimmed marks
 * while somebody works on it, and leaves through Take(). Searches over a whole table and channel
 * copy the set of lists first, ask each list under its own lock, and compare the answers. So such
 * a search is no snapshot of all storages at one moment.
 */
#include "store/blockdb/files/file_list.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace zn {

// A single record is enough: first and last may be equal. Since valid times are above 0, the
// searches below can return 0 for "no records".
bool is_valid(const TableFileDesc& desc) {
    return desc.first_number > 0 && desc.last_number >= desc.first_number && desc.first_time > 0 &&
           desc.last_time >= desc.first_time && desc.last_time <= kLatestTime;
}

// --- One storage --------------------------------------------------------------------------------

std::deque<BDBFileList::File>::iterator BDBFileList::PlaceOf(uint32_t file_id) {
    // The caller must hold lock_. With files 3, 5 and 9, the place of 5 is that file, the place of
    // 6 is file 9, and the place of 10 is the end.
    return std::ranges::lower_bound(files_, file_id, {},
                                    [](const File& f) { return f.desc.file_id; });
}

// The pointer leads into files_, so it may be used only under lock_ and until a file is added or
// removed.
BDBFileList::File* BDBFileList::FindFile(uint32_t file_id) {
    const auto file = PlaceOf(file_id);
    return file != files_.end() && file->desc.file_id == file_id ? &*file : nullptr;
}

bool BDBFileList::Add(const TableFileDesc& desc, bool held) {
    CsGuard guard(lock_);
    // When a storage is opened, up to a million files are added in their order. They need no search
    // for their place.
    const bool is_last = files_.empty() || files_.back().desc.file_id < desc.file_id;
    const auto place = is_last ? files_.end() : PlaceOf(desc.file_id);
    // When the new number isn't above the last one, the search can't end at files_.end(), so place
    // may be read here.
    if (!is_last && place->desc.file_id == desc.file_id) return false;
    files_.insert(place, {desc, held});
    total_size_ += desc.file_size;
    return true;
}

// Replaces only the description. The marks held and untrimmed stay as they are, and so does the
// order, because the number is the same.
bool BDBFileList::Update(const TableFileDesc& desc) {
    CsGuard guard(lock_);
    File* file = FindFile(desc.file_id);
    if (!file) return false;
    const utime start = std::max(utime{file->desc.first_time}, utime{desc.first_time});
    // Adds the difference in 64 bits, so a file that shrinks from 500 to 300 bytes lowers the
    // total by 200.
    total_size_ += int64_t{desc.file_size} - file->desc.file_size;
    file->desc = desc;
    file->desc.first_time = start;
    return true;
}

// An untrimmed file can be taken, since only held blocks it. The description is copied first
// because erasing the entry ends the life of what `file` points to.
std::optional<TableFileDesc> BDBFileList::Take(uint32_t file_id) {
    CsGuard guard(lock_);
    File* file = FindFile(file_id);
    if (!file || file->held) return {};
    TableFileDesc desc = file->desc;
    total_size_ -= desc.file_size;
    files_.erase(PlaceOf(file_id));
    return desc;
}

bool BDBFileList::Hold(uint32_t file_id) {
    CsGuard guard(lock_);
    File* file = FindFile(file_id);
    // The exchange marks the file and tells whether it was marked before, so of two callers only
    // one gets true. A file that is missing or untrimmed is left unchanged.
    return file && !file->untrimmed && !std::exchange(file->held, true);
}

void BDBFileList::LetGo(uint32_t file_id) {
    CsGuard guard(lock_);
    // Clears both marks, so the file can be held again. Who held it is not checked: only the
    // holder, or whoever finished the trimming, may call this.
    if (File* file = FindFile(file_id)) file->held = file->untrimmed = false;
}

void BDBFileList::LetGoUntrimmed(uint32_t file_id) {
    CsGuard guard(lock_);
    File* file = FindFile(file_id);
    if (!file) return;
    file->held = false;
    file->untrimmed = true;
}

bool BDBFileList::is_recorded() const {
    CsGuard guard(lock_);
    return !files_.empty() && files_.back().held && files_.back().desc.record_count > 0;
}

int BDBFileList::count() const {
    CsGuard guard(lock_);
    return static_cast<int>(files_.size());
}

int64_t BDBFileList::total_size() const {
    CsGuard guard(lock_);
    return total_size_;
}

void BDBFileList::ForEach(const std::function<void(const TableFileDesc&)>& look) const {
    CsGuard guard(lock_);
    // The lock is kept during all calls of `look`, so other threads wait for this list meanwhile.
    // Keep `look` short.
    for (const File& file : files_) look(file.desc);
}

std::vector<TableFileDesc> BDBFileList::All() const {
    std::vector<TableFileDesc> descs;
    // The count is only a hint for the memory. The list may change before ForEach() takes the lock
    // again.
    descs.reserve(count());
    ForEach([&](const TableFileDesc& desc) { descs.push_back(desc); });
    return descs;
}

std::optional<TableFileDesc> BDBFileList::Find(uint32_t file_id) const {
    CsGuard guard(lock_);
    // FindFile() isn't const because other callers change the file through its pointer. Here it is
    // only read.
    const File* file = const_cast<BDBFileList*>(this)->FindFile(file_id);
    return file ? std::optional(file->desc) : std::nullopt;
}

std::optional<TableFileDesc> BDBFileList::Last() const {
    CsGuard guard(lock_);
    return files_.empty() ? std::nullopt : std::optional(files_.back().desc);
}

std::optional<TableFileDesc> BDBFileList::FirstNotHeld() const {
    CsGuard guard(lock_);
    // Passes over held files, unlike NextToGo(): with file 1 held and file 2 free, this finds 2
    // while NextToGo() finds nothing.
    auto file = std::ranges::find(files_, false, &File::held);
    return is_stuck || file == files_.end() ? std::nullopt : std::optional(file->desc);
}

std::optional<TableFileDesc> BDBFileList::NextToGo() const {
    CsGuard guard(lock_);
    const bool none = is_stuck || files_.empty() || files_.front().held;
    return none ? std::nullopt : std::optional(files_.front().desc);
}

// A caller that passes the number of the last answer as `behind` moves on through the list and
// doesn't get the same file twice. Files whose last time is 0 are passed over.
std::optional<TableFileDesc> BDBFileList::NextBefore(utime time, uint32_t behind) const {
    CsGuard guard(lock_);
    const auto file = std::ranges::find_if(files_, [&](const File& f) {
        return f.desc.file_id > behind && !f.held && f.desc.last_time && f.desc.first_time < time;
    });
    return file == files_.end() ? std::nullopt : std::optional(file->desc);
}

utime BDBFileList::FirstTime() const {
    CsGuard guard(lock_);
    for (const File& file : files_) {
        if (is_valid(file.desc)) return file.desc.first_time;
    }
    return 0;
}

utime BDBFileList::LastTime() const {
    CsGuard guard(lock_);
    for (auto file = files_.rbegin(); file != files_.rend(); ++file) {
        if (is_valid(file->desc)) return file->desc.last_time;
    }
    return 0;
}

// Relies on the valid files being in order of time as well as of number. For files 10-20, an empty
// one and 30-40, time 25 gives 30-40 forward and 10-20 backward.
std::optional<TableFileDesc> BDBFileList::FindByTime(utime time, bool forward) const {
    CsGuard guard(lock_);
    // A binary search that skips files without records.
    const TableFileDesc* found = nullptr;
    size_t from = 0, to = files_.size();
    while (from < to) {
        const size_t middle = (from + to) / 2;
        // An empty file has no times to compare, so the next valid one to the right stands in for
        // the middle.
        size_t probe = middle;
        while (probe < to && !is_valid(files_[probe].desc)) probe++;
        if (probe == to) {
            // Nothing from the middle up to `to` is valid, so that whole part drops out. This also
            // makes the range shrink in each round.
            to = middle;
            continue;
        }
        const TableFileDesc& desc = files_[probe].desc;
        const bool before = forward ? desc.last_time < time : desc.first_time <= time;
        // Forward, a file that isn't before the time is a candidate, and the search goes on to the
        // left for an earlier one. Backward, a file that is before it is a candidate, and the
        // search goes on to the right.
        if (before != forward) found = &desc;
        if (before) {
            from = probe + 1;
        } else {
            // Not `probe`: the files between the middle and it are invalid and need no second
            // look.
            to = middle;
        }
    }
    return found ? std::optional(*found) : std::nullopt;
}

int64_t length_of(const std::vector<std::shared_ptr<BDBFileList>>& lists) {
    // Each table file also has an index, counted here as large as that of a short file, and an
    // entry in the schema file and in its two backups.
    constexpr int64_t kIndex = 400, kInSchemas = 3 * 144;
    int64_t length = 0;
    for (const auto& list : lists) {
        // Each file adds 832 bytes to its own size, so three files of 1000 bytes together count as
        // 3496.
        length += list->total_size() + list->count() * (kIndex + kInSchemas);
    }
    return length;
}

// --- All storages -------------------------------------------------------------------------------

std::shared_ptr<BDBFileList> BDBPartitionFiles::ListOf(uint32_t storage_id) {
    CsGuard guard(lock_);
    auto place = std::ranges::lower_bound(lists_, storage_id, {}, &BDBFileList::storage_id);
    if (place == lists_.end() || (*place)->storage_id() != storage_id) {
        // Inserting may move the vector's memory, so place is set anew. Inserting at this place
        // keeps the lists sorted by storage.
        place = lists_.insert(place, std::make_shared<BDBFileList>(key_, storage_id));
    }
    return *place;
}

void BDBPartitionFiles::RemoveStorage(uint32_t storage_id) {
    CsGuard guard(lock_);
    // Only drops this reference. Whoever still has the shared pointer can go on using the list.
    std::erase_if(lists_, [&](const auto& list) { return list->storage_id() == storage_id; });
}

std::vector<std::shared_ptr<BDBFileList>> BDBPartitionFiles::Lists() const {
    CsGuard guard(lock_);
    // The copy shares the lists themselves, so callers can go through them without this lock and
    // still see later changes to the files.
    return lists_;
}

int64_t BDBPartitionFiles::LastNumber() const {
    int64_t number = 0;
    for (const auto& list : Lists()) {
        // The last file may be new and still empty.
        if (auto last = list->FindByTime(INT64_MAX, false)) {
            number = std::max(number, last->last_number);
        }
    }
    return number;
}

uint32_t BDBPartitionFiles::HighestFileId() const {
    // Starting here keeps numbers of storages that have no list any more from being given out
    // again, as far as ended_up_to covers them.
    uint32_t highest = ended_up_to;
    for (const auto& list : Lists()) {
        if (auto last = list->Last()) highest = std::max(highest, last->file_id);
    }
    return highest;
}

std::optional<BDBPartitionFiles::File> BDBPartitionFiles::FindByTime(utime time,
                                                                     bool forward) const {
    // Files that cover the time come first: of those, the one that started last, then the one that
    // ended first. Without such a file, the nearest one is taken.
    auto rank = [&](const TableFileDesc& desc) {
        const bool covers = desc.first_time <= time && time <= desc.last_time;
        const int64_t distance = forward ? desc.first_time - time : time - desc.last_time;
        // Smaller tuples win. At time 50, files 10-60 and 40-80 both cover it and rank as (0, -10,
        // 60) and (0, -40, 80), so the second is taken. The leading 1 puts files that don't cover
        // the time behind all that do.
        return covers ? std::tuple{0, -desc.first_time, desc.last_time}
                      : std::tuple{1, distance, int64_t{0}};
    };
    std::optional<File> best;
    for (const auto& list : Lists()) {
        auto desc = list->FindByTime(time, forward);
        if (desc && (!best || rank(*desc) < rank(best->desc))) {
            best = File{list->storage_id(), *desc};
        }
    }
    return best;
}

std::optional<BDBPartitionFiles::File> BDBPartitionFiles::FindByNumber(int64_t number,
                                                                       utime time) const {
    auto distance = [&](const TableFileDesc& desc) {
        // 0 when the file covers the time, otherwise the gap to its nearer end: for time 100, a
        // file 40-90 is 10 away. On a tie the file found first stays.
        return std::max({desc.first_time - time, time - desc.last_time, int64_t{0}});
    };
    std::optional<File> best;
    for (const auto& list : Lists()) {
        list->ForEach([&](const TableFileDesc& desc) {
            if (!is_valid(desc) || number < desc.first_number || number > desc.last_number) return;
            if (!best || distance(desc) < distance(best->desc)) {
                best = File{list->storage_id(), desc};
            }
        });
    }
    return best;
}

std::optional<BDBPartitionFiles::File> BDBPartitionFiles::Neighbour(const File& file,
                                                                    bool forward) const {
    auto place = [](const File& f) {
        // Storage and file number break ties between files that start together, so stepping from
        // neighbour to neighbour neither skips one of them nor goes round in circles.
        return std::tuple{f.desc.first_time, f.storage_id, f.desc.file_id};
    };
    std::optional<File> best;
    for (const auto& list : Lists()) {
        list->ForEach([&](const TableFileDesc& desc) {
            const File other{list->storage_id(), desc};
            const bool same =
                other.storage_id == file.storage_id && desc.file_id == file.desc.file_id;
            // The file itself is recognised by its numbers, not its place, because its start in
            // the list may have moved since the caller got its copy.
            if (same || !is_valid(desc) || (place(other) > place(file)) != forward) return;
            // Forward keeps the smallest place after the file, backward the largest one before it.
            if (!best || (place(other) < place(*best)) == forward) best = other;
        });
    }
    return best;
}

std::optional<TableFileDesc> BDBPartitionFiles::Find(uint32_t storage_id, uint32_t file_id) const {
    for (const auto& list : Lists()) {
        if (list->storage_id() == storage_id) return list->Find(file_id);
    }
    return {};
}

// Say this storage has 10-20, 40-50 and 50-60, and another has 20-40. From 50-60, the other
// storage ends at 40, and the first file here that ends at 41 or later is 40-50, so the answer is
// 40.
utime BDBPartitionFiles::StartOnStorage(const File& file) const {
    // Stays 0 when no other storage has an earlier file. The search below then begins at the first
    // valid file of this storage.
    utime elsewhere = 0;
    std::optional<TableFileDesc> first;
    for (const auto& list : Lists()) {
        if (list->storage_id() == file.storage_id) continue;
        const auto before = list->FindByTime(file.desc.first_time, false);
        if (before) elsewhere = std::max(elsewhere, utime{before->last_time});
    }
    for (const auto& list : Lists()) {
        if (list->storage_id() == file.storage_id) first = list->FindByTime(elsewhere + 1, true);
    }
    // Falls back on the file's own start when its storage has no list any more or no fitting file.
    return first ? first->first_time : file.desc.first_time;
}

// --- All tables and channels --------------------------------------------------------------------

BDBPartitionFiles* BDBPartitionSet::Find(TableKey key) const {
    CsGuard guard(lock_);
    auto partition = partitions_.find(key);
    // The pointer stays good as long as the set lives: the set removes no partitions, and new
    // entries in the map don't move the old ones.
    return partition == partitions_.end() ? nullptr : partition->second.get();
}

BDBPartitionFiles& BDBPartitionSet::Make(TableKey key) {
    CsGuard guard(lock_);
    // Makes an empty entry when the key is new. It is filled under the same lock, so two threads
    // that ask for one key get the same partition.
    auto& partition = partitions_[key];
    if (!partition) partition = std::make_unique<BDBPartitionFiles>(key);
    return *partition;
}

std::vector<BDBPartitionFiles*> BDBPartitionSet::All() const {
    CsGuard guard(lock_);
    std::vector<BDBPartitionFiles*> all;
    for (const auto& [key, partition] : partitions_) all.push_back(partition.get());
    return all;
}

}  // namespace zn
