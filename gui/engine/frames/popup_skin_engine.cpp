// The caption bar and the border of frames and panels.
#include "gui/engine/frames/popup_skin_engine.h"

#include <utility>

#include "gui/engine/engine.h"
#include "gui/engine/frames/frame.h"
#include "gui/engine/input/rgn_capture.h"
#include "gui/res/elements/windows.h"
#include "platform/drawing/colours.h"

namespace zn {
namespace {

constexpr uint32_t kHoverItem = 0x1000000, kPressedItem = 0x2000000;

struct CapButton {
    uint32_t region;
    CapBarInfo::Part CapBarInfo::* part;
    uint32_t item;
    void (PopupSkinEngine::*act)();
};
constexpr CapButton kButtons[] = {
    {1001, &CapBarInfo::min_btn, IDDRI_CAPBAR_MINBTN, &PopupSkinEngine::OnCapMin},
    {1002, &CapBarInfo::max_btn, IDDRI_CAPBAR_MAXBTN, &PopupSkinEngine::OnCapMax},
    {1003, &CapBarInfo::cls_btn, IDDRI_CAPBAR_CLSBTN, &PopupSkinEngine::OnCapClose},
};

// For a skin that has no picture of a button.
void draw_plain_button(CDC* dc, const RECT& rect, bool pressed, bool hover, COLORREF ink) {
    if (pressed || hover) DrawRectLine(*dc, &rect, pressed ? look::kAccent : look::kFaint, 1);
    const RECT cross = inflated(rect, -3, -3);
    const POINT ends[] = {{cross.left, cross.top},
                          {cross.right, cross.bottom},
                          {cross.right - 1, cross.top},
                          {cross.left - 1, cross.bottom}};
    DrawLine(*dc, &ends[0], &ends[1], ink, 1);
    DrawLine(*dc, &ends[2], &ends[3], ink, 1);
}

void draw_caption_text(const SkinEngine& engine, CDC* dc, RECT rect, const char16_t* text,
                       uint32_t side) {
    if (is_empty(rect)) return;
    const SavedDc saved(*dc);
    dc->SelectObject(engine.GetFontFromId());
    dc->SetTextColor(engine.GetColorFromId(IDDRI_CAPBAR_TCOLOR, engine.GetDrawing(kDrawCapBar)));
    dc->SetBkMode(TRANSPARENT);
    dc->DrawText(text, -1, &rect,
                 side | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

}  // namespace

PopupSkinEngine::PopupSkinEngine(uint32_t type) : SkinEngine(type) {}
PopupSkinEngine::~PopupSkinEngine() = default;

void PopupSkinEngine::OnInit(InitEvent* event) {
    SkinEngine::OnInit(event);
    state_ = kShowShown;
    placement_ = kShowNormal;
    if (IsWndType(kWndFrame)) change_style_bits(hwnd(), 0, WS_THICKFRAME);
    if (!pending_title_.empty()) SetWndText(std::exchange(pending_title_, {}));
}

void PopupSkinEngine::OnRelease(ReleaseEvent* event) {
    bar_.reset();
    if (buttons_) buttons_->RemAll();
    SkinEngine::OnRelease(event);
}

template <class Element>
void PopupSkinEngine::load_look(const Element& element) {
    if (const HFONT font = LoadFont(element.GetFontId())) SetWndFont(font);
    normal_border_ = element.GetBrdRect();
    apply_edges();
    LoadDrawing(element.GetBrdDrId(), kDrawBorder);
    LoadDrawing(element.GetDrId(), kDrawOwn);
    SetCapBarInfo(LoadCapBarInfo(element.GetCapbarId()));
    LoadDrawing(element.GetCapbarDrId(), kDrawCapBar);
    SetTitle(LoadStringW(element.GetTitleId()));
    SetSubTitle(LoadStringW(element.GetSubTitleId()));
}
template void PopupSkinEngine::load_look(const ResFrame&);
template void PopupSkinEngine::load_look(const ResPanel&);

void PopupSkinEngine::SetCapBarInfo(std::unique_ptr<CapBarInfo> bar) {
    if (!bar) return;
    bar_ = std::move(bar);
    if (!IsStyle(WS_CHILD)) change_style_bits(hwnd(), 0, WS_THICKFRAME);
    if (!buttons_) buttons_ = std::make_unique<RgnCapture>();
    buttons_->RemAll();
    buttons_->SetOwner(GetWnd());
    for (const CapButton& button : kButtons) {
        if ((*bar_.*button.part).exists()) buttons_->AddRgn(button.region, RECT{}, 0, 1);
    }
    if (placement_ != kShowFullScreen) SetNcArea(kNcCapBar, {0, bar_->height, 0, 0});
    lay_out_bar();
}

RECT PopupSkinEngine::GetCapBarRect() const {
    RECT bar{}, strip{}, border{};
    if (!bar_ || !GetNonClientRect(&bar, nullptr)) return {};
    GetBorder(&border);
    GetNcArea(kNcCapBar, &strip);
    return {border.left, border.top, bar.right - border.right, border.top + strip.top};
}

void PopupSkinEngine::lay_out_bar() {
    if (!bar_) return;
    const RECT bar = GetCapBarRect();
    bar_->OnSize(bar);
    // Cuts the buttons off at the bar. In full screen, where there is no bar, they would otherwise
    // lie unseen over the client area.
    for (const CapButton& button : kButtons)
        buttons_->SetRgn(button.region, intersection((*bar_.*button.part).rect, bar));
    RedrawNc(0);
}

void PopupSkinEngine::SetTitle(const char16_t* title) {
    if (!title) return;
    if (!hwnd()) pending_title_ = title;
    SetWndText(title);
    RedrawNc(0);
}

void PopupSkinEngine::SetSubTitle(const char16_t* subtitle) {
    if (!bar_ || !subtitle) return;
    bar_->subtitle_text = subtitle;
    RedrawNc(0);
}

void PopupSkinEngine::OnCapClose() { AppExit(1); }

void PopupSkinEngine::OnSize(SizeEvent* event) {
    SkinEngine::OnSize(event);
    lay_out_bar();
}

void PopupSkinEngine::OnNcDraw(NcDrawEvent* event) {
    SkinEngine::OnNcDraw(event);
    if (is_empty(GetCapBarRect())) return;
    OnDrawTitle(event->dc, bar_->title_img);
    OnDrawSubTitle(event->dc, bar_->subtitle_img);
    OnDrawCap(event->dc, bar_->title.rect, window_title(hwnd()).c_str());
    draw_caption_text(*this, event->dc, bar_->subtitle.rect, bar_->subtitle_text.c_str(), DT_RIGHT);
    for (const CapButton& button : kButtons) {
        const CapBarInfo::Part& part = *bar_.*button.part;
        if (!part.exists()) continue;
        const bool restores = button.item == IDDRI_CAPBAR_MAXBTN && placement_ == kShowMaximized;
        OnDrawCapBtn(event->dc, part.rect, restores ? IDDRI_CAPBAR_RTRBTN : button.item,
                     buttons_->IsPressedHover(button.region), buttons_->IsHover(button.region));
    }
}

void PopupSkinEngine::draw_background(CDC* dc, const RECT& rect, uint32_t item) {
    if (is_empty(rect)) return;
    if (const Drawing* drawing = GetDrawing(kDrawCapBar)) return drawing->Draw(item, *dc, rect);
    DrawRect(*dc, &rect, GetSysColor(COLOR_BTNFACE));
}

void PopupSkinEngine::OnDrawTitle(CDC* dc, const RECT& rect) {
    draw_background(dc, rect, IDDRI_CAPBAR_TITLE);
}

void PopupSkinEngine::OnDrawSubTitle(CDC* dc, const RECT& rect) {
    draw_background(dc, rect, IDDRI_CAPBAR_SUBTITLE);
}

void PopupSkinEngine::OnDrawCap(CDC* dc, const RECT& rect, const char16_t* title) {
    draw_caption_text(*this, dc, rect, title, DT_LEFT);
}

void PopupSkinEngine::OnDrawCapBtn(CDC* dc, const RECT& rect, uint32_t item, bool pressed,
                                   bool hover) {
    const Drawing* const drawing = GetDrawing(kDrawCapBar);
    if (!drawing || !drawing->IsExist(item))
        return draw_plain_button(dc, rect, pressed, hover, GetDefTextColor());
    drawing->Draw(item | (pressed ? kPressedItem : hover ? kHoverItem : 0), *dc, rect);
}

uint32_t PopupSkinEngine::OnNcHitTest(NcHitTestEvent* event) {
    RECT whole{}, client{}, border{};
    GetNonClientRect(&whole, &client);
    GetBorder(&border);
    const RECT inside{border.left, border.top, whole.right - border.right,
                      whole.bottom - border.bottom};
    if (contains(client, event->point)) return HTCLIENT;
    if (bar_ && contains(inside, event->point)) return HTCAPTION;
    if (!IsStyle(WS_THICKFRAME)) return HTNOWHERE;
    return sizing_edge_at(event->point, {whole.right, whole.bottom}, border);
}

int PopupSkinEngine::OnNcMousePress(NcMouseEvent* event) {
    if (!holds_window(hwnd(), focus_window())) set_focus(hwnd());
    if (buttons_ && buttons_->OnRgnNcMousePress(event)) return 1;
    return event->hit == HTCAPTION && (placement_ != kShowNormal || IsStyle(WS_CHILD));
}

int PopupSkinEngine::OnNcMouseMove(NcMouseEvent* event) {
    return buttons_ && buttons_->OnRgnNcMouseMove(event);
}

int PopupSkinEngine::OnNcMouseDblClk(NcMouseEvent* event) {
    if (event->hit != HTCAPTION) return 0;
    if (bar_ && bar_->max_btn.exists()) PopupSkinEngine::OnCapMax();
    return 1;
}

// While a caption button holds the capture, mouse messages arrive as those of the client area.
int PopupSkinEngine::OnMousePress(MouseEvent* event) {
    return buttons_ && buttons_->OnRgnMousePress(event);
}

int PopupSkinEngine::OnMouseMove(MouseEvent* event) {
    return buttons_ && buttons_->OnRgnMouseMove(event);
}

int PopupSkinEngine::OnMouseRelease(MouseEvent* event) {
    const uint32_t region = buttons_ ? buttons_->GetRgnId() : 0;
    int clicked = 0;
    if (!region || !buttons_->OnRgnMouseRelease(event, &clicked) || !clicked) return 0;
    buttons_->StopCapture();  // the window is about to move from under the pointer
    for (const CapButton& button : kButtons) {
        if (button.region == region) (this->*button.act)();
    }
    return 1;
}

int PopupSkinEngine::OnSysKeyPress(KeyEvent* event) {
    return event->key == VK_MENU || SkinEngine::OnSysKeyPress(event);
}

int PopupSkinEngine::OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) {
    if (message == WM_NCCALCSIZE && lParam) {
        // The skin's border is the only one: the desktop's own would show as a line around video.
        RECT areas{};
        GetNcArea(kNcAll, &areas);
        RECT& rect = record_of<RECT>(lParam);
        rect = {rect.left + areas.left, rect.top + areas.top, rect.right - areas.right,
                rect.bottom - areas.bottom};
        return *result = 0, 1;
    }
    if (message == WM_SYSCOMMAND && wParam == SC_RESTORE && state_ == kShowMinimized)
        return ShowWnd(kShowNormal), *result = 0, 1;
    if (message == WM_CAPTURECHANGED && buttons_) {
        const CaptureChangedEvent event{CWnd::FromHandle(window_of(lParam))};
        buttons_->OnRgnCaptureChanged(&event);
    }
    return SkinEngine::OnPreWndMsg(message, wParam, lParam, result);
}

}  // namespace zn
