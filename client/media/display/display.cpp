// The display's life, its window and its events.
#include "client/media/display/display_impl.h"
#include "platform/desktop/tree/windows.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

constexpr int32_t kErrorNoVideoPort = -1;

}  // namespace

bool MdDispImpl::send(MdDisp::EvtType kind, Param first, Param second) {
    const auto message = messages.find(kind);
    if (message == messages.end()) return false;
    platform::send_message(event_window, message->second, first, second);
    return true;
}

void MdDispImpl::tell_shown_cameras(MdsMap before) {
    MdsPair change{std::move(before), shown_cameras()};
    if (ExclusiveMds(change.hidden, change.shown)) send_record(MdDisp::kEvtShownCameras, change);
}

void MdDispImpl::tell_selection(std::set<int> before, std::set<int> now) {
    if (before.empty()) before = {-1};
    if (now.empty()) now = {-1};
    send_record(MdDisp::kEvtSelection, SelChgInfo{before, now});
}

MdDisp::MdDisp() : impl_(std::make_unique<MdDispImpl>()) {}
MdDisp::~MdDisp() = default;

int MdDisp::Create(int mode) {
    if (mode == kModeLast) mode = impl_->last_mode;
    if (mode == kModeVideoPort && !IsLocalVer()) return 0;
    if (IsCreated()) return 1;
    if (mode < kModeOverlay || mode > kModeNoDrawing) return 0;
    if (mode == kModeVideoPort) {
        impl_->last_error = kErrorNoVideoPort;
        Destroy();
        return 0;
    }
    {
        const CsGuard guard(impl_->lock);
        impl_->last_error = 0;
        impl_->mode = impl_->last_mode = mode;
        impl_->redraw_all();
    }
    impl_->send(kEvtMode, mode);
    return 1;
}

void MdDisp::Destroy() {
    {
        const CsGuard guard(impl_->lock);
        impl_->mode = kModeNone;
    }
    impl_->send(kEvtMode, kModeNone);
}

int MdDisp::ChangeDispMode(int mode) {
    if (mode == kModeVideoPort) return 0;
    if (IsCreated() && mode == impl_->mode) return 1;
    Destroy();
    return Create(mode);
}

int MdDisp::IsCreated() const { return impl_->mode != kModeNone; }
int MdDisp::GetDispMode() const { return impl_->mode == kModeNoDrawing ? kModeNone : impl_->mode; }
int32_t MdDisp::GetLastError() const { return impl_->last_error; }

void MdDisp::SetDispWnd(platform::HWND window) {
    const CsGuard guard(impl_->lock);
    if (window == impl_->window) return;
    impl_->window = window;
    impl_->origin = platform::client_to_screen(window, POINT{});
    impl_->redraw_all();
}

platform::HWND MdDisp::GetDispWnd() const { return impl_->window; }

void MdDisp::SetDispRect(const RECT& on_screen) {
    const CsGuard guard(impl_->lock);
    const POINT origin = platform::client_to_screen(impl_->window, POINT{});
    if (on_screen == impl_->rect && origin == impl_->origin) return;
    impl_->rect = on_screen;
    impl_->origin = origin;
    impl_->redraw_all();
}

void MdDisp::GetDispRect(RECT& on_screen) const { on_screen = impl_->rect; }

void MdDisp::SetEvtWnd(platform::HWND window) {
    const CsGuard guard(impl_->lock);
    impl_->event_window = window;
}

void MdDisp::SetEvt(int kind, uint32_t message) {
    const CsGuard guard(impl_->lock);
    impl_->messages.erase(kind);
    if (message) impl_->messages[kind] = message;
}

void MdDisp::SetLocalProcId(int32_t process) { impl_->local_process = process; }
int32_t MdDisp::GetLocalProcId() const { return impl_->local_process; }

}  // namespace zn
