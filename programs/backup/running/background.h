// Whatever may block runs here: the list of jobs and names of hosts one after the other, and each
// look at a drive for itself, since a network folder may hang for ever. The console's own thread
// goes on with the outcome.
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

    // `work` runs on the thread, and what it answers on the caller's, unless this has gone by then.
    void Do(std::function<Then()> work);

    // The same on a thread of its own. Nothing happens while a hundred of them hang.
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
