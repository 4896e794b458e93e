#include "server/engine/scheduling/actions/beeper.h"

#include "common/sync/objects.h"
#include "platform/sound/looping_sound.h"

namespace zn {

void Beeper::Beep(Tone tone) {
    thread_.Post([tone] {
        constexpr int kRate = 16000, kHalfMs = 100, kLongestWait = 1000;
        constexpr uint8_t kLow = 96, kHigh = 160;
        std::vector<uint8_t> wave(kRate * tone.ms / 1000);
        for (size_t i = 0; i < wave.size(); i++)
            wave[i] = i * 2 * tone.hertz / kRate % 2 ? kLow : kHigh;

        const auto sound = platform::LoopingSound::create({kRate, 1, 8}, kRate * kHalfMs / 1000);
        if (!sound) return;
        sound->fill(0, wave);
        sound->play();
        evt_timewait(sound->block_played(0), kLongestWait);
    });
}

}  // namespace zn
