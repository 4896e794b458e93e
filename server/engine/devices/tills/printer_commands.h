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
    // Forgets a command that has begun, so that what comes next is text.
    void Forget() { command_.clear(); }

    // Printers share most commands. Those that differ are read in the language that the printer's
    // commands up to now have shown.
    enum class Language : uint8_t { kAny, kStandard, kPage, kLine };

 private:
    std::string command_;  // as far as it has come; empty within text
    size_t length_ = 0;    // that the command has at least
    Language language_ = Language::kStandard;
};

}  // namespace zn
