#include "server/engine/recording/capture/sound_seconds.h"

#include <cstdlib>
#include <utility>

#include "common/time/utime.h"
#include "platform/board/board.h"

namespace zn {

std::optional<SoundSecond> SoundSeconds::Add(const uint8_t* block, int input, utime time) {
    using platform::kBoardSoundGroup, platform::kBoardSoundRate;
    if (std::abs(time - std::exchange(last_block_, time)) >= kSecond) Clear();

    std::optional<SoundSecond> whole;
    for (int group = 0; group < platform::kBoardSoundGroups; group++) {
        if (second_.samples.empty()) {
            second_.start = time + group * kBoardSoundGroup * kSecond / kBoardSoundRate;
            second_.samples.reserve(kBoardSoundRate);
        }
        const uint8_t* piece = block + (group * platform::kBoardCameras + input) * kBoardSoundGroup;
        second_.samples.insert(second_.samples.end(), piece, piece + kBoardSoundGroup);
        if (second_.samples.size() == kBoardSoundRate) whole = std::exchange(second_, {});
    }
    return whole;
}

}  // namespace zn
