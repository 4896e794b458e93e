#include "gui/engine/frames/frame.h"

#include "common/xml/profile.h"
#include "gui/engine/application/win_app.h"
#include "gui/engine/core/children.h"
#include "gui/engine/docking/dock_file.h"
#include "gui/engine/docking/dock_split.h"
#include "gui/engine/engine.h"
#include "gui/engine/panels/panel.h"
#include "gui/res/res_mgr.h"

namespace zn {
namespace {

constexpr RECT kFirstRect{0, 0, 500, 400};  // until the skin says otherwise
constexpr char16_t kPresetRoot[] = u"frame";

// The text that a window's skin element gives it, or null.
const char16_t* skin_text_of(HWND window) {
    const SkinEngine* const engine = engine_of(window);
    const ResWrap* const element = engine ? engine->GetSkinDesc() : nullptr;
    if (auto* control = res_cast<ResControl>(element)) return LoadStringW(control->GetCaptionId());
    if (auto* panel = res_cast<ResPanel>(element)) return LoadStringW(panel->GetTitleId());
    if (auto* frame = res_cast<ResFrame>(element)) return LoadStringW(frame->GetTitleId());
    return nullptr;
}

void collect_windows_with_skin_text(HWND parent, std::vector<HWND>& windows) {
    for (const HWND window : child_windows(parent)) {
        const char16_t* const text = skin_text_of(window);
        if (text && window_title(window) == text) windows.push_back(window);
        collect_windows_with_skin_text(window, windows);
    }
}

}  // namespace

Frame::Frame(const char16_t* profile, const char16_t* frame) {
    SetClassName(u"ZNGUI_Frame");
    if (profile && frame) SkinEngine::LoadSkin(profile, frame);
}

void Frame::SetClassName(const char16_t* name) {
    if (!name) return;
    class_name_ = name;
    RegWndClass(name);
}

int Frame::Create() {
    if (tell_unread_skin_files() && !res_mgr().GetFrame(main_frame_name())) return 0;
    return CreateEx(0, class_name_.c_str(), nullptr, WS_POPUP | WS_SYSMENU | WS_THICKFRAME,
                    kFirstRect, nullptr, 0);
}

const MessageMap* Frame::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(),
                                {on_message(kMsgPanelClose, &Frame::OnMsgPanelClose)}};
    return &map;
}

void Frame::OnDraw(DrawEvent* event) {
    if (event->drawing) return event->drawing->Draw(IDDRI_BKGND, *event->dc, *event->rect);
    DrawRect(*event->dc, event->rect, GetDefBkgndColor());
}

Panel* Frame::GetWorkspace() const {
    return GetDockSplit() ? GetDockSplit()->GetWorkspace() : nullptr;
}

Param Frame::OnMsgPanelClose(Param id, Param) {
    OnPanelClose(id);
    return 0;
}

void Frame::OnPanelClose(uint32_t id) {
    if (GetDockSplit()) GetDockSplit()->ShowPanel(id, 0);
}

int Frame::SaveLayoutPreset(const char16_t* path) const {
    ProfileXml profile;
    if (!GetDockSplit() || profile.Open(path, 1) != kXmlDone) return 0;
    profile.Empty(1);
    write_skin_id(profile, kPresetRoot, GetWndId());
    return GetDockSplit()->SaveState(&profile);
}

int Frame::LoadLayoutPreset(const char16_t* path) {
    ProfileXml profile;
    return GetDockSplit() && profile.Open(path, 0) == kXmlDone &&
           read_skin_id(profile, kPresetRoot) == GetWndId() && GetDockSplit()->LoadState(&profile);
}

std::vector<std::u16string> Frame::GetLangList() {
    std::vector<std::u16string> names;
    for (int i = 0; i < res_mgr().GetLangCount(); ++i) names.push_back(res_mgr().GetLangName(i));
    return names;
}

const char16_t* Frame::GetCurLang() { return res_mgr().GetCurLang(); }

int Frame::ChangeLang(const char16_t* language) {
    std::vector<HWND> windows;
    collect_windows_with_skin_text(nullptr, windows);
    if (!language || !res_mgr().ChangeResLang(language)) return 0;
    for (const HWND window : windows) zn::SetWndText(window, skin_text_of(window));

    for (const HWND window : registered_panels()) {
        if (auto* panel = dynamic_cast<Panel*>(FromHandlePermanent(window))) panel->onChangeLang();
    }
    onChangedLang();
    for (const HWND window : child_windows(nullptr))
        redraw_window(window, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    return 1;
}

Frame* GetFrame() { return dynamic_cast<Frame*>(SkinEngine::main_frame()); }

void AppExit(int ask) {
    Frame* const frame = GetFrame();
    if (!GetApp() || !frame || (ask && !(GetApp()->IsAppExit() && frame->IsAppExit()))) return;
    frame->app_exit_ = true;
    frame->PostMsg(WM_CLOSE);
}

}  // namespace zn
