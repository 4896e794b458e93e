// How sound lies in files and packets: GSM 6.10 in pairs of frames, 320 samples in 65 bytes, with
// 8,000 samples a second. The encoder takes, and the decoder gives, 16,000 samples a second, of 8
// bits each; 128 is silence.
#pragma once

#include <gsm.h>

#include <memory>

namespace zn::gsm610 {

constexpr int kPairSamples = 320, kPairBytes = 65;

struct Closer {
    void operator()(gsm_state* state) const { gsm_destroy(state); }
};
using State = std::unique_ptr<gsm_state, Closer>;

// Null when there is no memory.
inline State open() {
    State state(gsm_create());
    int paired = 1;
    if (state) gsm_option(state.get(), GSM_OPT_WAV49, &paired);
    return state;
}

}  // namespace zn::gsm610
