#include "programs/playback/search/workers/worker.h"

#include <utility>

namespace zn {

void QryWorker::Start() {
    if (std::exchange(running_, true)) return;
    listener_.OnSearchStarted();
    Run();
}

void QryWorker::Stop(const char16_t* text_id) {
    if (!std::exchange(running_, false)) return;
    OnStop();
    listener_.OnSearchFinished(text_id);
}

}  // namespace zn
