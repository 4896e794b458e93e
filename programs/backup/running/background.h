// Whatever may block runs here, one thing after the other: names of hosts, drives, discs. The
// console's own thread goes on with the outcome.
#pragma once

#include "common/sync/worker.h"
#include "gui/engine/application/wndless.h"

namespace zn {

class Background : public Wndless {
 public:
    using Then = std::function<void()>;

    Background() { Create(); }
    ~Background() override;

    // `work` runs on the thread, and what it answers on the caller's, unless this has gone by then.
    void Do(std::function<Then()> work);

    const MessageMap* GetMessageMap() const override;

 private:
    Param OnDone(Param then, Param);

    static constexpr size_t kMostWaiting = 1000;
    Worker thread_{kMostWaiting};
};

}  // namespace zn
