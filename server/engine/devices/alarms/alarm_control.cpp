#include "server/engine/devices/alarms/alarm_control.h"

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "config/records/devices.h"
#include "config/records/events.h"
#include "platform/board/board.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/devices/alarms/alarm_input.h"
#include "server/engine/devices/alarms/alarm_serial.h"
#include "server/engine/devices/lines/serial_line.h"
#include "server/engine/scheduling/scheduler.h"

namespace zn {

class AlarmControl::AlarmBoard {
 public:
    explicit AlarmBoard(DvrSvrCtx& context)
        : context_(context),
          device_(*context.capture().board()),
          inputs_(std::min(context.GetAlarmInCount(), kAlarmContacts)) {}

    void Start() {
        thread_.Post([this] {
            constexpr int kLookEvery = 500;  // ms, so that alarms end when their time is over
            while (!thread_.stopping()) {
                const uint16_t closed = device_.GetAlarmIn();
                Check(closed);
                device_.WaitAlarmIn(closed, kLookEvery);
                // During the wait, the time of an alarm may have run out. Checking the old state
                // again ends that alarm. Otherwise a signal that has just come would count as part
                // of it.
                Check(closed);
            }
        });
    }
    void Stop() { thread_.Stop(); }
    bool SendAlarmOut(int output, bool on) { return device_.SetAlarmOut(output, on) == 0; }

    void UpdateAlarmInSetup() {
        const auto contacts = context_.settings().Get<cfgSET_ARMIN>();
        const auto events = context_.settings().Get<cfgSET_EVT_ARMIN>();
        std::lock_guard guard(lock_);
        for (int i = 0; i < std::ssize(inputs_); i++) {
            const cfgSET_ARMIN_ITEM& contact = contacts->items.get(i);
            inputs_[i].action = {.normally_closed = contact.btSignalType == kNormallyClosed,
                                 .discard_time = contact.uDiscardTime,
                                 .post_time = events->items.get(i).uPostRecTime * kSecond};
        }
    }

 private:
    void Check(uint16_t closed) {
        const int64_t now = hqtime_now_ms();
        std::lock_guard guard(lock_);
        for (int i = 0; i < std::ssize(inputs_); i++) {
            using enum AlarmInput::Signal;
            const bool was_shown = inputs_[i].is_shown();
            const auto signal = inputs_[i].Check(has_bit(closed, i), now);
            if (signal == kNewAlarm) context_.scheduler()->SetAlarmInStatus(i);
            if (signal == kSameAlarm) context_.scheduler()->UpdateAlarmInEvent(i);
            const bool shown = inputs_[i].is_shown();
            if (shown != was_shown || (shown && signal != kNone))
                context_.states().SetArmInSts(i, shown);
        }
    }

    DvrSvrCtx& context_;
    platform::CaptureDevice& device_;
    std::mutex lock_;  // guards the inputs; taken before the scheduler's locks
    std::vector<AlarmInput> inputs_;
    Worker thread_{1};
};

AlarmControl::AlarmControl(DvrSvrCtx& context) : context_(context) {}

AlarmControl::~AlarmControl() = default;

void AlarmControl::Init(ALARM_IN_OP_TYPE kind) {
    static constexpr int kBoxPort = 5;
    if (kind == kAlarmBox) {
        box_ = std::make_unique<AlarmSerial>(AlarmSerial::Listener{
            .input =
                [this](int input, bool on) {
                    if (on) context_.scheduler()->SetAlarmInStatus(input);
                    context_.states().SetArmInSts(input, on);
                },
            .output_confirmed =
                [this](int output) { context_.scheduler()->SetAlarmOutSuccess(output, 1); },
            .lost =
                [this] {
                    context_.log().WriteLog(kLogCritical, kLogSystem,
                                            u"the alarm box's port COM%d is gone.", kBoxPort);
                }});
        if (!box_->OpenPort(kBoxPort)) {
            context_.log().WriteLog(kLogCritical, kLogSystem,
                                    u"the alarm box's port COM%d cannot be opened: %s.", kBoxPort,
                                    why_closed(kBoxPort));
        }
    } else if (context_.capture().board()) {
        board_ = std::make_unique<AlarmBoard>(context_);
    }
}

void AlarmControl::SetAlarmCheckStart() {
    if (started_.exchange(true)) return;
    if (board_) board_->Start();
    if (box_) box_->Start();
}

void AlarmControl::Stop() {
    if (board_) board_->Stop();
    if (box_) box_->Stop();
}

int AlarmControl::output_count() const {
    return box_ ? kAlarmContacts : std::min(context_.GetAlarmOutCount(), kAlarmContacts);
}

bool AlarmControl::SendAlarm(int output, bool on) {
    if (output < 0 || output >= kAlarmContacts) return false;
    return box_ ? box_->SendAlarmOut(output, on) : board_ && board_->SendAlarmOut(output, on);
}

void AlarmControl::UpdateAlarmInSetup() {
    if (board_) board_->UpdateAlarmInSetup();
}

}  // namespace zn
