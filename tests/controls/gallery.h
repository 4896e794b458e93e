// A panel that shows every control with something in it, and notes what they tell it.
#pragma once

#include <functional>
#include <string>

#include "gui/engine/drawings/img_list.h"
#include "gui/engine/frames/frame.h"
#include "gui/engine/panels/panel.h"
#include "platform/drawing/classes/image_list.h"

namespace zn {

class Gallery : public Panel {
 public:
    // What the controls have told since the last call, with commas between: "IDC_OK 0" for a
    // command with its code, and "IDC_TABS -98 1" for an NMCTRL with its index. Cells of the grid
    // are "row/column". Leaves out changes of the focus, the notifications of each ListCtrl, and
    // those by which scroll bars are drawn.
    std::string take_heard();
    // Sees each notification, and gives the answer.
    std::function<Param(const NMHDR&)> listener;
    // Called for each command and notification except NM_CUSTOMDRAW.
    std::function<void()> on_heard;

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    int OnNotify(NotifyEvent* event) override;

 private:
    void note(uint32_t id, const std::string& what);
    void fill_buttons_and_fields();
    void fill_lists();
    void fill_tree();
    void fill_grid();
    // gallery_charts.cpp
    void fill_dates();
    void fill_hours();
    void fill_storage();
    void fill_cameras();

    std::string heard_;
    CImageList tree_images_;
    ImgList badges_;
};

// Shows the gallery. The frame deletes itself when its window ends. Null when the skin cannot be
// loaded.
Frame* open_gallery();
Gallery& gallery();
// The time at this hour of 13 March 2026, the day that the gallery shows.
utime gallery_time(double hour);

}  // namespace zn
