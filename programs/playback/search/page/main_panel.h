// IDP_QRY_MAIN, the search page: the display or the object area, the panels of options and results,
// and the button that starts and stops a search. It owns the worker, and hands it what the recorder
// answers.
#pragma once

#include "gui/engine/layout/rule.h"
#include "programs/playback/search/options/opt_panel.h"
#include "programs/playback/search/page/object_area.h"
#include "programs/playback/search/results/rst_panel.h"
#include "programs/playback/search/workers/worker.h"

namespace zn {

class QryMainPanel : public Panel, public SearchPage, private QryListener {
 public:
    // The panels for the workspace's search type and result mode; either may be null.
    static QryOptPanel* GetOptPanel();
    static QryRstPanel* GetRstPanel();
    // The worker of the last search, even when that has ended; null before the first.
    const QryWorker* GetWorker() const { return worker_.get(); }
    const ObjectArea& object_area() const { return area_; }

    // searching.cpp
    void StartSearch(std::shared_ptr<const QryOpt> options);  // does nothing for null
    void ToggleSearch() override;
    void StopSearch(int tell_user) override;
    void OnPicture(const DecodedPicture& picture) override;
    void OnMediaStopped(uint32_t process, bool gave_up) override;
    void ShowFrameTime(utime time) override;
    void OnCaughtUp() override;
    void OnPosResponse(const Response& response) override;
    void OnRecorderGone() override;

    // main_panel.cpp
    void ClearResults() override;
    void SetRange(utime start, utime end) override;
    void BeginAnew() override;
    void SetSeqMode(int on) override;
    void ApplyMode() override;
    void ShowScaleCtrls(int on) override;

    void ShowObjArea(int show, int refresh, int use_shown_picture) override;
    int IsObjAreaShown() const override { return area_.is_shown(); }
    void RefreshObjImage(int use_shown_picture) override { area_.refresh(use_shown_picture); }
    void ClearObjArea() override { area_.set_all(false); }
    void SetAllObjArea() { area_.set_all(true); }

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    void onIdleUpdUI() override;
    uint32_t OnDragEnter(HDRAG drag, uint32_t keys, CPoint at) override;
    uint32_t OnDragOver(HDRAG drag, uint32_t keys, CPoint at) override;
    void OnDrop(HDRAG drag, uint32_t keys, uint32_t effect, CPoint at) override;
    const MessageMap* GetMessageMap() const override;

 private:
    static constexpr uint32_t kDotsTimer = 0x4000, kDropTimer = 0x4001, kSilenceTimer = 0x4002;
    static constexpr uint32_t kMsgTell = 11029;  // carries the id of the text to show

    // searching.cpp
    void OnSearchStarted() override;
    void OnSearchResult(const QryRstItem& item) override;
    void OnSearchFinished(const char16_t* text_id) override;
    bool is_running() const { return worker_ && worker_->IsRunning(); }
    bool is_workers(uint32_t process) const;
    void note_sign_of_life();
    void ShowSearchLabel(int on);
    void add_dot();
    void give_up();
    void tell_later(const char16_t* text_id);
    Param OnTell(Param text_id, Param);

    std::unique_ptr<QryWorker> worker_;
    size_t results_ = 0;
    utime reached_ = 0;  // where the last result ends
    int dots_ = 0;
    const char16_t* untold_ = nullptr;  // id of a text to show when the console is in front again
    ObjectArea area_{*this};
    RcRule display_rule_;  // the display's place while no sequence is shown
    ipkey dropped_;
};

QryMainPanel* GetQryMainPanel();  // null when the skin has none

}  // namespace zn
