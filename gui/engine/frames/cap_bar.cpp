#include "gui/engine/frames/cap_bar.h"

#include <algorithm>

#include "gui/engine/loaders/loaders.h"
#include "gui/res/res_mgr.h"

namespace zn {

void CapBarInfo::OnSize(const RECT& bar) {
    for (Part* part : {&icon, &title, &subtitle, &min_btn, &max_btn, &cls_btn})
        part->rect = RcRuleToRect(part->rule, bar);

    const int title_at = title_img_split.GetBasisValue(width_of(bar));
    const int subtitle_at = subtitle_img_split.GetBasisValue(width_of(bar));
    const int split = std::max({title_at, subtitle_at, bar.left});
    title_img = subtitle_img = bar;
    if (title_at < subtitle_at) {
        title_img.right = subtitle_img.left = split;
    } else {
        subtitle_img.right = title_img.left = split;
    }
}

std::unique_ptr<CapBarInfo> LoadCapBarInfo(const char16_t* name) {
    const ResCapbar* const element = name ? res_mgr().GetCapbar(name) : nullptr;
    if (!element) return nullptr;
    auto bar = std::make_unique<CapBarInfo>();
    bar->height = element->GetHeight();
    bar->title_img_split = element->GetTitleImgRsz();
    bar->subtitle_img_split = element->GetSubtitleImgRsz();
    bar->icon.rule = element->GetIconRsz();
    bar->title.rule = element->GetTitleRsz();
    bar->subtitle.rule = element->GetSubtitleRsz();
    bar->min_btn.rule = element->GetMinBtnRsz();
    bar->max_btn.rule = element->GetMaxBtnRsz();
    bar->cls_btn.rule = element->GetCloseBtnRsz();
    return bar;
}

int sizing_edge_at(POINT point, SIZE window, const RECT& border) {
    constexpr int kCorner = 12;
    if (!contains({0, 0, window.cx, window.cy}, point)) return HTNOWHERE;
    const bool left = point.x < kCorner, right = point.x >= window.cx - kCorner;
    if (point.y < kCorner && (left || right)) return left ? HTTOPLEFT : HTTOPRIGHT;
    if (point.y >= window.cy - kCorner && (left || right))
        return left ? HTBOTTOMLEFT : HTBOTTOMRIGHT;
    if (point.x < border.left) return HTLEFT;
    if (point.y < border.top) return HTTOP;
    if (point.x >= window.cx - border.right) return HTRIGHT;
    return point.y >= window.cy - border.bottom ? HTBOTTOM : HTNOWHERE;
}

}  // namespace zn
