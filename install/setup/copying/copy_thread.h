// The thread that installs: it unpacks the set, puts the files into their places, and has the
// script's actions done.
#pragma once

#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

#include "install/setup/copying/unpacking.h"
#include "install/setup/face.h"
#include "install/setup/start_up.h"

namespace zn {

class CopyThread {
 public:
    enum class Result { kDone, kFailed, kActionFailed, kStopped };

    CopyThread(StartUp& start, InstallFace& face)
        : start_(start), folders_(start.folders), face_(face) {}
    // Stops the thread, and waits for its end.
    ~CopyThread();

    void StartCopy();
    // The thread stops after the file that it is unpacking. When it has already begun to put the
    // files into their places, it goes on to the end.
    void RequestStop();
    void Suspend();
    void Resume();
    Result Wait();
    // Why the installation failed, as the user reads it; "" when it did not fail.
    const std::string& error() const { return error_; }

 private:
    Result install();
    bool put_in_place(const std::vector<NewFile>& files, const std::string& work_folder,
                      InstallList& list);
    Result fail(Result result, const std::string& reason);
    bool may_go_on();

    StartUp& start_;
    const FolderTable& folders_;
    InstallFace& face_;

    std::thread thread_;
    std::mutex mutex_;  // guards the two flags
    std::condition_variable changed_;
    bool stopped_ = false, suspended_ = false;

    Result result_ = Result::kStopped;
    std::string error_;
};

}  // namespace zn
