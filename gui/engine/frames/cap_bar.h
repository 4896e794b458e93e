// Where the parts of a caption bar lie, and which part of a window's edge a point is on.
#pragma once

#include <memory>
#include <string>

#include "gui/engine/layout/rule.h"

namespace zn {

struct CapBarInfo {
    // A part with an empty rule is absent.
    struct Part {
        RcRule rule;
        RECT rect{};  // from the window's corner
        bool exists() const { return !rule.IsEmpty(); }
    };

    void OnSize(const RECT& bar);

    int height = 0;
    // The title and the subtitle have a background each, side by side. These rules give each
    // background a position. The background with the larger position is on the right: it begins at
    // its position, and the other one ends there.
    Rule title_img_split, subtitle_img_split;
    RECT title_img{}, subtitle_img{};
    Part icon, title, subtitle, min_btn, max_btn, cls_btn;
    std::u16string subtitle_text;
};

// Null when the skin has none of that name.
std::unique_ptr<CapBarInfo> LoadCapBarInfo(const char16_t* name);

// `point` is relative to the top left corner of the window. Returns HTLEFT to HTBOTTOMRIGHT when it
// lies on an edge, otherwise HTNOWHERE.
int sizing_edge_at(POINT point, SIZE window, const RECT& border);

}  // namespace zn
