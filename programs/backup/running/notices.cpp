#include "programs/backup/running/notices.h"

#include <utility>

#include "common/diagnostics/debug_output.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/desktop/host/host.h"

namespace zn {
namespace {

constexpr uint32_t kMsgShow = 11024;
constexpr char16_t kBetween[] = u"\n\n";
constexpr size_t kMost = 2000;

}  // namespace

Notices::~Notices() {
    has_news_ = false;
    if (owner_) owner_->DestroyWindow();
}

void Notices::Tell(const std::u16string& text) {
    ZnTrace(u"%s\n", text.c_str());
    if (!platform::desktop::is_watched()) return;
    if (unread_.find(text) == unread_.npos)
        unread_ = text + (unread_.empty() ? u"" : kBetween + unread_);
    // Drops the oldest messages when nobody has looked for days.
    while (unread_.size() > kMost && unread_.rfind(kBetween) != unread_.npos)
        unread_.resize(unread_.rfind(kBetween));
    has_news_ = true;
    if (owner_) {
        owner_->DestroyWindow();
    } else {
        PostMsg(kMsgShow);
    }
}

void Notices::OnShow() {
    const auto alive = life();
    while (*alive && !owner_ && std::exchange(has_news_, false)) {
        Wndless owner;
        owner.Create();
        owner_ = &owner;
        zn::MsgBox(owner.m_hWnd, unread_.c_str(), LoadStringW(u"IDS_WARNING"), MB_ICONWARNING);
        if (!*alive) return;
        owner_ = nullptr;
        if (!has_news_) unread_.clear();
    }
}

const MessageMap* Notices::GetMessageMap() const {
    static const MessageMap map{Wndless::GetMessageMap(), {on_message(kMsgShow, &Notices::OnShow)}};
    return &map;
}

}  // namespace zn
