#include "server/engine/devices/alarms/alarm_serial.h"

#include <algorithm>
#include <numeric>

#include "common/time/clocks.h"

namespace zn {

namespace {

constexpr uint8_t kFrameStart = 0xF5;
enum FrameCode : uint8_t { kInputs = 2, kSetOutputs = 7, kOutputs = 8 };
constexpr size_t kHeadAndSet = 7;

constexpr int kLookEvery = 250, kTryEvery = 1000;
constexpr int64_t kAlarmLasts = 3000;

}  // namespace

bool AlarmSerial::OpenPort(int port) {
    return port_.configure({}) && port_.open(port) == platform::SerialPort::kOpen;
}

void AlarmSerial::Start() {
    thread_.Post([this] { Run(); });
}

void AlarmSerial::Stop() {
    port_.interrupt();
    thread_.Stop();
}

bool AlarmSerial::SendAlarmOut(int output, bool on) {
    std::lock_guard guard(lock_);
    outputs_ = (outputs_ & ~(1 << output)) | on << output;
    return SendOutputs();
}

// Under the lock.
bool AlarmSerial::SendOutputs() {
    uint8_t frame[kHeadAndSet + 2] = {kFrameStart, kSetOutputs};
    frame[5] = outputs_ >> 8;
    frame[6] = outputs_;
    const int sum = std::accumulate(frame, frame + kHeadAndSet, 0);
    frame[7] = sum >> 8;
    frame[8] = sum;
    is_behind_ = port_.write(frame, 0) != sizeof frame;
    return !is_behind_;
}

void AlarmSerial::Run() {
    using platform::SerialPort;
    uint8_t bytes[100];
    const auto patience = [this] {
        const bool all_off = std::ranges::count(on_since_, 0) == kAlarmContacts;
        std::lock_guard guard(lock_);
        const bool is_behind = is_behind_ && !SendOutputs();
        return !all_off ? kLookEvery : is_behind ? kTryEvery : SerialPort::kNoLimit;
    };
    for (int count; (count = port_.read(bytes, patience())) != SerialPort::kInterrupted;) {
        const int64_t now = hqtime_now_ms();
        if (count == SerialPort::kLost) {
            listener_.lost();
            std::lock_guard guard(lock_);
            is_behind_ = true;
        }
        for (int input = 0; input < kAlarmContacts; input++) {
            if (on_since_[input] == 0 || now - on_since_[input] <= kAlarmLasts) continue;
            on_since_[input] = 0;
            listener_.input(input, false);
        }
        if (count > 0) received_.insert(received_.end(), bytes, bytes + count);
        TakeFrames(now);
    }
}

// A line gives its bytes in any pieces, with noise between the frames.
void AlarmSerial::TakeFrames(int64_t now) {
    size_t at = 0;
    while (at + kHeadAndSet <= received_.size()) {
        const uint8_t* const frame = &received_[at];
        const bool known = frame[0] == kFrameStart &&
                           (frame[1] == kInputs || frame[1] == kOutputs) && frame[2] == 0;
        at += known ? kHeadAndSet : 1;
        for (int i = 0; known && i < kAlarmContacts; i++) {
            if (!has_bit(frame[5] << 8 | frame[6], i)) continue;
            if (frame[1] == kOutputs) {
                listener_.output_confirmed(i);
            } else if (on_since_[i] == 0) {
                on_since_[i] = now;
                listener_.input(i, true);
            }
        }
    }
    received_.erase(received_.begin(), received_.begin() + at);
}

}  // namespace zn
