// Takes the commands out of what a till sends to its receipt printer or display. Each has a length
// of its own, and its numbers, bar codes and pictures may hold any byte, also those that end a
// line.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

class PrinterCommands {
 public:
    // What the till's text gets for a byte: itself, a line's end or a tab where a command moves the
    // paper or the print head, or 0 for nothing.
    char Take(char byte);
    // A command that has begun: what comes is text again.
    void Forget() { command_.clear(); }

    // Printers share most commands. What differs goes by the last one that tells them apart.
    enum class Language : uint8_t { kAny, kStandard, kPage, kLine };

 private:
    std::string command_;  // as far as it has come; empty within text
    size_t length_ = 0;    // that it has at least
    Language language_ = Language::kStandard;
};

}  // namespace zn
