// What a console is doing. Its frame writes this, and its panels read it in their idle update to
// know which buttons can be used. For the GUI thread.
#pragma once

#include <cstdint>

namespace zn {

class AppSts {
 public:
    // ---- The console
    int IsLogined() const;  // 0 until a user logs in; always 1 for kProjectPremium and kProjectCms
    void SetLogined(int on) { logged_in_ = on; }
    int IsCurCsl() const { return current_console_; }  // no other console has taken over
    void SetCurCsl(int on) { current_console_ = on; }
    int IsMdCon() const { return media_connected_; }
    void SetMdCon(int on) { media_connected_ = on; }
    int IsShowMsgBox() const { return message_box_; }
    void SetShowMsgBox(int on) { message_box_ = on; }

    // ---- Its display
    int GetCurDiv() const { return division_; }
    void SetCurDiv(int division) { division_ = division; }
    int IsFullScrn() const { return full_screen_; }
    void SetFullScrn(int on) { full_screen_ = on; }
    int IsFullView() const { return full_view_; }
    void SetFullView(int on) { full_view_ = on; }
    int IsFullViewTimer() const { return event_view_; }  // an event has the display for a while
    void SetFullViewTimer(int on) { event_view_ = on; }
    int IsCycling() const { return cycling_; }
    void SetCycling(int on) { cycling_ = on; }
    int IsCyclingFullView() const { return cycling_paused_; }  // an event has paused cycling
    void SetCyclingFullView(int on) { cycling_paused_ = on; }

    // ---- Cameras
    int GetCurCamId() const { return camera_; }  // -1 for none
    void SetCurCamId(int camera) { camera_ = camera; }
    uint64_t GetCurCamBit() const { return cameras_; }
    void SetCurCamBit(uint64_t cameras) { cameras_ = cameras; }
    int IsPtzCam() const { return ptz_camera_; }  // this user may turn the current one
    void SetPtzCam(int on) { ptz_camera_ = on; }
    int IsPtzMode() const { return ptz_mode_; }
    void SetPtzMode(int on) { ptz_mode_ = on; }
    int IsIRec() const { return instant_recordings_ != 0; }
    void SetIRec(int camera, int on);

    // ---- Recordings
    int IsInstPlb() const { return instant_playback_; }
    void SetInstPlb(int on) { instant_playback_ = on; }
    int IsPlaying() const { return playing_; }
    void SetPlaying(int on) { playing_ = on; }
    int IsMoveFrame() const { return moving_frame_; }
    void SetMoveFrame(int on) { moving_frame_ = on; }
    int IsSearching() const { return searching_; }
    void SetSearching(int on) { searching_ = on; }
    int IsReqTmln() const { return awaits_timeline_; }
    void SetReqTmln(int on) { awaits_timeline_ = on; }
    bool is_idle() const { return !playing_ && !moving_frame_ && !searching_ && !awaits_timeline_; }

    // ---- Searches
    int IsQryMode() const { return search_mode_; }
    void SetQryMode(int on) { search_mode_ = on; }
    int IsQrySeqMode() const { return sequence_mode_; }
    void SetQrySeqMode(int on) { sequence_mode_ = on; }
    int IsQryObjSet() const { return setting_object_; }
    void SetQryObjSet(int on) { setting_object_ = on; }

    // ---- Backups
    int IsEnableBak() const { return backup_enabled_; }  // not while one is being prepared
    void SetEnableBak(int on) { backup_enabled_ = on; }
    int IsShowBakWnd() const { return backup_window_; }
    void SetShowBakWnd(int on) { backup_window_ = on; }

 private:
    bool logged_in_ = false, current_console_ = true, media_connected_ = false;
    bool message_box_ = false;
    int division_ = 0;
    bool full_screen_ = false, full_view_ = false, event_view_ = false;
    bool cycling_ = false, cycling_paused_ = false;
    int camera_ = -1;
    uint64_t cameras_ = 0, instant_recordings_ = 0;
    bool ptz_camera_ = false, ptz_mode_ = false;
    bool instant_playback_ = false, playing_ = false, moving_frame_ = false;
    bool searching_ = false, awaits_timeline_ = false;
    bool search_mode_ = false, sequence_mode_ = false, setting_object_ = false;
    bool backup_enabled_ = true, backup_window_ = false;
};

AppSts* GetAppSts();  // never null

}  // namespace zn
