// The engine of a panel: builds its controls, groups and inner panels from its skin element.
#pragma once

#include "gui/engine/frames/popup_skin_engine.h"

namespace zn {

class ResControl;
class ResPanel;

class PanelSkinEngine : public PopupSkinEngine {
 public:
    ~PanelSkinEngine() override;

    // Makes a control of the skin in this panel, and adds its layout rule to the panel's rule
    // set. 0 when the control cannot be made, or is there already.
    int CreateCtrl(const ResControl* element);
    int CreateCtrl(ControlId id);

    void SetCtrlGroup(std::unique_ptr<CtrlGroup> groups);
    CtrlGroup* GetCtrlGroup() const override { return groups_.get(); }
    // The control that was chosen last in the group of `member`, or 0.
    uint32_t GetCurGroupCtrl(ControlId member) const;

    using PopupSkinEngine::LoadSkin;
    void LoadSkin() override;
    void OnInit(InitEvent* event) override;  // also calls LoadSkin
    void OnRelease(ReleaseEvent* event) override;

 protected:
    PanelSkinEngine();
    // The element that the panel was given, otherwise the element of its id; null when the skin has
    // none.
    const ResPanel* panel_element() const;

 private:
    void load_groups(const ResPanel& element);
    void load_inner_panels(const ResPanel& element);

    std::unique_ptr<CtrlGroup> groups_;
};

// The element of a panel's name, or null.
const ResPanel* find_panel_element(const char16_t* name);

// Makes a panel by the main frame's factory, and creates its window, hidden, as a registered child
// of `parent`. Without `element`, the panel is built from the skin's element with the panel's name.
// Null when the id is taken, or the panel cannot be made.
Panel* add_child_panel(SkinEngine& parent, ControlId id, const ResPanel* element = nullptr);

}  // namespace zn
