// The compressed formats by the ids that name them in files, in streams and between plug-ins.
#pragma once

#include "common/ids/guid.h"

namespace zn {

// Recordings: MPEG-4.
inline constexpr ZNGUID kRecordedFormat{
    0x16799A0D, 0x42F9, 0x4271, {0x89, 0x6C, 0x74, 0x54, 0xD2, 0xC2, 0x01, 0xB8}};
// Live pictures on their way through a network: each tells what has changed since the last key
// frame.
inline constexpr ZNGUID kLiveFormat{
    0x6F817A0B, 0x270A, 0x4D8B, {0x8E, 0xAE, 0x5D, 0x34, 0x8A, 0x6D, 0xEF, 0x40}};
// Sound: GSM 6.10.
inline constexpr ZNGUID kSoundFormat{
    0x3736277A, 0xB0A4, 0x4104, {0xB6, 0x7E, 0xDA, 0xEF, 0x9A, 0xD1, 0xAE, 0x57}};
// Video from capture boards: MPEG-4, which may hold B-pictures. Playing backwards shows only its
// key frames.
inline constexpr ZNGUID kBoardFormat{
    0xA255005A, 0xEE37, 0x4384, {0xBF, 0x7A, 0x1B, 0x57, 0x9B, 0x74, 0xD5, 0x86}};

}  // namespace zn
