#include "programs/backup/running/background.h"

#include <thread>

#include "platform/kernel/make_thread.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

constexpr uint32_t kMsgDone = 11024;
constexpr int kMostAside = 100;
constexpr std::chrono::seconds kPatienceAtEnd(3);

void do_and_tell(HWND window, const std::function<Background::Then()>& work) {
    using Then = Background::Then;
    const auto drop = [](Param then, Param) { delete reinterpret_cast<Then*>(then); };
    auto then = std::make_unique<Then>(work());
    if (platform::post_message(window, kMsgDone, as_param(then.get()), 0, drop)) then.release();
}

}  // namespace

// The threads that work aside. They may outlive the console's window.
struct Background::Crowd {
    std::mutex mutex;
    std::condition_variable changed;
    int count = 0;
};

Background::Background() : aside_(std::make_shared<Crowd>()) { Create(); }

// Doesn't wait long for threads that hang. They end with the program.
Background::~Background() {
    thread_.Stop();
    std::unique_lock lock(aside_->mutex);
    aside_->changed.wait_for(lock, kPatienceAtEnd, [&] { return aside_->count == 0; });
}

void Background::Do(std::function<Then()> work) {
    thread_.Post([window = m_hWnd, work = std::move(work)] { do_and_tell(window, work); });
}

void Background::Aside(std::function<Then()> work) {
    const std::lock_guard guard(aside_->mutex);
    if (aside_->count >= kMostAside) return;
    std::thread thread;
    if (!platform::make_thread(thread,
                               [crowd = aside_, window = m_hWnd, work = std::move(work)]() mutable {
                                   do_and_tell(window, work);
                                   work = nullptr;
                                   const std::lock_guard guard(crowd->mutex);
                                   --crowd->count;
                                   crowd->changed.notify_all();
                               }))
        return;
    ++aside_->count;
    thread.detach();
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
