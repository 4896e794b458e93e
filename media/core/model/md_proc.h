// A media process is an object that runs one stream of frames: its thread waits for a source's
// frames and calls onSrcChanged, in which the derived class handles them.
//
// The thread works in passes: onStart, then the frames, then onStop. A pass usually lasts from a
// Start until the process is stopped.
#pragma once

#include <atomic>

#include "common/sync/cs.h"
#include "common/types.h"
#include "media/core/model/media.h"

namespace zn {

enum MdProcType : uint32_t { kProcWatch = 1, kProcPlayback, kProcQuery, kProcBackup, kProcIpWatch };

// Bits of the state word.
enum MdProcState : uint32_t {
    kProcStopped = 0x001,
    kProcRunning = 0x002,
    kProcPlayForward = 0x010,
    kProcPlayBackward = 0x020,
    kProcStepBackward = 0x040,
    kProcStepForward = 0x080,
    kProcGoto = 0x100,
};

class MdProc;
using MdProcCallback = void (*)(MdProc* process, uint32_t id, Param a, Param b);

// The stream thread calls the virtual hooks: every class that overrides one calls Destroy() in its
// own destructor, so that the thread has ended before the class is gone.
class MdProc {
 public:
    virtual ~MdProc();
    MdProc(const MdProc&) = delete;
    MdProc& operator=(const MdProc&) = delete;

    virtual int Create();  // 1 when there is a stream thread
    virtual void Destroy();
    virtual uint32_t IsState(uint32_t mask, int exact);
    virtual uint32_t GetState() { return state_; }

    // Return 0 while the process runs. An owned source is deleted with the process, or when it is
    // replaced. Both functions wait until the stream thread has left the old one.
    virtual int SetSrc(MdSrc* source, int own);
    virtual int SetStg(MdStg* storage, int own);
    virtual MdSrc* GetSrc() { return source_; }
    virtual MdStg* GetStg() { return storage_; }

    virtual void SetPlayInfo(uint64_t cameras, int64_t from, int64_t to, int forward);
    virtual void SetStepInfo(uint64_t cameras, int64_t from, int64_t to, int forward);
    virtual void SetGotoInfo(uint64_t cameras, int64_t time, int64_t other_time);

    virtual uint64_t GetAudPlay() { return 0; }
    virtual int SetAudPlay(uint64_t) { return 0; }
    virtual int StopAudPlay(uint64_t) { return 0; }

    // Starts the thread's work, not the cameras in the source: the caller does that afterwards.
    virtual int Start(uint64_t cameras);
    virtual int Start() { return Start(~uint64_t{0}); }
    virtual void Stop(uint64_t cameras);
    virtual void Stop();
    virtual void Pause(uint64_t cameras);
    virtual int IsStart() { return IsState(kProcRunning, 0) != 0; }
    virtual int IsStep() { return IsState(kProcStepBackward | kProcStepForward, 0) != 0; }
    virtual int IsGoto() { return IsState(kProcGoto, 0) != 0; }

    // The audio player calls this when the camera's picture of that time is due, and with the time
    // 0 at the end of the stream.
    virtual void onVidSync(const UCAMID&, int64_t) {}
    virtual void DelSrc();
    virtual void DelStg();

    uint32_t GetType() const { return type_; }
    int IsType(uint32_t type) const { return type == type_; }
    uint32_t GetProcId() const { return id_; }
    int SetProcId(uint32_t id);                       // 0 while the process runs
    int IsStopped() const { return WaitStopped(0); }  // no pass of the stream thread is under way
    int WaitStopped(uint32_t most_ms) const;
    void SetCbFunc(MdProcCallback callback) { callback_ = callback; }
    int CallbackFunc(uint32_t id, Param a, Param b);
    Param GetUserData() const { return user_data_; }
    void SetUserData(Param data) { user_data_ = data; }

 protected:
    explicit MdProc(uint32_t type);

    virtual int onStart() { return 1; }  // before a pass; 0 ends the thread
    virtual int onStop();                // after it; 0 ends the thread
    // Called when frames are queued in the source. 0 ends the pass.
    virtual int onSrcChanged(int) { return 1; }
    virtual void onSrcIdle() {}  // the process runs, and a wait for frames has brought none
    virtual void onStartStream(uint64_t) {}
    virtual void onStopStream(uint64_t) {}
    virtual int GetProcType() = 0;
    virtual void ForceStop() = 0;

 private:
    class Replacement;
    void run();
    bool run_pass();
    void stream();
    void stop_when_idle();
    void set_mode(uint32_t clear, uint32_t set);

    static std::atomic<uint32_t> s_uProcIdMgr;

    uint32_t id_;
    const uint32_t type_;
    std::atomic<uint32_t> state_ = kProcStopped;
    Cs pass_lock_;  // held by the stream thread during a pass; guards what it uses:
    MdSrc* source_ = nullptr;
    MdStg* storage_ = nullptr;
    std::atomic<int> replacing_ = 0;  // above 0 while a thread replaces one of them, or waits to
    bool own_source_ = true, own_storage_ = true;
    std::atomic<bool> quit_ = false;
    Handle thread_ = 0;
    Handle run_event_ = 0, stop_event_ = 0, idle_event_ = 0;
    std::atomic<MdProcCallback> callback_ = nullptr;
    Param user_data_ = 0;
};

}  // namespace zn
