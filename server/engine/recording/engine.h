// The recording engine: the threads that take pictures and sound from the board to the live streams
// and into the store, and what must be done to the store when a setting changes.
//
// Any thread may call, but Start and Stop one at a time and without the context's store lock.
#pragma once

#include <memory>

#include "common/types.h"

namespace zn {

class DvrSvrCtx;

class DvrEngine {
 public:
    explicit DvrEngine(DvrSvrCtx& context);
    virtual ~DvrEngine();

    virtual int Init() { return 1; }
    // 0 only when the board does not start; 1 also when there is no board.
    virtual int Start();
    // Stops capturing, and records the pictures that still wait for the drives.
    virtual void Stop();

    // --- Writers are given back before the store is closed, and made anew after it was opened.
    int CreateDbWriter(int cameras);
    void DestroyDbWriter();

    // --- After a setting changed, and after the store was opened anew
    void UpdateSetupRecType(int type);  // when the store is full: 0 overwrites, 1 stops
    void UpdateRecRetentionTime();  // what is too old is soon deleted, without a pause in recording
    void UpdatePreAlarmInRecTime();
    void UpdatePreMotionRecTime();
    void UpdatePreObjWchRecTime();
    void UpdateMaxPreRecTime();

    // --- Table files
    void MakeNewTables();
    // Ends the camera's recordings and closes their files. -1: those of all cameras.
    void UpdateTableFiles(int camera);
    // Makes all that was recorded up to now known to readers and timelines.
    void UpdateTableHeader();
    void UpdateAudioTableHeader(int camera);  // ends the camera's current span of sound
    // For a clock that was set back to `from`: deletes all later recordings. `to` is not used.
    void SetSysTimeRolBak(utime from, utime to);

    int64_t recorded_pictures() const;  // since the engine was made
    utime last_recorded() const;        // the newest time; 0: none. No drive is asked for it

 private:
    struct Parts;

    DvrSvrCtx& context_;
    const std::unique_ptr<Parts> parts_;
};

class ZnEngine : public DvrEngine {
 public:
    using DvrEngine::DvrEngine;
};

}  // namespace zn
