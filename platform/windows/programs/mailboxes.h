// The programs of one PC as they see each other: a mailbox for each, and the names of its top-level
// windows.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/windows/window.h"

namespace platform::windows {

// The upper bits of a window's number are its program's number. They are 0 if the program could not
// make itself known to the others, because its root can't be written or is on a file system without
// pipes.
constexpr int kIndexBits = 20;
constexpr uint32_t kLastProgram = 0x7FF;

inline uint32_t number_of(HWND window) {
    return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(window));
}
inline uint32_t program_of(HWND window) { return number_of(window) >> kIndexBits; }

struct Mail {
    enum Kind : uint32_t { kPost, kSend, kAnswer };

    Kind kind;
    uint32_t window;  // or HWND_BROADCAST's number
    uint32_t message;
    uint32_t wParam;
    uint32_t lParam;
    uint32_t sender;  // the program that wants the answer, or gives it
    uint32_t ticket;  // the asking program's number for its question
    int32_t answer;
};
// Programs of different builds send each other mails, so this size must stay. A page of the
// mailbox's pipe (4096 bytes) holds exactly 128 whole mails.
static_assert(sizeof(Mail) == 32,
              "programs of different builds may meet, and a page holds whole ones");

// Makes this program known to the others. Returns its number, or 0 if that fails. Mail for it goes
// to `receive`, on a thread that must not be held up.
uint32_t enter_programs(void (*receive)(const Mail&));

// Never waits for the receiver. False when the receiver is dead, or its mailbox is full.
bool send_mail(uint32_t program, const Mail& mail);

bool program_lives(uint32_t program);
std::vector<uint32_t> living_programs();

// What others may know of a top-level window without asking its program.
struct Nameplate {
    uint32_t thread;
    std::u16string class_name;
    std::u16string title;
};
void put_up(HWND window, const Nameplate& plate);
void take_down(HWND window);
std::optional<Nameplate> read_nameplate(HWND window);
// The top-level windows of all programs, in the order of their numbers. Windows of programs that
// were killed may still be among them.
std::vector<HWND> named_windows();

}  // namespace platform::windows
