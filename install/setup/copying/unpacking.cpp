#include "install/setup/copying/unpacking.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>

#include "install/common/paths.h"
#include "install/setup/data/cabinet.h"

namespace zn {
namespace {

constexpr char kNoData[] = "The installer's data is missing or damaged.";

bool make_empty(const std::string& path) {
    const int fd = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    return fd >= 0 && close(fd) == 0;
}

}  // namespace

int CopyPosition(const DataSetHeader& set, uint32_t done) {
    const int64_t count = done, all = std::max(set.file_count, 1u);
    if (!set.name[0]) return count * 900 / all;
    if (set.kind == kMainSet) return count * 650 / all;
    return 650 + count * 250 / all;
}

bool Unpacking::fail(const std::string& reason) {
    if (error_.empty()) error_ = reason;
    return false;
}

bool Unpacking::Run() {
    const std::string main_set = reader_.LocateMainSet();
    if (!open(main_set) || !unpack_set()) return false;
    const std::string added_name = text_of(reader_.set().name);
    if (added_name.empty()) return true;
    const std::string added_set = reader_.LocateAddedSet(added_name);
    if (!open(added_set)) return false;
    script_.Load(InstallScript::kAdded, FolderOf(added_set));
    return unpack_set();
}

bool Unpacking::open(const std::string& path) {
    return (!path.empty() && reader_.OpenSet(path, script_.added_version)) || fail(kNoData);
}

bool Unpacking::unpack_set() {
    const uint32_t first = reader_.set().kind == kAddedSet ? kFirstAddedIndex : 0;
    for (uint32_t done = 0; done < reader_.set().file_count; ++done) {
        if (!unpack_file(first + done, CopyPosition(reader_.set(), done + 1))) return false;
    }
    return true;
}

// Whether the old file stays. A file that this installation has unpacked before counts as old, too.
bool Unpacking::keeps_old(const FileRecord& record, const std::string& target) const {
    const auto earlier = std::ranges::find(files_, target, &NewFile::target);
    struct stat old;
    if (earlier != files_.end()) {
        old.st_size = earlier->size;
    } else if (!FindFile(target) || stat(NativePath(target).c_str(), &old) != 0) {
        return false;
    }
    return record.overwrite == kKeepExisting ||
           (record.overwrite == kKeepSameSize && old.st_size == record.file_size);
}

bool Unpacking::unpack_file(uint32_t index, int position) {
    FileRecord record;
    if (!reader_.ReadRecord(record) || record.index != index) return fail(kNoData);
    const std::string target = folders_.ExpandPlaceholders(text_of(record.target));
    if (!progress_(position, "Installing " + target)) return false;
    list_.AddFile(target);
    if (keeps_old(record, target)) return reader_.CopyPacked(record, "") || fail(kNoData);

    const std::string unpacked = work_folder_ + '/' + std::to_string(index);
    const std::string cabinet = unpacked + ".cab";
    const bool done = reader_.CopyPacked(record, cabinet) &&
                      (record.file_size ? UnpackCabinet(cabinet, unpacked, record.file_size)
                                        : make_empty(unpacked));
    unlink(cabinet.c_str());
    if (!done) return fail("The data of " + target + " is damaged, or the drive is full.");
    files_.push_back({unpacked, target, record.file_size});
    return true;
}

}  // namespace zn
