// The face of the installer: a wizard, or the terminal. The copy thread calls it to tell what
// happens, and to ask.
#pragma once

#include <string>

namespace zn {

class InstallFace {
 public:
    virtual ~InstallFace() = default;
    // The position goes from 0 to 1000.
    virtual void ShowProgress(int position, const std::string& status) = 0;
    // Asks for a file of the set that was not found at `path`. Returns another path, or "" to give
    // up.
    virtual std::string AskForFile(const std::string& name, const std::string& path) = 0;
    // Called when the thread is about to end.
    virtual void OnFinished() {}
};

}  // namespace zn
