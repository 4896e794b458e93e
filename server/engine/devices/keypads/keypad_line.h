// What a keypad sends: a line of text for each key that is pressed.
//
//     RECORDER KEYPAD key [number...]         1 2 camera 5
//
// The first two are the recorder's id and the keypad's address in the settings, so that several of
// each can share a bus. The owner's guide lists the keys.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace zn {

struct KeypadLine {
    static constexpr uint32_t kAsksStatus = 0;

    int recorder = 0, keypad = 0;
    uint32_t command = kAsksStatus;  // KeypadCommand
    std::vector<uint8_t> data = {};
};

// None for an unknown key, and for numbers that are missing, too many or out of range.
std::optional<KeypadLine> read_keypad_line(std::string_view text);

}  // namespace zn
