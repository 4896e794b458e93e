// The standard output of a program that must be able to end though nobody takes what it prints: in
// a terminal that was stopped with Ctrl-S, a plain write comes back only when its owner likes.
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

    // Asks `waits` whenever the text does not go on; what is left is dropped when it says no.
    void Write(std::string_view text, const std::function<bool()>& waits) const;

 private:
    int fd_;  // our own way to a terminal or pipe: other programs' writes there go on blocking
};

}  // namespace zn
