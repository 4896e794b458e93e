#include "programs/backup/running/notices.h"

#include <utility>

#include "common/diagnostics/debug_output.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/desktop/host/host.h"

namespace zn {
namespace {

constexpr uint32_t kMsgShow = 11024;

}  // namespace

Notices::~Notices() {
    next_.clear();
    if (owner_) owner_->DestroyWindow();
}

void Notices::Tell(const std::u16string& text) {
    ZnTrace(u"%s\n", text.c_str());
    if (!platform::desktop::is_watched()) return;
    next_ = text;
    if (owner_) {
        owner_->DestroyWindow();
    } else {
        PostMsg(kMsgShow);
    }
}

void Notices::OnShow() {
    const auto alive = life();
    while (*alive && !owner_ && !next_.empty()) {
        const std::u16string text = std::exchange(next_, {});
        Wndless owner;
        owner.Create();
        owner_ = &owner;
        zn::MsgBox(owner.m_hWnd, text.c_str(), LoadStringW(u"IDS_WARNING"), MB_ICONWARNING);
        if (*alive) owner_ = nullptr;
    }
}

const MessageMap* Notices::GetMessageMap() const {
    static const MessageMap map{Wndless::GetMessageMap(), {on_message(kMsgShow, &Notices::OnShow)}};
    return &map;
}

}  // namespace zn
