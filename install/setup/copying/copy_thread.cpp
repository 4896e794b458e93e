#include "install/setup/copying/copy_thread.h"

#include <unistd.h>

#include "install/common/paths.h"
#include "install/common/stopped_programs.h"
#include "install/setup/copying/actions.h"
#include "install/setup/copying/next_folder.h"
#include "install/setup/copying/placement.h"
#include "install/setup/copying/unpacking.h"
#include "install/setup/copying/work_folder.h"
#include "platform/files/replace.h"
#include "platform/kernel/make_thread.h"
#include "platform/programs/stop_signals.h"
#include "platform/programs/versions/kept_version.h"

namespace zn {
namespace {

constexpr char kInUse[] = " cannot be written.\nClose the program that uses it, and install again.";

// The folder in which the work folder is made. It is on the target's drive if possible, so that the
// files need only be renamed. The top folder of a drive may belong to the system, as on Z:, and is
// then left alone.
std::string work_base(const FolderTable& folders) {
    const std::string drive = DriveOf(folders.target);
    if (drive == DriveOf(folders.temp)) return folders.temp;
    for (const std::string& base : {drive, FolderOf(folders.target)}) {
        if (access(NativePath(base).c_str(), W_OK) == 0) return base;
    }
    return folders.temp;
}

}  // namespace

CopyThread::~CopyThread() {
    RequestStop();
    Wait();
}

void CopyThread::StartCopy() {
    thread_ = platform::wait_for_thread([this] {
        result_ = install();
        face_.OnFinished();
    });
}

CopyThread::Result CopyThread::Wait() {
    if (thread_.joinable()) thread_.join();
    return result_;
}

void CopyThread::RequestStop() {
    std::lock_guard lock(mutex_);
    stopped_ = true;
    changed_.notify_all();
}

void CopyThread::Suspend() {
    std::lock_guard lock(mutex_);
    suspended_ = true;
}

void CopyThread::Resume() {
    std::lock_guard lock(mutex_);
    suspended_ = false;
    changed_.notify_all();
}

bool CopyThread::may_go_on() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return stopped_ || !suspended_; });
    return !stopped_ && !platform::StopSignals::was_caught();
}

CopyThread::Result CopyThread::fail(Result result, const std::string& reason) {
    error_ = reason;
    return result;
}

CopyThread::Result CopyThread::install() {
    const WorkFolder work(work_base(folders_));
    if (work.path().empty()) {
        return fail(Result::kFailed, "No folder can be made in " + work_base(folders_) + ".");
    }
    InstallList list;
    list.SetFolder(folders_.target);
    list.AddFile(folders_.target + '\\');
    InstallActions actions(start_.script, folders_, list);
    if (!actions.RunPreCopyPrograms()) return fail(Result::kActionFailed, actions.error());

    DataReader::Prompt prompt;
    if (!(start_.flags & kSilent)) {
        prompt = [&](const auto& name, const auto& path) { return face_.AskForFile(name, path); };
    }
    DataReader reader(start_.set_folder, prompt);
    const auto tell = [&](int position, const std::string& status) {
        face_.ShowProgress(position, status);
        return may_go_on();
    };
    Unpacking unpacking(reader, start_.script, folders_, work.path(), list, tell);
    if (!unpacking.Run() || !tell(900, "Installation is about to complete.")) {
        if (unpacking.error().empty()) return Result::kStopped;
        return fail(Result::kFailed, unpacking.error());
    }
    if (start_.flags & kProbe) return Result::kDone;

    const StoppedPrograms stopped;  // they stay stopped until all is done
    if (!put_in_place(unpacking.files(), work.path(), list)) return Result::kFailed;
    // Forgets the version that an interrupted upgrade has kept. Otherwise the upgrade agent would
    // put it back over this one.
    if (stopped.are_mine()) platform::forget_kept_version();
    const bool done = actions.RunPostCopy();
    const bool listed = start_.script.header().install_kind != kFullInstallation || list.Save();
    if (!done) return fail(Result::kActionFailed, actions.error());
    if (!listed) return fail(Result::kActionFailed, "The list of files cannot be written.");
    face_.ShowProgress(1000, "Installation completed");
    return Result::kDone;
}

// Puts all files into their places, or none.
bool CopyThread::put_in_place(const std::vector<NewFile>& files, const std::string& work_folder,
                              InstallList& list) {
    if (!platform::flush_disk_of(work_folder)) {
        error_ = "The drive is full.";
        return false;
    }
    NextFolder next(folders_.target, work_folder);
    Placement placement(work_folder);
    if (!placement.MakeFolders(FolderOf(folders_.target), folders_.target)) {
        error_ = folders_.target + kInUse;
        return false;
    }
    for (const NewFile& file : files) {
        const std::string place = next.PlaceOf(file.target);
        if (!placement.MakeFolders(FolderOf(place), next.root()) ||
            !placement.Put(file.unpacked, place)) {
            error_ = file.target + kInUse;
            return false;
        }
    }
    if (!next.TakePlace()) {
        error_ = folders_.target + kInUse;
        return false;
    }
    placement.Keep();
    for (const std::string& folder : placement.made_folders())
        list.AddFolder(next.TargetOf(folder));
    platform::flush_disk_of(NativePath(folders_.target));
    return true;
}

}  // namespace zn
