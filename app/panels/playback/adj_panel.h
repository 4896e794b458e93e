// For a closer look at one camera: brightness, contrast and sharpness, and the tool (zoom in, zoom
// out or move) for clicks on the picture.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

enum ZoomTool : int { kZoomNone, kZoomIn, kZoomOut, kZoomMove };

// One slider. Its skin id says which ImgAdjKind it sets.
class AdjSubPanel : public Panel {
 public:
    int level() const;  // -6 to 6
    void reset();

    void OnInit(InitEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void apply();
    void OnSlid(NMHDR*, Param*) { apply(); }
};

class AdjPanel : public Panel {
 public:
    int GetImgAdjVal(uint32_t kind) const;  // 0 for a kind that the skin leaves out
    // The chosen tool in full view and in the search mode, which show one camera. Otherwise
    // kZoomNone.
    ZoomTool GetZoomState() const;
    void ResetZoomState() { choose(kZoomNone); }

    int OnCommand(CmdEvent* event) override;
    void onIdleUpdUI() override;

 private:
    void choose(ZoomTool tool);

    ZoomTool tool_ = kZoomNone;
};

AdjPanel* GetAdjPanel();  // null when the frame has none

}  // namespace zn
