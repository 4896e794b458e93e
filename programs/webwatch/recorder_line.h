// The line by which the console is told its recorder and user:
//
//     -a:"192.168.0.10" -p:"12000" -i:"admin" -w:"secret"
//
// A quote inside a value is doubled. The items come in any order, with one blank between them. With
// two blanks, the reader can miss items, because it looks for the next key only at every third
// character.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace zn {

// The name of the program, and the title of its window, by which its starter finds it.
constexpr char16_t kConsoleName[] = u"znkrostdwebwch";

struct RecorderAddress {
    std::u16string address, id, password;
    uint32_t port = 0;
};

RecorderAddress read_recorder_line(std::u16string_view line);
std::u16string write_recorder_line(const RecorderAddress& recorder);

}  // namespace zn
