// The standard output of a program that must be able to end though nobody takes what it prints: in
// a terminal that was stopped with Ctrl-S, a plain write returns only when the user lets the output
// go on.
#pragma once

#include <functional>
#include <string_view>

namespace zn {

class PatientOutput {
 public:
    PatientOutput();
    ~PatientOutput();
    PatientOutput(const PatientOutput&) = delete;
    PatientOutput& operator=(const PatientOutput&) = delete;

    // Calls `waits` whenever the output takes nothing. If that returns false, the rest of the text
    // is dropped.
    void Write(std::string_view text, const std::function<bool()>& waits) const;

 private:
    int fd_;  // the terminal or pipe, opened anew: O_NONBLOCK then holds for this program alone
};

}  // namespace zn
