// Takes the commands out of what a till sends to its receipt printer or display. Each has a length
// of its own, and its numbers, bar codes and pictures may hold any byte, even one that would end a
// line.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

class PrinterCommands {
 public:
    // Returns the character that `byte` adds to the till's text, or 0 when it adds none. A command
    // that moves the paper or the print head adds a line's end or a tab.
    char Take(char byte);
    // Forgets a command that has begun, so that what comes next is text.
    void Forget() { command_.clear(); }

    // Printers share most commands. Commands that differ are read in the language to which the
    // till's earlier commands belong.
    enum class Language : uint8_t { kAny, kStandard, kPage, kLine };

 private:
    std::string command_;  // as far as it has come; empty within text
    // The least length of the command, judged by the bytes that have come so far.
    size_t length_ = 0;
    Language language_ = Language::kStandard;
};

}  // namespace zn
