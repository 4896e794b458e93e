// The middle of the window: the playback page or the search page. It remembers the type of search
// and the form of its results, and turns the search page's tabs to them.
#pragma once

#include "gui/engine/panels/tab_panel.h"
#include "programs/playback/pages/search_page.h"

namespace zn {

class ZoomCtrl;

class PlbWorkspacePanel : public TabPanel {
 public:
    ZoomCtrl* GetPlbDispCtrl() const;
    ZoomCtrl* GetQryDispCtrl() const;
    ZoomCtrl* GetCurDispCtrl() const;  // the one for the console's mode

    void ShowQryPage(int on);
    void SetQryMode(uint32_t type);  // a SearchType
    void SetRstMode(uint32_t mode);  // a ResultMode
    // Both are 0 until the search page has been shown.
    uint32_t GetQryMode() const { return type_; }
    uint32_t GetRstMode() const { return results_; }

    void OnInit(InitEvent* event) override;

 private:
    uint32_t type_ = 0, results_ = 0;
};

PlbWorkspacePanel* GetWorkspacePanel();  // null while there is none
// The search page, while it is shown and set to the object search.
SearchPage* GetObjectSearchPage();

}  // namespace zn
