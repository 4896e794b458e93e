// A plan of a site with icons on it, which are the items of MapItems. A click selects one. In edit
// mode they can be dragged, and the owner's own data can be dropped on the plan. Only programs
// outside the suite use it.
#pragma once

#include <optional>

#include "gui/controls/chart/chart_ctrl.h"
#include "gui/controls/map/map_items.h"

namespace zn {

class ImgList;

struct tagNMEmapItem {
    NMHDR hdr{};
    uint32_t type = 0;
    int index = 0;
    POINT point{};  // where it was dropped
    int angle = 0;
    Param data = 0;
};

// The data may come from another program: check its size.
struct tagNMEmapDrop {
    NMHDR hdr{};
    POINT point{};
    const void* data = nullptr;
    size_t size = 0;
};

class EmapCtrl : public ChartCtrl, public MapItems {
 public:
    static constexpr int32_t kItemClicked = -99, kDoubleClicked = -98;
    static constexpr int32_t kDataDropped = -96;  // the only one that sends a tagNMEmapDrop
    static constexpr int32_t kItemDropped = -95;  // the item moves to `point` if the answer is 0

    EmapCtrl() : ChartCtrl(kCtrlEmap, u"EmapCtrl") {}

    int SetMapFile(const char16_t* path);  // an unreadable file leaves the control without a map
    const std::u16string& GetMapFile() const { return file_; }
    void SetScaleFactor(float scale);  // 0 or less is 1
    float GetScaleFactor() const { return scale_; }
    void GetScaleRect(RECT& rect) const;
    void SetMapAlpha(int opacity) { opacity_ = opacity, repaint(); }
    int GetMapAlpha() const { return opacity_; }

    void SetImgList(const ImgList* borrowed) { icons_ = borrowed, repaint(); }
    const ImgList* GetImgList() const { return icons_; }
    void SetTypeImage(uint32_t type, int icon) { type_icons_[type] = icon, repaint(); }
    int GetTypeImage(uint32_t type) const {
        return type_icons_.contains(type) ? type_icons_.at(type) : -1;
    }

    void SetEditMode(int on) { editing_ = on; }
    int IsEditMode() const { return editing_; }
    void SetDragDistance(int pixels) { drag_distance_ = pixels; }
    int GetDragDistance() const { return drag_distance_; }
    void SetExtClipFormat(const char16_t* name);
    static const char16_t* GetIntClipFormat() { return u"EmapCtrl"; }

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent*) override { return pressed_at_.reset(), 0; }
    int OnMouseDblClk(MouseEvent* event) override;
    void OnHorzScrl(ScrlEvent* event) override;
    uint32_t OnDragEnter(HDRAG drag, uint32_t keys, CPoint point) override {
        return OnDragOver(drag, keys, point);
    }
    uint32_t OnDragOver(HDRAG drag, uint32_t keys, CPoint point) override;
    void OnDragLeave(HDRAG) override { mark_drop({}); }
    void OnDrop(HDRAG drag, uint32_t keys, uint32_t effect, CPoint point) override;
    // A line for each item: "<type> <x> <y>", the selected one with "*" in front.
    std::u16string Describe() const override;

 private:
    void on_change() override { repaint(); }
    void tell(int32_t code, Key key) override { ask(code, key, {}); }
    Param ask(int32_t code, Key key, POINT point);
    int content_height() const override { return height_of(view().whole); }
    void lay_out() override;
    void paint(HDC dc, const Drawing& drawing) override;
    MapView view() const;
    std::optional<Key> item_at(POINT point) const;
    bool takes(HDRAG drag) const;
    void mark_drop(const RECT& marker);

    OwnedImg map_;
    std::u16string file_;
    float scale_ = 1;
    int opacity_ = -1;
    const ImgList* icons_ = nullptr;
    std::map<uint32_t, int> type_icons_;
    bool editing_ = false;
    int drag_distance_ = 20;
    uint16_t own_format_ = 0, outside_format_ = 0;
    std::optional<POINT> pressed_at_;  // on an item, until its drag begins
    RECT drop_marker_{};
};

}  // namespace zn
