#include "gui/engine/panels/panel_skin_engine.h"

#include "gui/engine/core/children.h"
#include "gui/engine/engine.h"
#include "gui/engine/frames/frame.h"
#include "gui/engine/input/ctrl_group.h"
#include "gui/engine/layout/rsz_rule.h"
#include "gui/engine/panels/control_table.h"
#include "gui/engine/panels/panel.h"
#include "gui/res/res_mgr.h"

namespace zn {

const ResPanel* find_panel_element(const char16_t* name) {
    uint32_t id = 0;
    const ResWrap* registered = nullptr;
    if (!Id(name, id, registered)) return nullptr;
    const ResPanel* const element = res_cast<ResPanel>(registered);
    return element ? element : res_mgr().GetPanel(name);
}

Panel* GetPanel(ControlId id) { return dynamic_cast<Panel*>(registered_panel(id.number())); }

Panel* NewPanel(ControlId id) {
    const char16_t* const name = StrId(id.number());
    Panel* const panel = name && GetFrame() ? GetFrame()->OnNewPanel(name) : nullptr;
    if (panel) panel->SetSkinDesc(find_panel_element(name));
    return panel;
}

Panel* add_child_panel(SkinEngine& parent, ControlId id, const ResPanel* element) {
    if (!parent.hwnd() || parent.IsExistWnd(id)) return nullptr;
    std::unique_ptr<Panel> panel(NewPanel(id));
    if (!panel) return nullptr;
    if (element) panel->SetSkinDesc(element);
    if (!panel->Create(parent.GetWnd(), id) || !parent.AddWnd(panel.get())) return nullptr;
    panel->SetAutoDelete(0);  // its parent deletes it
    return panel.release();
}

PanelSkinEngine::PanelSkinEngine() : PopupSkinEngine(kWndPanel) {}
PanelSkinEngine::~PanelSkinEngine() = default;

void PanelSkinEngine::OnInit(InitEvent* event) {
    PopupSkinEngine::OnInit(event);
    LoadSkin();
}

void PanelSkinEngine::OnRelease(ReleaseEvent* event) {
    groups_.reset();
    PopupSkinEngine::OnRelease(event);
}

const ResPanel* PanelSkinEngine::panel_element() const {
    const ResPanel* const given = res_cast<ResPanel>(GetSkinDesc());
    return given ? given : find_panel_element(StrId(GetWndId()));
}

void PanelSkinEngine::LoadSkin() {
    const ResPanel* const element = panel_element();
    if (!element || !GetRszRule()) return;
    SetSkinDesc(element);
    load_look(*element);
    LoadDrawing(element->GetScrlDrId(), kDrawScrlBar);
    for (const ResControl* control : element->GetChildCtrlList()) CreateCtrl(control);
    load_groups(*element);
    load_inner_panels(*element);

    ResRcRule rule;
    if (IsStyle(WS_POPUP) && element->GetRsz(rule)) take_size(rule);
    RecalcNc();
}

void PanelSkinEngine::load_groups(const ResPanel& element) {
    auto groups = std::make_unique<CtrlGroup>();
    for (const ResCtrlGroup* group : element.GetChildCtrlGroupList()) {
        if (!group->GetId()) continue;
        const int index = groups->AddGroup();
        for (const std::u16string& name : group->GetRefId())
            groups->AddGroupCtrl(index, Id(name.c_str()));
    }
    if (groups->GetGroupCount() > 0) SetCtrlGroup(std::move(groups));

    for (const ResRszGroup* group : element.GetChildRszGroupList()) {
        std::vector<uint32_t> ids;
        for (const std::u16string& name : group->GetRszIdList()) ids.push_back(Id(name.c_str()));
        if (!group->GetId() || ids.empty()) continue;
        GetRszRule()->AddRule(ids.data(), ids.size(), group->GetRszRule(), group->GetAlign(),
                              group->GetInterval(), group->GetItemSize());
    }
}

void PanelSkinEngine::load_inner_panels(const ResPanel& element) {
    for (const ResPanel* inner : element.GetChildPanelList()) {
        const uint32_t id = Id(inner->GetId());
        Panel* const panel = add_child_panel(*this, id, inner);
        if (!panel) continue;
        panel->ShowWindow(SW_SHOW);
        if (ResRcRule rule; inner->GetRsz(rule)) GetRszRule()->AddRule(id, rule);
    }
}

int PanelSkinEngine::CreateCtrl(ControlId id) {
    const char16_t* const name = StrId(id.number());
    return CreateCtrl(name ? res_mgr().GetControl(name) : nullptr);
}

int PanelSkinEngine::CreateCtrl(const ResControl* element) {
    const uint32_t id = element ? Id(element->GetId()) : 0;
    if (!id || !GetRszRule() || IsExistWnd(id)) return 0;
    const uint32_t type = element->GetCtrlType();
    CWnd* const supplied = GetFrame() ? GetFrame()->OnNewCtrl(element->GetId(), type) : nullptr;
    CWnd* control = create_control(*element, GetWnd(), supplied);
    if (!control && !supplied) control = OnCreateUnknownWnd(id, type);
    if (!CWnd::handle_of(control)) return 0;

    if (const char16_t* caption = LoadStringW(element->GetCaptionId()))
        control->SetWindowText(caption);
    GetRszRule()->AddRule(id, element->GetRsz());
    AddWnd(control);
    OnWndInit(control, type);
    return 1;
}

void PanelSkinEngine::SetCtrlGroup(std::unique_ptr<CtrlGroup> groups) {
    groups_ = std::move(groups);
}

uint32_t PanelSkinEngine::GetCurGroupCtrl(ControlId member) const {
    return groups_ ? groups_->GetGroupOldCtrl(groups_->GetGroup(member.number())) : 0;
}

}  // namespace zn
