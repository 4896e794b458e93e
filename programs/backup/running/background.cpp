#include "programs/backup/running/background.h"

#include "platform/windows/message.h"

namespace zn {
namespace {

constexpr uint32_t kMsgDone = 11024;

}  // namespace

Background::~Background() { thread_.Stop(); }

void Background::Do(std::function<Then()> work) {
    thread_.Post([window = m_hWnd, work = std::move(work)] {
        const auto drop = [](Param then, Param) { delete reinterpret_cast<Then*>(then); };
        auto then = std::make_unique<Then>(work());
        if (platform::post_message(window, kMsgDone, as_param(then.get()), 0, drop)) then.release();
    });
}

Param Background::OnDone(Param then, Param) {
    const std::unique_ptr<Then> go_on(reinterpret_cast<Then*>(then));
    if (*go_on) (*go_on)();
    return 0;
}

const MessageMap* Background::GetMessageMap() const {
    static const MessageMap map{Wndless::GetMessageMap(),
                                {on_message(kMsgDone, &Background::OnDone)}};
    return &map;
}

}  // namespace zn
