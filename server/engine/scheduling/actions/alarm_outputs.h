// The alarm outputs: which event holds each one on, for how long, and how often switching it on is
// tried again when the device has not taken that. Times are ms.
#pragma once

#include <array>
#include <functional>

#include "common/sync/cs.h"
#include "server/engine/scheduling/event_types.h"

namespace zn {

class AlarmOutputs {
 public:
    // Switches an output of the device, and returns whether the device has taken that. It runs
    // under this object's lock, so that the device gets "on" and "off" in their order.
    using Switch = std::function<bool(int output, bool on)>;
    explicit AlarmOutputs(Switch to_device) : switch_(std::move(to_device)) {}

    enum class Result { kRefused, kProlonged, kSwitchedOn };
    // Switches `output` on for `ms`. But with `retries` 0, `ms` doesn't count, and the next Pass()
    // switches the output off again. If the output is already on, this can prolong its time, but
    // never shorten it.
    Result SwitchOn(uint32_t cause, int output, int64_t ms, int retries, int64_t now);
    void SwitchOff(uint32_t cause, int output);  // unless another cause holds it
    void SwitchAllOff();
    // Switches off the outputs whose time is over. But if the device has not taken the "on" and
    // there are retries left, switches the output on again, and its time begins anew.
    void Pass(int64_t now);

    void SetSuccess(int output, bool success);
    bool is_on(int output) const;
    int held_by(uint32_t cause) const;  // the first such output, -1 for none

    // Whether the recorder beeps for a full store. The beeping ends with the alarm output that was
    // switched on for the full store.
    void set_storage_beep(bool on);
    bool storage_beep() const;

 private:
    struct Output {
        bool on = false, success = false;
        uint32_t cause = 0;
        int64_t since = 0, duration = 0;
        int retries_left = 0;
    };
    void End(int output);

    const Switch switch_;
    mutable Cs lock_;  // guards the rest
    std::array<Output, kAlarmContacts> outputs_;
    int storage_output_ = -1;  // the one switched on for a full store, whatever cause holds it now
    bool storage_beep_ = false;
};

}  // namespace zn
