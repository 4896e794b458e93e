#include "gui/engine/dialogs/print_panel.h"

#include <algorithm>

#include "gui/engine/drawings/fonts.h"
#include "platform/desktop/classes/window_dc.h"

namespace zn {
namespace {

constexpr int kPointsAnInch = 72;

}  // namespace

const MessageMap* PrintPanel::GetMessageMap() const {
    static const MessageMap map{CPrintDialog::GetMessageMap(),
                                {on_message(WM_DESTROY, &PrintPanel::OnDestroy)}};
    return &map;
}

bool PrintPanel::OnInitDialog() {
    const bool first_focus = CPrintDialog::OnInitDialog();
    InitEvent event;
    OnInit(&event);
    return first_focus;
}

Param PrintPanel::OnDestroy(Param wParam, Param lParam) {
    ReleaseEvent event;
    OnRelease(&event);
    return DefWindowProc(WM_DESTROY, wParam, lParam);
}

void PrintPanel::SetDocName(const char16_t* name) {
    if (name) doc_name_ = name;
}

int PrintPanel::Print() {
    CDC* const dc = CDC::FromHandle(GetPrinterDC());
    if (!dc) return 0;
    tagPrintInfo info{this};
    info.scale_x = 1.0f * dc->GetDeviceCaps(HORZRES) / system_metric(SM_CXSCREEN);
    info.scale_y = 1.0f * dc->GetDeviceCaps(VERTRES) / system_metric(SM_CYSCREEN);
    info.scale = std::min(info.scale_x, info.scale_y);

    const bool sound = !OnBeginPrint(dc, &info) || print_document(*dc, info);
    OnEndPrint(dc, &info);
    return sound;
}

bool PrintPanel::print_document(CDC& dc, tagPrintInfo& info) {
    if (!dc.StartDoc(doc_name_.c_str())) return false;
    bool sound = true, more = true;
    for (info.current_page = 0; sound && more && info.current_page < info.page_count;
         ++info.current_page) {
        sound = dc.StartPage();
        if (!sound) break;
        OnBeginPagePrint(&dc, &info);
        more = OnPagePrint(&dc, &info);
        OnEndPagePrint(&dc, &info);
        sound = dc.EndPage();
    }
    return dc.EndDoc() && sound;
}

HFONT PrintPanel::CreateFontW(CDC* dc, const char16_t* face, int size, int bold, int italic) {
    if (!dc || !face || size < 0) return nullptr;
    if (size == 0) {
        const CClientDC screen(nullptr);
        TEXTMETRICW metrics{};
        screen.GetTextMetrics(&metrics);
        size = MulDiv(metrics.tmHeight - metrics.tmInternalLeading, kPointsAnInch,
                      screen.GetDeviceCaps(LOGPIXELSY));
    }
    return zn::CreateFontW(face, -MulDiv(size, dc->GetDeviceCaps(LOGPIXELSY), kPointsAnInch), bold,
                           italic);
}

int PrintPanel::GetCharHeight(CDC* dc) { return dc ? dc->GetTextExtent(u"Ag").cy : 0; }

int PrintPanel::GetCharWidthW(CDC* dc, const char16_t* text) {
    return dc && text ? dc->GetTextExtent(text).cx : 0;
}

int PrintPanel::DrawDibImage(CDC* dc, const RECT& target, const void* bits, int width, int height) {
    if (!dc || !bits || width <= 0 || height <= 0 || is_empty(target)) return 0;
    BITMAPINFO info{};
    info.bmiHeader.biSize = sizeof info.bmiHeader;
    info.bmiHeader.biWidth = width;
    info.bmiHeader.biHeight = height;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 24;
    return StretchDIBits(*dc, target, bits, &info);
}

}  // namespace zn
