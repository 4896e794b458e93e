// The encoders of all cameras and sound inputs, loaded from the folder "codec" at the start.
//
// An encoder keeps state from picture to picture and has no lock: one thread at a time uses it.
#pragma once

#include <memory>
#include <vector>

#include "media/base/codec.h"

namespace zn {

class ServerLog;

class Encoders {
 public:
    // Each returns 0 when the folder has no plug-in of its kind. What is missing is logged.
    int LoadRecordCodec(int cameras, ServerLog& log);
    int LoadRemoteCodec(int cameras, ServerLog& log);
    int LoadAudioCodec(int inputs, ServerLog& log);

    // Null when the encoder could not be loaded.
    Encoder* record(int camera) const { return At(record_, camera); }
    Encoder* prealarm(int camera) const { return At(prealarm_, camera); }
    Encoder* remote(int camera) const { return At(remote_, camera); }
    Encoder* audio(int input) const { return At(audio_, input); }

    using List = std::vector<std::unique_ptr<Encoder>>;

 private:
    static Encoder* At(const List& list, int i) {
        return i >= 0 && i < std::ssize(list) ? list[i].get() : nullptr;
    }

    List record_, prealarm_, remote_, audio_;
};

}  // namespace zn
