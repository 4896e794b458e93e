// An engine's life, its children, and the plain services of its window.
#include "gui/engine/core/skin_engine.h"

#include "gui/engine/core/engine_parts.h"
#include "gui/engine/exchange/clip_object.h"
#include "gui/engine/helpers/engines.h"
#include "gui/engine/helpers/windows.h"
#include "gui/engine/loaders/loaders.h"
#include "gui/engine/popups/drop_downs.h"
#include "gui/engine/popups/tool_tip_ctrl.h"
#include "gui/engine/vocabulary/skin_vocabulary.h"
#include "gui/res/res_mgr.h"
#include "platform/drawing/module/module.h"

namespace zn {
namespace {

SkinEngine* the_main_frame = nullptr;
std::u16string the_main_frame_name;

// Lets message maps and the driver of tests name controls by their skin names, from the moment this
// library is loaded.
[[maybe_unused]] const bool kNamesKnown = (set_control_names({Id, StrId}), true);

}  // namespace

SkinEngine::SkinEngine(uint32_t type) : parts_(new Parts), type_(type) {
    if (IsWndType(kWndFrame)) the_main_frame = this;
}

SkinEngine::~SkinEngine() {
    if (the_main_frame == this) the_main_frame = nullptr;
}

int SkinEngine::LoadSkin(const char16_t* profile, const char16_t* frame) {
    if (!profile || !frame) return 0;
    wake_pictures();  // Qt starts while the files are read
    SkinVocabularyTables();
    if (!res_mgr().Load(profile)) return 0;
    the_main_frame_name = frame;
    return 1;
}

const char16_t* SkinEngine::main_frame_name() { return the_main_frame_name.c_str(); }
SkinEngine* SkinEngine::main_frame() { return the_main_frame; }

uint32_t SkinEngine::GetWndId() const { return window_id(hwnd()); }
void SkinEngine::SetWndId(uint32_t id) { set_window_id(hwnd(), id); }

void SkinEngine::OnRelease(ReleaseEvent*) {
    const bool is_main_frame = the_main_frame == this;
    if (is_main_frame) close_drop_downs();
    RemAllWnd();
    parts_->rules.reset();
    RemAllDrawing();  // a drawing that other windows also use lives on
    parts_->fonts.reset();
    parts_->font.DeleteObject();
    parts_->nc_areas.clear();
    parts_->drop_target.reset();
    parts_->tips.reset();
    if (is_main_frame) SetDefFont(nullptr);
}

int SkinEngine::OnCmdRouting(uint32_t id, const CmdParam& param) {
    const auto alive = watch();
    if (Command::OnCmdRouting(id, param)) return 1;
    if (alive.expired()) return 0;
    const auto route = [&](SkinEngine& child) { return child.OnCmdRouting(id, param); };
    for (const HWND child : parts_->children.windows()) {
        if (zn::GetWndType(child) == kWndPanel && call_engine(child, route)) return 1;
    }
    return 0;
}

int SkinEngine::AddWnd(CWnd* window) { return parts_->children.add(window); }
int SkinEngine::RemWnd(ControlId id, int destroy) {
    return parts_->children.remove(id.number(), destroy);
}
void SkinEngine::RemAllWnd() { parts_->children.remove_all(); }

CWnd* SkinEngine::GetWndItem(ControlId id, int lookup) const {
    CWnd* const own = parts_->children.find(id.number());
    return own || !lookup || !window_ ? own : window_->GetDlgItem(id.number());
}

std::vector<CWnd*> SkinEngine::GetWndItems() const {
    std::vector<CWnd*> items;
    for (const HWND child : parts_->children.windows()) items.push_back(CWnd::FromHandle(child));
    return items;
}

int SkinEngine::GetChildWndText(ControlId id, WndTextTarget target) const {
    const CWnd* const child = GetWndItem(id);
    return child && zn::GetWndText(child->m_hWnd, target);
}

int SkinEngine::SetChildWndText(ControlId id, const WndText& text) {
    return zn::SetWndText(CWnd::handle_of(GetWndItem(id)), text);
}

int SkinEngine::IsFocus() const { return zn::IsFocus(hwnd()); }
int SkinEngine::IsStyle(uint32_t bits, int all) const { return zn::IsStyle(hwnd(), bits, all); }
int SkinEngine::IsExStyle(uint32_t bits, int all) const { return zn::IsExStyle(hwnd(), bits, all); }

int SkinEngine::EnableWnd(int enable) {
    return hwnd() && (enable == IsEnableWnd() || enable_window(hwnd(), enable));
}

int SkinEngine::ShowWnd(int show) {
    return hwnd() && (show == IsShowWnd() || show_window(hwnd(), show ? SW_SHOW : SW_HIDE));
}

uint32_t SkinEngine::StartTimer(uint32_t id, uint32_t period_ms) {
    return start_timer(hwnd(), id, period_ms) ? id : 0;
}

int SkinEngine::StopTimer(uint32_t id) { return stop_timer(hwnd(), id); }

Param SkinEngine::SendMsg(uint32_t message, Param wParam, Param lParam) const {
    return zn::SendMsg(hwnd(), message, wParam, lParam);
}

int SkinEngine::PostMsg(uint32_t message, Param wParam, Param lParam) const {
    return zn::PostMsg(hwnd(), message, wParam, lParam);
}

HWND SkinEngine::StartCapture() { return hwnd() ? set_capture_window(hwnd()) : nullptr; }

void SkinEngine::StopCapture() {
    if (capture_window() == hwnd()) set_capture_window(nullptr);
}

int SkinEngine::GetMinMaxSize(SIZE* least, SIZE* most) const {
    if (!hwnd() || (!least && !most)) return 0;
    MINMAXINFO limits{};
    SendMsg(WM_GETMINMAXINFO, 0, as_param(&limits));
    if (least) *least = {limits.ptMinTrackSize.x, limits.ptMinTrackSize.y};
    if (most) *most = {limits.ptMaxSize.x, limits.ptMaxSize.y};
    return 1;
}

int SkinEngine::PostParentCmd(const CmdEvent* event) {
    return zn::PostMsg(parent_or_owner(hwnd()), WM_COMMAND, make_param(event->id, event->code),
                       as_param(event->control));
}

int SkinEngine::SendParentCmd(const CmdEvent* event) {
    const HWND parent = parent_or_owner(hwnd());
    return parent && !send_message(parent, WM_COMMAND, make_param(event->id, event->code),
                                   as_param(event->control));
}

int SkinEngine::SendParentNotify(NotifyEvent* event) {
    const HWND parent = parent_or_owner(hwnd());
    if (parent) event->result = send_message(parent, WM_NOTIFY, event->id, as_param(event->header));
    return parent != nullptr;
}

int SkinEngine::EnableToolTip(int on) {
    SkinEngine* const parent = engine_of(parent_or_owner(hwnd()));
    if (!parent) return 0;
    std::shared_ptr<ToolTipCtrl>& tips = parent->parts_->tips;
    if (!on) {
        tips.reset();
    } else if (!tips) {
        tips = std::make_shared<ToolTipCtrl>();
        tips->Create(parent->GetWnd());
    }
    return 1;
}

ToolTipCtrl* SkinEngine::GetToolTipCtrl() const {
    const SkinEngine* const parent = engine_of(parent_or_owner(hwnd()));
    return parent ? parent->parts_->tips.get() : nullptr;
}

int SkinEngine::OnPreTransMsg(MSG* message) {
    if (const auto tips = parts_->tips) tips->RelayEvent(message);
    return 0;
}

void SkinEngine::EnableDropTarget(int enable) {
    if (!enable) return parts_->drop_target.reset();
    if (IsDropTarget() || !hwnd()) return;
    const auto target = std::make_shared<SkinDropTarget>();
    if (target->Register(window_)) parts_->drop_target = target;
}

int SkinEngine::IsDropTarget() const { return parts_->drop_target != nullptr; }

}  // namespace zn
