// Opens backups like the people who get them.
#pragma once

#include <string>
#include <vector>

#include "common/types.h"
#include "media/core/model/media.h"

namespace zntest {

using namespace zn;

struct TakenBlock {
    int32_t camera;
    STREAMHDR header;
    std::string data;
};
// All that a started source gives, with the block that ends it.
std::vector<TakenBlock> take_all(MdSrc& source);

struct PlayedAvi {
    std::string compressor;
    SIZE size{};
    std::vector<int64_t> positions;   // of the pictures, in ms
    std::vector<uint8_t> brightness;  // of the middle of each
    std::string sound;
};
PlayedAvi play_avi(const std::u16string& path);

}  // namespace zntest
