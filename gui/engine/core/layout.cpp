// How an engine uses the rules that place its children.
#include "gui/engine/core/engine_parts.h"
#include "gui/engine/helpers/engines.h"
#include "gui/engine/layout/rsz_rule.h"
#include "gui/engine/loaders/loaders.h"
#include "gui/res/res_mgr.h"

namespace zn {
namespace {

// Several panels may use the same name, so the element that the window was made from wins over a
// search by name.
const ResWrap* element_of(HWND child, uint32_t id) {
    const SkinEngine* const engine = engine_of(child);
    if (engine && engine->GetSkinDesc()) return engine->GetSkinDesc();
    const char16_t* name = nullptr;
    const ResWrap* element = nullptr;
    if (!StrId(id, name, element) || element) return element;
    const uint32_t type = GetWndType(child);
    return !type ? nullptr
                 : res_mgr().find(type & kWndFrame   ? kResFrame
                                  : type & kWndPanel ? kResPanel
                                                     : kResControl,
                                  name);
}

}  // namespace

std::unique_ptr<RszRule> SkinEngine::MakeRszRule() { return std::make_unique<RszRule>(); }
RszRule* SkinEngine::GetRszRule() const { return parts_->rules.get(); }

void SkinEngine::OnInit(InitEvent*) {
    parts_->rules = MakeRszRule();
    parts_->rules->SetMainWnd(window_);
}

void SkinEngine::OnSize(SizeEvent*) {
    if (const auto rules = parts_->rules) rules->OnSize();
}

void SkinEngine::OnClipping(ClippingEvent* event) {
    if (parts_->rules) parts_->rules->OnClipping(event->dc);
}

void SkinEngine::RecalcLayout(uint32_t flags, int argument) {
    if (const auto rules = parts_->rules; rules && flags) rules->RecalcLayout(argument);
}

int SkinEngine::AddRszRule(ControlId id, const RcRule& rule, int flicker_free) {
    RcRule chosen = rule;
    if (chosen.IsNull() && chosen != kFillRule) GetResRszRule(id, chosen);
    return parts_->rules && parts_->rules->AddRule(id.number(), chosen, flicker_free) != -1;
}

int SkinEngine::AddRszRule(const uint32_t* ids, int count, const RcRule& rule, int horizontal,
                           uint32_t interval, uint32_t item_size, const RcRule& margin,
                           int flicker_free) {
    return parts_->rules && parts_->rules->AddRule(ids, count, rule, horizontal, interval,
                                                   item_size, margin, flicker_free) != -1;
}

int SkinEngine::GetRszRule(ControlId id, RcRule& rule) const {
    const auto* const item =
        parts_->rules ? parts_->rules->GetRszItemFromWndId(id.number()) : nullptr;
    if (item) rule = item->GetRule();
    return item != nullptr;
}

int SkinEngine::SetRszRule(ControlId id, const RcRule& rule) {
    auto* const item = parts_->rules ? parts_->rules->GetRszItemFromWndId(id.number()) : nullptr;
    if (item) item->SetRule(rule);
    return item != nullptr;
}

int SkinEngine::RemRszRule(ControlId id) {
    return parts_->rules && parts_->rules->RemWnd(id.number());
}

void SkinEngine::RemAllRszRule() {
    if (parts_->rules) parts_->rules->RemAllRule();
}

int SkinEngine::GetResRszRule(ControlId id, RcRule& rule) const {
    const CWnd* const child = GetWndItem(id);
    const ResWrap* const element = child ? element_of(child->m_hWnd, id.number()) : nullptr;
    if (const auto* control = res_cast<ResControl>(element)) return rule = control->GetRsz(), 1;
    if (const auto* frame = res_cast<ResFrame>(element)) return rule = frame->GetRsz(), 1;
    const auto* const panel = res_cast<ResPanel>(element);
    if (ResRcRule own; panel && panel->GetRsz(own)) rule = own;
    return panel != nullptr;
}

}  // namespace zn
