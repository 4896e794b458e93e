// The recorder's alarm inputs and outputs: those of the board, or those of a box on a serial port.
// Alarms go to the scheduler and to the consoles; the scheduler switches the outputs.
#pragma once

#include <atomic>
#include <memory>

namespace zn {

class AlarmSerial;
class DvrSvrCtx;

class AlarmControl {
 public:
    enum ALARM_IN_OP_TYPE { kAlarmBox = 0, kAlarmBoard = 1 };

    explicit AlarmControl(DvrSvrCtx& context);
    ~AlarmControl();

    // Chooses the device, once, when the context has its board. When the box's port cannot be
    // opened that is logged, and the board's contacts serve.
    void Init(ALARM_IN_OP_TYPE kind);
    // Inputs are watched from the first of these to the second; the context has a scheduler then.
    void SetAlarmCheckStart();
    void Stop();

    int output_count() const;
    bool SendAlarm(int output, bool on);  // never waits; false when the device did not take it
    void UpdateAlarmInSetup();

 private:
    class AlarmBoard;

    DvrSvrCtx& context_;
    std::atomic<bool> started_ = false;
    std::unique_ptr<AlarmBoard> board_;
    std::unique_ptr<AlarmSerial> box_;
};

}  // namespace zn
