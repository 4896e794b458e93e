// What goes over the line: encoded frames of 24 bytes, each 30 ms of speech, one after the other.
#pragma once

#include <array>

#include "audio/speech/aud_codec.h"

namespace zn {

using SpeechFrame = std::array<char, 24>;

constexpr int kSpeechCodecType = 2;
constexpr int kSpeechChannels = 1, kSpeechRate = 8000, kSpeechBits = 16;
constexpr int kSpeechBlocks = 5;        // of one frame each, in the sound card's buffers
constexpr int kMostWaitingFrames = 20;  // in each queue
constexpr int kFramesBeforePlaying = 10;

}  // namespace zn
