// Catches the signals of a crash, and writes "errorlog-MM-DD-YYYY(hh.mm.ss).log":
//
//     Program: zncswch
//     Version: ...
//     Signal, address and thread; the stack; /proc/self/maps
//
// Never memory, environment or command line, which hold passwords.
#pragma once

#include <string>

namespace zn::crash {

constexpr char kNameStart[] = "errorlog-", kNameEnd[] = ".log";

// The first line of this program's reports, without the line break.
std::string program_line();

void install_handler(const std::string& native_folder);
void remove_handler();

}  // namespace zn::crash
