// One day of recordings, a row a camera, with the cursor from which playback goes on. Its answers
// come from the control's times, not from pixels; those with a result are 0 without the control.
// In a watch console it has one row, that of the current camera.
#pragma once

#include <atomic>

#include "gui/engine/panels/panel.h"

namespace zn {

class AppCtx;
class TmlnCtrl;
struct PKB_TIMELINE_RSP;

class TmlnPanel : public Panel {
 public:
    TmlnCtrl* GetTmlnCtrl() const;

    // ---- Cameras. SetCamBtn selects all; SetCamName only takes over names and who is hidden.
    void SetCamBtn(const AppCtx* context);
    void SetCamName(const AppCtx* context);
    int GetCamCount() const;
    uint64_t GetCamSel() const;
    void SetCamSel(uint64_t cameras);
    void SelCamFromDiv(int count);

    // ---- The day. Another date keeps the cursor's time of day, and drops spans and range.
    void SetCurDate(utime time);
    utime GetCurDate() const;  // its midnight
    // With `rewind` the cursor goes to the selection's first recording, or else to that of any
    // camera. False for the late answer about another day, which changes nothing.
    bool SetTimeline(const PKB_TIMELINE_RSP& timeline, int rewind);
    void RemAllTimeline();
    void UpdateBmk();

    // ---- Times. The first two are also 0 when those cameras have nothing on this day.
    int GetFirstTime(uint64_t cameras, utime& time) const;
    int GetLastTime(uint64_t cameras, utime& time) const;
    // From where and up to where to play in that direction.
    int GetStartTime(uint64_t cameras, utime& time, int forward) const;
    int GetEndTime(uint64_t cameras, utime& time, int forward) const;
    int GetTimeRange(utime& start, utime& end) const;  // without a marked one, both the cursor
    utime GetCurTime() const;
    void SetCurTime(utime time);

    // What the user asks for by a bookmark, an event or a typed time: the cursor goes there and the
    // pictures are shown. On another day, that happens once its timeline has come.
    void Jump(utime time, bool back = false);

    // ---- The cursor follows playback. Only SetDispTime is for any thread.
    static void SetDispTime(utime time) { shown_time_ = time; }
    void StartNtfUpdate(uint32_t period_ms);
    void StopNtfUpdate();  // and takes the last time

    int OnTimer(TimerEvent* event) override;
    int OnPreTransMsg(MSG* message) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void move_cursor(utime time);
    void follow_playback();
    void show_cursor_pictures(bool back);
    void OnBarDragged(NMHDR* notice, Param*);
    void OnBarSet(NMHDR* notice, Param*);
    void OnRangeSet(NMHDR* notice, Param*);
    void OnCamToggled(NMHDR* notice, Param*);
    void OnAllToggled(NMHDR* notice, Param*);
    Param OnMsgJump(Param, Param);

    // Of the picture shown last, until it has been taken. It outlives every panel, as the threads
    // that write it may.
    static inline std::atomic<utime> shown_time_ = 0;
    bool follows_ = false;
    utime jump_ = 0;  // that waits for its day
};

TmlnPanel* GetTmlnPanel();  // null when the frame has none

}  // namespace zn
