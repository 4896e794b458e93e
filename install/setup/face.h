// The installer has two faces: a wizard, and the terminal. They are told what the thread that
// copies does, on that thread.
#pragma once

#include <string>

namespace zn {

class InstallFace {
 public:
    virtual ~InstallFace() = default;
    // The position goes from 0 to 1000.
    virtual void ShowProgress(int position, const std::string& status) = 0;
    // A file of the set is not where it was looked for. Another path, or "" to give up.
    virtual std::string AskForFile(const std::string& name, const std::string& path) = 0;
    // The thread is about to end.
    virtual void OnFinished() {}
};

}  // namespace zn
