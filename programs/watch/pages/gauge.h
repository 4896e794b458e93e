// How full a recorder's store is shown to be, and when that is worth a warning.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace zn {

std::u16string size_text(int64_t bytes);  // "1.5 KB"

class StorageGauge {
 public:
    struct Share {
        int64_t bytes;
        int percent;
    };
    struct Reading {
        Share normal;
        std::optional<Share> events;  // while they are protected
        bool alarming;                // recording will stop soon, or has stopped
        const char16_t* warning;      // the id of a text, once for each level; otherwise null
    };

    void set_stops_when_full(bool stops);
    void set_protects_events(bool protects);
    void set_overwriting(bool overwriting) { overwriting_ = overwriting; }

    // `total` is `used` and the room that is left. When it is 0, there is no room even for a first
    // recording, and the store counts as full.
    Reading read(int64_t total, int64_t used, int64_t by_events);

 private:
    enum Level { kRoomy, kAlmostFull, kFull };

    static const char16_t* raise(Level& told, double percent);

    bool stops_ = false, protects_ = false, overwriting_ = false;
    int64_t total_ = 0;
    Level told_normal_ = kRoomy, told_events_ = kRoomy;
};

}  // namespace zn
