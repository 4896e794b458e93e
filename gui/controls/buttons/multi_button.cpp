#include "gui/controls/buttons/multi_button.h"

#include <algorithm>

#include "common/text/copy_text.h"
#include "gui/engine/popups/tool_tip_ctrl.h"
#include "gui/res/vocabulary.h"
#include "platform/text/format.h"

namespace zn {
namespace {

LookIds overlays_of(int number) {
    const auto id = [&](const char16_t* look) {
        return GetDrId(format(u"IDDRI_MBT_%d_%s", number, look).c_str());
    };
    return {0, id(u"HOVER"), id(u"PRESSED"), id(u"DISABLED")};
}

}  // namespace

void MultiButton::OnPreInit(PreInitEvent* event) { event->create->style |= button_style::kPush; }

MultiButton::Part* MultiButton::find(uint32_t id) {
    const auto found = std::ranges::find(parts_, id, &Part::id);
    return found == parts_.end() ? nullptr : &*found;
}

// The part's outline in the client area, over which the picture is stretched. Without a picture
// nothing is scaled.
std::vector<POINT> MultiButton::outline(const Part& part) const {
    const Drawing& drawing = or_empty(GetDrawing(kDrawOwn));
    const int width = drawing.GetWidth(IDDRI_MBT), height = drawing.GetHeight(IDDRI_MBT);
    const RECT all = client();
    std::vector<POINT> points = part.points;
    if (width > 0 && height > 0 && !is_empty(all)) {
        for (POINT& at : points)
            at = {MulDiv(at.x, all.right, width), MulDiv(at.y, all.bottom, height)};
    }
    if (points.size() != 2) return points;
    return {points[0], {points[1].x, points[0].y}, points[1], {points[0].x, points[1].y}};
}

int MultiButton::AddButton(uint32_t id, const POINT* points, int count, int number,
                           const char16_t* tip) {
    if (!points || count <= 0) return 0;
    Part part{id, {points, points + count}, overlays_of(number), u"", tip ? tip : u""};
    const std::vector<POINT> shape = outline(part);
    if (!regions_.AddRgn(id, shape.data(), static_cast<int>(shape.size()))) return 0;
    parts_.push_back(std::move(part));
    return 1;
}

bool MultiButton::OnSkinPolygon(uint32_t id, std::span<const POINT> points, int index,
                                const char16_t* tip) {
    AddButton(id, points.data(), static_cast<int>(points.size()), index, tip);
    return true;
}

int MultiButton::RemButton(uint32_t id) {
    if (!std::erase_if(parts_, [&](const Part& part) { return part.id == id; })) return 0;
    regions_.RemRgn(id);
    Redraw();
    return 1;
}

void MultiButton::RemAllButton() {
    parts_.clear();
    regions_.RemAll();
}

int MultiButton::PressButton(uint32_t id, int on) {
    regions_.SetPressed(id, on);
    Redraw();
    return IsExistButton(id);
}

int MultiButton::EnableButton(uint32_t id, int on) {
    regions_.SetDisabled(id, !on);
    Redraw(0, 0);
    return IsExistButton(id);
}

int MultiButton::GetButtonText(uint32_t id, char16_t* text, int size) {
    const Part* const part = find(id);
    return part && copy_text(part->caption, text, size);
}

int MultiButton::SetButtonText(uint32_t id, const char16_t* text) {
    Part* const part = find(id);
    if (!part || !text) return 0;
    part->caption = text;
    Redraw();
    return 1;
}

std::u16string MultiButton::Describe() const {
    std::u16string lines;
    for (const Part& part : parts_) {
        const char16_t* const name = StrId(part.id);
        lines += format(u"%s%s\n", IsPressButton(part.id) ? u"*" : u"", name ? name : u"");
    }
    return lines;
}

void MultiButton::OnSize(SizeEvent* event) {
    RegionCtrl::OnSize(event);
    for (const Part& part : parts_) {
        const std::vector<POINT> shape = outline(part);
        regions_.SetRgn(part.id, shape.data(), static_cast<int>(shape.size()));
    }
}

int MultiButton::OnMousePress(MouseEvent* event) {
    SetFocus();
    if (!m_hWnd || !regions_.OnRgnMousePress(event)) return 0;
    SendCommand(BN_PUSHED, regions_.GetRgnId());
    if (IsStyle(button_style::kDropDown)) OnMouseRelease(event);
    Redraw();
    return 1;
}

int MultiButton::OnMouseRelease(MouseEvent* event) {
    const uint32_t id = regions_.GetRgnId();
    int clicked = 0;
    if (!regions_.OnRgnMouseRelease(event, &clicked)) return 0;
    if (clicked && IsEnableButton(id) && !IsStyle(button_style::kDropDown))
        SendCommand(BN_CLICKED, id);
    return 1;
}

int MultiButton::OnMouseDblClk(MouseEvent* event) { return regions_.OnRgnMouseDblClk(event); }

int MultiButton::OnNotify(NotifyEvent* event) {
    if (event->header->code != TTN_GETDISPINFOW) return 0;
    if (const Part* part = find(regions_.GetRgnId()))
        reinterpret_cast<NMTTDISPINFOW*>(event->header)->text = part->tip.c_str();
    return 1;
}

void MultiButton::OnDraw(DrawEvent* event) {
    const Drawing& drawing = or_empty(event->drawing);
    DrawBkgnd(event, IDDRI_MBT);
    for (const Part& part : parts_) {
        // Skips an overlay that the drawing lacks. Draw() would paint the whole picture (IDDRI_MBT)
        // in its place, over the other parts.
        const uint32_t overlay = part.overlays[look_of(part.id)];
        if (drawing.IsExist(overlay, 0)) drawing.Draw(overlay, *event->dc, *event->rect);
    }
    for (const Part& part : parts_) {
        if (RECT box; part.points.size() == 2 && regions_.GetRgn(part.id, box)) {
            paint_text(*event->dc, GetFontFromId(), GetColorFromId(IDDRI_MBT_TCOLOR), part.caption,
                       box, kOneLine | DT_CENTER);
        }
    }
}

}  // namespace zn
