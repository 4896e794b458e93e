// The viewer's one window: the picture, a slider for the position, and three buttons.
#pragma once

#include <optional>

#include "app/common/application/frame_cmn.h"
#include "programs/viewer/clip.h"

namespace zn {

// The room that the window needs around the picture.
constexpr SIZE kAroundPicture{26, 121};

// The window's size that keeps the picture's proportions after the user has dragged the edge `edge`
// (a WMSZ_ code).
SIZE fit_window(SIZE dragged, int edge, SIZE picture);

class ViewerFrame : public FrameCmn {
 public:
    ViewerFrame();

    void OpenClip(const std::u16string& path);

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnMinMax(MinMaxEvent* event) override;
    void OnSizing(SizingEvent* event) override;
    void OnMove(MoveEvent* event) override;
    void OnSize(SizeEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    Panel* OnNewPanel(const char16_t* name) override;
    CWnd* OnNewCtrl(const char16_t* name, uint32_t type) override;
    const MessageMap* GetMessageMap() const override;
    const CmdMap* GetCmdMap() const override;

 private:
    void OnCmdPlay();
    void OnCmdStop();
    void OnCmdPause();
    void OnCmdSeek();
    Param OnMsgEnded(Param play, Param);
    Param OnMsgMode(Param mode, Param);
    Param OnMsgKillDisp(Param id, Param);

    void place_display();
    void show_position();

    std::optional<Clip> clip_;
    SIZE picture_{704, 480};
};

}  // namespace zn
