#include "platform/desktop/dialogs/plain_dialog.h"

#include "platform/desktop/classes/window_dc.h"

namespace platform {
namespace {

constexpr int kCrossCell = 24, kCross = 20, kCrossTop = 11;
constexpr int kCrossEdge = 7;  // from the edge of the cell to the lines of the cross
constexpr int kTitleTop = 4;
constexpr int kLabelHeight = 20;

}  // namespace

class PlainDialog::Cross : public NativeControl {
 public:
    Cross() : NativeControl(u"Close") {}

 private:
    void paint_event(HDC dc) override {
        fill_rect(dc, client(), look::kPanel);
        draw_symbol(dc, client(), u"close", kCross, is_pressed() ? look::kAccent : look::kMuted);
    }
    void press_event(POINT, uint32_t, bool) override { Invalidate(false); }
    void release_event(POINT at) override {
        Invalidate(false);
        if (contains(client(), at)) tell_parent(BN_CLICKED);
    }
};

PlainDialog::PlainDialog(const std::u16string& title, SIZE size, CWnd* parent)
    : title_(title), size_(size), cross_(std::make_unique<Cross>()) {
    InitModalIndirect({WS_POPUP | WS_CLIPCHILDREN}, parent);
    title_font_.Attach(create_font(u"Inter", 15, FW_MEDIUM));
    label_font_.Attach(create_font(u"Inter", 12));
    button_font_.Attach(create_font(u"Inter", 13, FW_MEDIUM));
}

PlainDialog::~PlainDialog() = default;

bool PlainDialog::OnInitDialog() {
    SetWindowText(title_);
    MoveWindow(CRect({}, size_));
    CenterWindow();
    const POINT corner{size_.cx - kMargin - kCrossCell + kCrossEdge, kCrossTop};
    cross_->Create(WS_VISIBLE, CRect(corner, {kCrossCell, kCrossCell}), this, IDCANCEL);
    return true;
}

void PlainDialog::add_button(PushButton& button, const char16_t* text, const RECT& rect,
                             uint32_t id) {
    button.Create(WS_VISIBLE | WS_TABSTOP, rect, this, id);
    button.SetWindowText(text);
    button.SetFont(button_font_);
}

Param PlainDialog::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_PAINT) return paint(CPaintDC(this)), 0;
    if (message == WM_NCHITTEST && screen_to_client(m_hWnd, point_of(lParam)).y < kTitleHeight)
        return HTCAPTION;
    return CDialog::DefWindowProc(message, wParam, lParam);
}

void PlainDialog::paint(HDC dc) const {
    const RECT all = client_rect(m_hWnd);
    fill_rect(dc, all, look::kPanel);
    Draw3dRect(dc, all, look::kFaint, look::kFaint);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look::kText);
    SelectObject(dc, title_font_);
    const RECT place{kMargin, kTitleTop, all.right - kMargin - kCrossCell, kTitleHeight};
    // Cuts a title that is too long at its beginning: such a title is a host's name, and its end
    // says whose host it is.
    std::u16string title = title_;
    while (title.size() > 1 && GetTextExtent(dc, title).cx > width_of(place))
        title = u"\u2026" + title.substr(2);
    DrawText(dc, title, place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    SelectObject(dc, default_font());
    paint_event(dc);
}

void PlainDialog::draw_label(HDC dc, const char16_t* text, const RECT& field) const {
    SelectObject(dc, label_font_);
    SetTextColor(dc, look::kMuted);
    DrawText(dc, text, {field.left, field.top - kLabelHeight, field.right, field.top}, 0);
    SelectObject(dc, default_font());
}

}  // namespace platform
