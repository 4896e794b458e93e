// Takes the commands out of what a till sends to its receipt printer or display. Each has a length
// of its own, and its numbers, bar codes and pictures may hold any byte, also those that end a
// line.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

class PrinterCommands {
 public:
    // A cable that is pulled out or a printer that is switched off ends a command anywhere. After
    // this silence (ms) what comes is text again.
    static constexpr int64_t kLongestPause = 5000;

    // What the till's text gets for a byte: itself, a line's end or a tab where a command moves the
    // paper or the print head, or 0 for nothing.
    char Take(char byte, int64_t now);

    // Printers share most commands. What differs goes by the last one that tells them apart.
    enum class Language : uint8_t { kAny, kStandard, kPage, kLine };

 private:
    std::string command_;  // as far as it has come; empty within text
    size_t length_ = 0;    // that it has at least
    Language language_ = Language::kStandard;
    int64_t heard_at_ = 0;
};

}  // namespace zn
