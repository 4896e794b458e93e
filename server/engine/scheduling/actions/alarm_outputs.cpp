#include "server/engine/scheduling/actions/alarm_outputs.h"

namespace zn {

namespace {

bool exists(int output) { return output >= 0 && output < kAlarmContacts; }

}  // namespace

AlarmOutputs::Result AlarmOutputs::SwitchOn(uint32_t cause, int output, int64_t ms, int retries,
                                            int64_t now) {
    if (!exists(output)) return Result::kRefused;
    if (retries == 0) ms = 0;
    CsGuard guard(lock_);
    if (cause == kEventStorage) storage_output_ = output;
    Output& own = outputs_[output];
    if (!own.on) {
        own = {.on = true, .cause = cause, .since = now, .duration = ms, .retries_left = retries};
        own.success = switch_(output, true);
        return Result::kSwitchedOn;
    }
    if (now + ms <= own.since + own.duration) return Result::kRefused;
    own.cause = cause;
    own.since = now;
    own.duration = ms;
    return Result::kProlonged;
}

void AlarmOutputs::SwitchOff(uint32_t cause, int output) {
    CsGuard guard(lock_);
    if (is_on(output) && outputs_[output].cause == cause) End(output);
}

void AlarmOutputs::SwitchAllOff() {
    CsGuard guard(lock_);
    for (int output = 0; output < kAlarmContacts; output++) {
        if (outputs_[output].on) End(output);
    }
}

void AlarmOutputs::Pass(int64_t now) {
    CsGuard guard(lock_);
    for (int output = 0; output < kAlarmContacts; output++) {
        Output& own = outputs_[output];
        if (!own.on || now - own.since < own.duration) continue;
        if (own.success || own.retries_left == 0) {
            End(output);
        } else {
            own.retries_left--;
            own.since = now;
            own.success = switch_(output, true);
        }
    }
}

void AlarmOutputs::End(int output) {
    if (output == storage_output_) storage_beep_ = false;
    outputs_[output] = {};
    switch_(output, false);
}

void AlarmOutputs::SetSuccess(int output, bool success) {
    CsGuard guard(lock_);
    if (is_on(output)) outputs_[output].success = success;
}

bool AlarmOutputs::is_on(int output) const {
    CsGuard guard(lock_);
    return exists(output) && outputs_[output].on;
}

int AlarmOutputs::held_by(uint32_t cause) const {
    CsGuard guard(lock_);
    for (int output = 0; output < kAlarmContacts; output++) {
        if (outputs_[output].on && outputs_[output].cause == cause) return output;
    }
    return -1;
}

void AlarmOutputs::set_storage_beep(bool on) {
    CsGuard guard(lock_);
    storage_beep_ = on && storage_output_ >= 0;
}

bool AlarmOutputs::storage_beep() const {
    CsGuard guard(lock_);
    return storage_beep_;
}

}  // namespace zn
