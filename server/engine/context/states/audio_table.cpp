#include "server/engine/context/states/audio_table.h"

#include <bit>

#include "config/records/devices.h"
#include "server/engine/context/context.h"

namespace zn {

std::optional<AudioLink> AudioTable::GetAudioInfoByCamId(int camera) const {
    if (camera < 0 || camera >= kMostCameras) return std::nullopt;
    CsGuard guard(lock_);
    for (int i = 0; i < kAudioInputs; i++) {
        const Input& input = inputs_[i];
        if (input.cameras >> camera & 1) {
            return AudioLink{i, camera, input.enabled, input.live, input.record};
        }
    }
    return std::nullopt;
}

std::optional<AudioLink> AudioTable::GetAudioInfoByAudioId(int i) const {
    if (i < 0 || i >= kAudioInputs) return std::nullopt;
    CsGuard guard(lock_);
    const Input& input = inputs_[i];
    const int camera = std::countr_zero(input.cameras);
    if (camera >= kMostCameras) return std::nullopt;
    return AudioLink{i, camera, input.enabled, input.live, input.record};
}

bool AudioTable::IsRecorded(int camera) const {
    if (camera < 0 || camera >= kMostCameras) return false;
    CsGuard guard(lock_);
    return std::ranges::any_of(inputs_, [&](const Input& input) {
        return input.cameras >> camera & 1 && input.enabled && input.record;
    });
}

void AudioTable::Set(const cfgSET_MIC& microphones) {
    CsGuard guard(lock_);
    for (int i = 0; i < kAudioInputs; i++) {
        const cfgSET_MIC_INFO& item = microphones.items.get(i);
        inputs_[i] = {item.cbLinkCam, item.bEnable != 0, item.bLive != 0, item.bRec != 0};
    }
}

}  // namespace zn
