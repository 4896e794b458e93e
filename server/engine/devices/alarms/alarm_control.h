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

    // Chooses the device. Call it once, when the board is open. When the box's port cannot be
    // opened, this is logged, and the box is used as soon as the port can be.
    void Init(ALARM_IN_OP_TYPE kind);
    // Inputs are watched between these two calls. The context must have its scheduler by then.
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
