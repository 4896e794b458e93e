#include "client/media/backup/backup_targets.h"

#include <sys/stat.h>

#include "client/media/backup/backup_files.h"
#include "common/files/fs.h"
#include "platform/files/names.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"
#include "services/storage/burn_handler.h"

namespace zn {
namespace {

// Failures are ignored: where a file system keeps no rights, everybody may read anyway.
void let_everybody_read(const std::string& path) {
    struct stat info;
    if (lstat(path.c_str(), &info) != 0 || S_ISLNK(info.st_mode)) return;
    chmod(path.c_str(), info.st_mode | 0044 | (info.st_mode & S_IXUSR ? 0011 : 0));
    for (const std::string& name : platform::names_in(path)) let_everybody_read(path + '/' + name);
}

}  // namespace

int MdStgUsb::InitStg(const BakupItem& job) {
    constexpr size_t kRootLength = 3;
    for (std::u16string folder = job.path.str();
         folder.size() > kRootLength && !fs_is_exist(folder.c_str());
         folder = platform::folder_above(folder)) {
        first_new_folder_ = folder;
    }
    return 1;
}

void MdStgUsb::StgClose() {
    if (!first_new_folder_.empty()) let_everybody_read(platform::find_path(first_new_folder_));
}

int MdStgCdDvd::InitStg(const BakupItem& job) {
    device_ = static_cast<int>(job.device);
    burner_.FindDevices();
    burner_.SetCurrDevice(device_);

    const std::u16string& path = job.path.str();
    const std::u16string below =
        platform::format(u"%s\\%s\\", kStagingRoot, bak_kind(job.type).folder);
    if (platform::compare_names(path.substr(0, below.size()), below) != 0) return 0;
    const std::u16string staging = platform::folder_above(below);
    burner_.SetBurningDirectory(platform::to_utf8(path).c_str());
    burner_.SetRootPath(platform::to_utf8(staging).c_str());
    // Files that an earlier job has left there would be burnt, too, and given to somebody whom they
    // do not concern.
    StarBurnHandler::RemoveDir(platform::to_utf8(staging).c_str());
    return !fs_is_exist(staging.c_str());
}

int MdStgCdDvd::GetStarburnSts() const {
    const int status = burner_.GetStarburnSts();
    return status == kBurnFailed ? kBurnFinished : status;
}

}  // namespace zn
