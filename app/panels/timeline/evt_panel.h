// One camera's events on the timeline's day, page by page. A double click goes to one, and ends a
// playback for that.
#pragma once

#include "common/time/time_format.h"
#include "gui/engine/panels/panel.h"

namespace zn {

class AppCtx;
struct PKB_TIMELINE_RSP;

class EvtPanel : public Panel {
 public:
    // Lists the cameras that this user may see. The chosen camera stays chosen if it is among them.
    void SetCams(const AppCtx* context);
    int GetCam() const;       // -1 for none
    void SetCam(int camera);  // does nothing for a camera that is not listed
    void SetEvent(const PKB_TIMELINE_RSP& timeline);
    void RemAllEvent();
    void SetTimeFormat(const char16_t* pattern);

    void OnInit(InitEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    struct Event {
        utime time;
        uint32_t kinds;
    };

    void show_page(int page);
    void OnCameraChosen();
    void OnPrevPage() { show_page(page_ - 1); }
    void OnNextPage() { show_page(page_ + 1); }
    void OnListDblClk(NMHDR*, Param*);

    std::vector<Event> events_;  // by their times
    int page_ = 0;
    TimeFormat times_;
};

EvtPanel* GetEvtPanel();  // null when the frame has none

}  // namespace zn
