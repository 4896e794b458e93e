// The sound inputs: which camera each belongs to, and whether it is heard and recorded.
#pragma once

#include <array>
#include <optional>

#include "common/sync/cs.h"

namespace zn {

struct cfgSET_MIC;

constexpr int kAudioInputs = 16;

struct AudioLink {
    int input, camera;
    bool enabled, live, record;

    bool is_heard() const { return enabled && live; }
    bool is_recorded() const { return enabled && record; }
};

class AudioTable {
 public:
    // ByCamId gives the first input that is linked to the camera, ByAudioId the input with the
    // lowest camera that it is linked to. Both give nothing when there is no link.
    std::optional<AudioLink> GetAudioInfoByCamId(int camera) const;
    std::optional<AudioLink> GetAudioInfoByAudioId(int input) const;
    bool IsRecorded(int camera) const;  // whether any of its inputs is

    // Inputs that the record lacks are off. See also DvrSvrCtx::UpdateAudioInfo.
    void Set(const cfgSET_MIC& microphones);

 private:
    struct Input {
        uint64_t cameras = 0;
        bool enabled = false, live = false, record = false;
    };

    mutable Cs lock_;
    std::array<Input, kAudioInputs> inputs_;
};

}  // namespace zn
