// The installer without windows. Used with "/s", and when no desktop can be reached.
#pragma once

#include "install/setup/face.h"
#include "install/setup/start_up.h"

namespace zn {

class Terminal : public InstallFace {
 public:
    explicit Terminal(StartUp& start) : start_(start) {}
    // Asks what the wizard's pages ask, and installs. Returns whether that has succeeded.
    bool Run();

    void ShowProgress(int position, const std::string& status) override;
    std::string AskForFile(const std::string& name, const std::string& path) override;

 private:
    bool ask_licence() const;
    bool ask_folder() const;
    void tell_how_to_begin() const;
    void print(const std::string& text) const;

    StartUp& start_;
};

}  // namespace zn
