#include "server/engine/recording/writing/sound_recorder.h"

#include "common/time/utime.h"
#include "platform/board/board.h"
#include "server/engine/context/capture/encoders.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/recording/writing/recordings.h"
#include "store/recdb/frame.h"

namespace zn {

bool SoundRecorder::is_wanted(const AudioLink& link) const {
    if (link.camera >= Recordings::kCameras) return false;
    if (context_.states().GetCamState(link.camera) & kCameraVideoLoss) return false;
    return (link.is_recorded() && recordings_.is_recording(link.camera)) ||
           (link.is_heard() && context_.clients().IsHeard(link.camera));
}

void SoundRecorder::RecordAudio(const uint8_t* block, utime time, int clock_changes) {
    for (int input = 0; input < kAudioInputs; input++) {
        const auto link = context_.audio().GetAudioInfoByAudioId(input);
        const bool wanted = link && is_wanted(*link);
        if (!wanted) {
            inputs_[input].Clear();
        } else if (auto second = inputs_[input].Add(block, input, time)) {
            thread_.Post(
                [=, this, second = std::move(*second)] { Encode(*link, second, clock_changes); });
        }
    }
}

void SoundRecorder::Encode(const AudioLink& link, const SoundSecond& second, int clock_changes) {
    Encoder* const encoder = context_.encoders().audio(link.input);
    if (!encoder) return;
    std::vector<uint8_t> code(second.samples.size());
    const int bits = encoder->Encode(second.samples.data(), code.data(), second.samples.size());
    if (bits <= 0) return;

    const tagZNBFRAME sound{.time = second.start,
                            .duration = kSecond,
                            .audio = {platform::kBoardSoundRate, 1, 8},
                            .audio_codec = encoder->GetTypeId(),
                            .audio_data = code.data(),
                            .audio_length = static_cast<uint32_t>(bits / 8 + 1),
                            .type = kRecAudio};
    if (link.is_heard()) {
        context_.clients().SendLiveAudioStream(link.camera, sound.time, sound.audio_codec,
                                               sound.audio_length, sound.audio_data);
    }
    if (link.is_recorded()) recordings_.RecordSound(link.camera, sound, clock_changes);
}

}  // namespace zn
