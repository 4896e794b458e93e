// Starts other programs of the PC. To wait for a program, use ChildProgram (child.h).
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The program runs on by itself, also after this one has ended; its working folder is the program
// folder. Only the file itself is started: nothing of the path or the arguments is read as a
// command. False when there is no such program or it can't be run.
bool start_program(std::u16string_view path, const std::vector<std::u16string>& arguments = {});

// The path of a program of the system, such as "xdg-open", by the setting PATH. "" when it is not
// installed.
std::u16string system_program(std::string_view name);

}  // namespace platform
