// Installs an accepted package while the suite makes way for it, and sees to it that a version
// which works is there afterwards: the new one or, if that does not start, the old one.
#pragma once

#include <functional>
#include <string>

#include "common/sync/worker.h"

namespace zn {

// A package that was checked, and unpacked into a folder.
struct AcceptedPackage {
    std::u16string folder, oem, version, content;
};

class Installation {
 public:
    // Call Run() in a task of `worker`. It puts the old version back when the worker is to stop.
    Installation(const AcceptedPackage& package, Worker& worker)
        : package_(package), worker_(worker) {}

    // Installs the package. Returns whether the new version is installed and, if the old version
    // was recording video, records video, too. `on_replaced` runs after the attempt to replace
    // the files.
    bool Run(const std::function<void()>& on_replaced);
    // A sentence that says why Run() has failed.
    const std::u16string& failure() const { return failure_; }

    // Puts the old version back when a kill or a power failure has interrupted an upgrade. Returns
    // a sentence about it, or "" when no upgrade was interrupted.
    static std::u16string FinishInterrupted(Worker& worker);

 private:
    bool Replace();
    bool RunInstaller();
    bool IsInstalled();
    bool Fail(const char16_t* why);

    const AcceptedPackage& package_;
    Worker& worker_;
    std::u16string failure_;
    bool has_half_version_ = false;  // the old one could not be put back
};

}  // namespace zn
