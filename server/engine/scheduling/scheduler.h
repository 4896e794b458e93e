// The recorder's one scheduler: tells for each picture how its camera is to be recorded, takes the
// events that change this, and runs what they set off (outputs, notices, mails, frame rates).
//
// Any thread may call. A thread that reports an event never waits for what follows from it. Results
// are 1 and 0.
#pragma once

#include <memory>

#include "common/types.h"
#include "server/engine/scheduling/event_types.h"

namespace zn {

class DvrSvrCtx;

class SchdStatus1 {
 public:
    // Reads the settings, and hands the alarm inputs' settings to the context's alarm device.
    explicit SchdStatus1(DvrSvrCtx& context);
    ~SchdStatus1();
    // Before Start nothing is recorded, and the schedules stand still.
    void Start();
    // Ends the scheduler's thread and switches the alarm outputs off. Call it while the rest of the
    // context still exists, because that thread uses it.
    void Stop();

    // --- How a camera records now
    // The RecordKind for a picture that was taken at `time`, or kRecNotDue. Motion detection and
    // object watch examine `picture`, unless it is null.
    uint32_t GetCurRecType(int camera, const uint8_t* picture, uint16_t resolution, utime time,
                           int& source);
    uint16_t GetResolution(int camera);
    int GetQuality(int camera);  // percent
    int GetFrameRate(int camera);
    int GetEmgcFrameRate(int camera);
    int IsEmgcRec(int camera);           // it runs at its emergency frame rate
    int GetMaxPreRecTime(int camera);    // seconds that its pre-alarm buffer must hold
    int IsEventModeRec();                // any camera records an event
    int AllowsPosRecording(int camera);  // whether its schedule allows that now
    int IsInstantRecord(int camera);
    // A recording by hand lasts until it is ended here or the camera is switched off, even after a
    // restart. Returns `on`.
    int SetInstantRecord(int camera, int on);

    // --- Events
    int SetAlarmInStatus(int input);    // a new alarm
    int UpdateAlarmInEvent(int input);  // one that goes on
    void SetVideoLoss(int camera, int lost, bool starting);
    enum PosState { kPosBegin = 1, kPosEnd = 5 };
    int SetPosStatus(int pos, int state);
    void AddMailNotify(uint32_t kind, int index);

    // --- Alarm outputs. `cause` is an EventKind. With `on` 0, an output is switched off only if
    // `cause` is the one that last switched it on or prolonged it.
    int SetAlarmOutSts(uint32_t cause, int output, int64_t ms, int retries, int on);
    void SetAlarmOutSuccess(int output, int success);
    int GetStgFullAlarmOutNum();  // the output that is on because the store is full, or -1
    void SetStgFullBeep(int on);
    int GetStgFullBeep();

    // --- Call these after their record was saved. `apply` also sets the board to changed rates
    // and resolutions.
    int UpdateHoliday();
    int UpdateCameraSchedule(int apply);
    int UpdateRecordingSchedule();
    int UpdateCameraEnable(int apply);
    int UpdateAlarmInEvtSetup();
    int UpdateAlarmInSetup();
    int UpdateMotionEvtSetup();
    int UpdateObjWchEvtSetup();
    int UpdateVideoLossSetup();
    int UpdateAlarmOutSetup();
    void UpdateEmergencySetup();
    int UpdatePosSetup();
    // After the clock was set: the schedules are read for the new time. Events and outputs go by a
    // clock that nobody sets.
    void SetTimeRollBack();

 private:
    struct State;

    void Watch(int camera, const uint8_t* picture, uint16_t resolution, int64_t now);
    void QueueEvent(EventKind kind, int source);
    void Pass();
    void FollowEmergencies();
    bool ReadProfiles();
    void PlanBoard();
    void ReadMotionZones();
    void ResumeInstantRecords();
    void NoteInstantRecords();
    void ResumeAlarms();
    void NoteAlarms();

    DvrSvrCtx& context_;
    const std::unique_ptr<State> state_;
};

}  // namespace zn
