// Runs on other threads whatever may block. One thread does the work on the list of jobs and on
// host names. Each look at a drive has a thread of its own, because a network folder may hang for
// ever. The console's own thread goes on with the outcome.
#pragma once

#include <memory>

#include "common/sync/worker.h"
#include "gui/engine/application/wndless.h"

namespace zn {

class Background : public Wndless {
 public:
    using Then = std::function<void()>;

    Background();
    ~Background() override;

    // Runs `work` on the thread for the list and host names. Then runs the function that `work` has
    // returned on the console's own thread, unless this object has gone by then.
    void Do(std::function<Then()> work);

    // The same on a thread of its own. Does nothing while a hundred of these hang.
    void Aside(std::function<Then()> work);

    const MessageMap* GetMessageMap() const override;

 private:
    Param OnDone(Param then, Param);

    struct Crowd;

    static constexpr size_t kMostWaiting = 1000;
    const std::shared_ptr<Crowd> aside_;
    Worker thread_{kMostWaiting};
};

}  // namespace zn
