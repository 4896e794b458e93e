// What a new process needs to become another program, made ready before the fork: after that, when
// other threads' locks may stay held for ever, only system calls are safe.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

class Command {
 public:
    Command(std::u16string_view path, const std::vector<std::u16string>& arguments);

    bool exists() const { return !texts_[0].empty(); }
    // To be called in the child. Returns only when the program can't be run, and then a number of
    // errno.
    int execute() const;

 private:
    const std::string folder_;
    std::vector<std::string> texts_, settings_;
    const std::vector<char*> argv_, envp_;
};

}  // namespace platform
