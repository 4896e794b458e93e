// The rule set of a frame. SetOffset() sets margins in which no dock is placed. Other items are
// placed in the whole client area.
#pragma once

#include "gui/engine/docking/dock_layout.h"
#include "gui/engine/layout/rsz_rule.h"

namespace zn {

class RszDockRule : public RszRule {
 public:
    DockLayout& docks() { return docks_; }

    std::vector<RszState> Arrange(SIZE client) override;
    void RecalcLayout(int verify) override;
    void RemAllRule() override;

 private:
    std::vector<uint32_t> flicker_free_windows() const override;

    DockLayout docks_;
};

}  // namespace zn
