// Holds the plug-in that decodes a stream's sound.
#pragma once

#include <memory>
#include <span>

#include "common/ids/guid.h"

namespace zn {

class Decoder;

class AudDecoder {
 public:
    AudDecoder();
    ~AudDecoder();

    int Load(const ZNGUID& codec);  // 1 if it is loaded now or was already
    bool HasDecoder() const { return decoder_ != nullptr; }
    // The samples, good until the next call; none on failure.
    std::span<const uint8_t> Decode(std::span<const uint8_t> block);

 private:
    std::unique_ptr<Decoder> decoder_;
};

}  // namespace zn
