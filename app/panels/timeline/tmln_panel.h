// One day of recordings, one row for each camera, with the cursor from which playback goes on. The
// cursor keeps the exact time that it was given, not that of its pixel. When the skin lacks the
// timeline control, nothing is done, and times are 0. Only the playback console has this panel.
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

    // ---- Cameras. SetCamBtn makes their rows and selects all. SetCamName only updates the names
    // and which rows are disabled: those of cameras that the user may not see.
    void SetCamBtn(const AppCtx* context);
    void SetCamName(const AppCtx* context);
    int GetCamCount() const;
    uint64_t GetCamSel() const;
    void SetCamSel(uint64_t cameras);
    void SelCamFromDiv(int count);

    // ---- The day. Another date keeps the cursor's time of day, and drops spans and range.
    void SetCurDate(utime time);
    utime GetCurDate() const;  // its midnight
    // With `rewind` the cursor goes to the first recording of the selected cameras, or of any
    // camera when they have none. False for a late answer about another day, which changes nothing.
    bool SetTimeline(const PKB_TIMELINE_RSP& timeline, int rewind);
    void RemAllTimeline();
    void UpdateBmk();

    // ---- Times. GetFirstTime and GetLastTime return 0 when the cameras have no recordings on this
    // day.
    int GetFirstTime(uint64_t cameras, utime& time) const;
    int GetLastTime(uint64_t cameras, utime& time) const;
    // From where and up to where to play in that direction.
    int GetStartTime(uint64_t cameras, utime& time, int forward) const;
    int GetEndTime(uint64_t cameras, utime& time, int forward) const;
    int GetTimeRange(utime& start, utime& end) const;  // without a range, both the cursor's time
    utime GetCurTime() const;
    void SetCurTime(utime time);

    // Goes to a time that the user has chosen: moves the cursor there and has the pictures shown.
    // On another day, that happens once its timeline has come.
    void Jump(utime time, bool back = false);

    // ---- The cursor follows playback. Only SetDispTime is for any thread.
    static void SetDispTime(utime time) { shown_time_ = time; }
    void StartNtfUpdate(uint32_t period_ms);
    void StopNtfUpdate();  // moves the cursor to the last shown time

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

    // The time of the picture that was shown last, until follow_playback() takes it. Static,
    // because the threads that write it may outlive the panel.
    static inline std::atomic<utime> shown_time_ = 0;
    bool follows_ = false;
    // The time to go to once its day's timeline has come; 0 for none.
    struct {
        utime time = 0;
        bool back = false;
    } jump_;
};

TmlnPanel* GetTmlnPanel();  // null when the frame has none

}  // namespace zn
