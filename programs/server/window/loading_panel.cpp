#include "programs/server/window/loading_panel.h"

namespace zn {
namespace {

constexpr uint32_t kDotTimer = 16384, kDotPeriodMs = 300;
constexpr size_t kMostDots = 9;

}  // namespace

void SvrDbLoadingPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    SetResizing(0);
    StartTimer(kDotTimer, kDotPeriodMs);
}

int SvrDbLoadingPanel::OnTimer(TimerEvent* event) {
    if (event->id != kDotTimer) return Panel::OnTimer(event);
    dots_ = (dots_ + 1) % (kMostDots + 1);
    const char16_t* const text = text_.empty() ? LoadStringW(u"IDS_DBLOADING") : text_.c_str();
    SetChildWndText(u"IDC_SVR_DBLOADING", format(u"%s%s", text, std::u16string(dots_, u'.')));
    return 1;
}

}  // namespace zn
