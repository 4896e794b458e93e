#include "app/panels/settings/colour_panel.h"

#include "app/panels/shared/value_field.h"
#include "gui/controls/signs/picture.h"

namespace zn {
namespace {

// The colours that are offered for schedules and motion areas. They do not follow the suite's own
// look.
constexpr uint32_t kSwatches[] = {0x3D8F8A, 0x3CCB8B, 0x8FDDFF, 0x5AA2FF, 0x8094C8, 0x9A7BFF,
                                  0xD67BD6, 0xFF6B6B, 0xF2493D, 0xF7A08B, 0xE0B354, 0xF5D04A,
                                  0xB9D65A, 0x7FA650, 0x5F7F3F, 0x8A6B4A, 0x1F5F5B, 0x1F6B4A,
                                  0x2F5F8F, 0x3A4F8A, 0x5A4799, 0x8A3F6B, 0x9BA6B6, 0xE9EDF3};
constexpr int kColumns = 8, kLeft = 20, kTop = 6, kColumnWidth = 51, kRowHeight = 40;
constexpr SIZE kSwatch{43, 32};

constexpr ValueField kParts[] = {{u"IDC_COLOUR_RED", u"IDC_COLOUR_RED_EDIT", 0, 255},
                                 {u"IDC_COLOUR_GREEN", u"IDC_COLOUR_GREEN_EDIT", 0, 255},
                                 {u"IDC_COLOUR_BLUE", u"IDC_COLOUR_BLUE_EDIT", 0, 255}};

constexpr COLORREF colour_of(uint32_t rgb) {
    return RGB(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF);
}

RECT place_of(int swatch) {
    return CRect({kLeft + swatch % kColumns * kColumnWidth, kTop + swatch / kColumns * kRowHeight},
                 kSwatch);
}

}  // namespace

ColourPanel::ColourPanel(const char16_t* title_id, COLORREF colour)
    : OkCancelPanel(u"IDP_COLOUR"), title_id_(title_id), colour_(colour) {}

void ColourPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    SetWndText(LoadStringW(title_id_));
    show();
}

void ColourPanel::show() {
    showing_ = true;
    const int parts[] = {GetRValue(colour_), GetGValue(colour_), GetBValue(colour_)};
    for (size_t i = 0; i < std::size(kParts); ++i) show_value(*this, kParts[i], parts[i]);
    if (auto* const shown = GetCtrl<Picture>(u"IDC_COLOUR_SHOWN")) shown->SetColor(colour_);
    showing_ = false;
    Redraw();
}

void ColourPanel::read() {
    colour_ = RGB(value_of(*this, kParts[0], 0), value_of(*this, kParts[1], 0),
                  value_of(*this, kParts[2], 0));
    show();
}

void ColourPanel::OnDraw(DrawEvent* event) {
    OkCancelPanel::OnDraw(event);
    for (int i = 0; i < static_cast<int>(std::size(kSwatches)); ++i) {
        const COLORREF colour = colour_of(kSwatches[i]);
        RECT place = place_of(i);
        fill_rect(*event->dc, place, colour);
        if (colour != colour_) continue;
        DrawRectLine(*event->dc, &place, GetDefTextColor(), 2);
        InflateRect(&place, -2, -2);
        DrawRectLine(*event->dc, &place, GetDefBkgndColor(), 2);
    }
}

int ColourPanel::OnMousePress(MouseEvent* event) {
    for (int i = 0; i < static_cast<int>(std::size(kSwatches)); ++i) {
        if (!contains(place_of(i), event->point)) continue;
        colour_ = colour_of(kSwatches[i]);
        return show(), 1;
    }
    return OkCancelPanel::OnMousePress(event);
}

int ColourPanel::OnNotify(NotifyEvent* event) {
    for (const ValueField& part : kParts) {
        if (follow_slider(*this, part, *event)) read();
    }
    return OkCancelPanel::OnNotify(event);
}

int ColourPanel::OnCommand(CmdEvent* event) {
    for (const ValueField& part : kParts) {
        if (!showing_ && follow_edit(*this, part, *event)) read();
    }
    return OkCancelPanel::OnCommand(event);
}

}  // namespace zn
