// Pictures that can be told apart: the colour says which camera took them, and the brightness of
// the upper left corner gives their number modulo 20.
#pragma once

#include <functional>
#include <span>

#include "common/time/utime.h"
#include "media/records/formats.h"
#include "store/recdb/frame.h"
#include "tests/recorder/earlier_days.h"
#include "tests/recorder/real_recorder.h"

namespace zntest {

using namespace zn;

// The camera whose colour this is on the screen, or -1.
int camera_of(COLORREF colour);
std::vector<uint8_t> numbered(SIZE size, int camera, int number);
// Whether a decoded picture is the one of that number.
bool is_picture(const uint8_t* picture, int number);

// Makes the recorder's sixteen inputs show their colours.
void film_colours(const RealRecorder& recorder);
// Makes the recorder's first input a camera whose microphone hears one endless tone.
void film_a_tone(const RealRecorder& recorder);
// The samples at which a tone begins after a pause of more than `pause_ms`, in a file that the
// sound output has written.
std::vector<int64_t> onsets(const std::string& path, int pause_ms);

// Recordings from `start` on, written to drive D: of this PC before the recorder starts. Every
// second begins with a key frame. Camera 0 has sound: a tone in every third second.
struct Recordings {
    int cameras = 2, seconds = 3;
    utime tick = 100;
    VIDDATFMT format{0x1112, kCapturedYvu};
    // Makes the picture of each number, in place of the plain one.
    std::function<std::vector<uint8_t>(int number)> film{};
    // May change the time, kind of recording and size of a picture. False leaves it out.
    std::function<bool(int camera, int number, tagZNBFRAME& frame)> vary{};
    std::function<void(int number, std::span<uint8_t> coded)> damage{};
    utime start = noon();

    void write() const;
};
constexpr int kSampleRate = 16'000;

}  // namespace zntest
