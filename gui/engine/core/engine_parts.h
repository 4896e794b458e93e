// The data of an engine. Only the engine's own files include this header.
#pragma once

#include "gui/engine/core/children.h"
#include "gui/engine/core/skin_engine.h"
#include "gui/engine/drawings/caches.h"
#include "gui/engine/drawings/fonts.h"

namespace zn {

class SkinDropTarget;

struct SkinEngine::Parts {
    std::shared_ptr<RszRule> rules;
    std::map<std::pair<uint32_t, uint32_t>, DrawingUse> drawings;  // by type and slot
    CFont font;
    std::unique_ptr<FontSet> fonts;
    std::map<uint32_t, RECT> nc_areas;
    bool drawing_under_child = false;

    std::shared_ptr<SkinDropTarget> drop_target;
    std::shared_ptr<ToolTipCtrl> tips;  // of its children
    Children children;
};

}  // namespace zn
