// Which worker does which search, on the current recorder.
#pragma once

#include "programs/playback/search/workers/worker.h"

namespace zn {

std::unique_ptr<QryWorker> make_worker(QryListener& listener,
                                       std::shared_ptr<const QryOpt> options);
// Takes the place of a search while its timeline is on its way, so that the user can stop the wait
// like a search.
std::unique_ptr<QryWorker> make_timeline_waiter(QryListener& listener,
                                                std::shared_ptr<const QryOpt> options);

// Makes the playback process hand over the picture of `item` instead of showing it. False when it
// cannot.
bool fetch_picture(uint64_t cameras, const QryGotoItem& item);

}  // namespace zn
