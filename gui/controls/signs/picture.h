// A control that shows an image of the skin (one for each state), a colour or an animation. With
// SetNativeDraw it paints nothing, and others may draw on it. Not to be confused with
// platform::Picture, which holds pixels in memory.
#pragma once

#include <optional>

#include "gui/engine/engine.h"

namespace zn {

class ImgList;

constexpr int32_t kPictureDblClicked = -99;  // by WM_NOTIFY

class Picture : public DrawnCtrl {
 public:
    static constexpr uint32_t kAnimationTimer = 16385;

    Picture() : DrawnCtrl(kCtrlPicture, u"Picture") {}

    // 0 is IDDRI_PIC, 1 to 20 are IDDRI_PIC_STS_n.
    int GetState() const { return state_; }
    void SetState(int state);
    // Shows a colour from now on, in place of the image.
    void SetColor(COLORREF colour);

    // The frames of an animation, which still belong to the caller. Null ends the animation.
    void SetImgList(const ImgList* frames);
    // Plays the frames from the first one, again and again. 0 without frames.
    int StartAnimation(uint32_t interval_ms);

    void OnDraw(DrawEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    std::u16string Describe() const override;  // "state 1", "frame 3" or "colour #RRGGBB"

 private:
    bool has_frames() const;
    RECT place_of(SIZE image) const;
    void paint_image(HDC dc, const Drawing& drawing) const;

    int state_ = 0, frame_ = 0;
    std::optional<COLORREF> colour_;
    const ImgList* frames_ = nullptr;
};

}  // namespace zn
