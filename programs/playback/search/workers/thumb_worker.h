// Fetches pictures one after the other: one for each interval, or the first of each event. Each
// item gives exactly one result, without a picture where the recorder has none that fits.
#pragma once

#include <functional>

#include "programs/playback/search/workers/worker.h"

namespace zn {

class QryThumbWorker : public QryWorker {
 public:
    // Asks the recorder for the picture; false when it can't be asked. OnStopped() is called once
    // the recorder has answered, with a picture or without.
    using GoTo = std::function<bool(uint64_t cameras, const QryGotoItem& item)>;

    QryThumbWorker(QryListener& listener, std::shared_ptr<const QryOpt> options,
                   std::vector<QryGotoItem> items, GoTo go_to)
        : QryWorker(listener, std::move(options)),
          items_(std::move(items)),
          go_to_(std::move(go_to)) {}

    uint32_t process_kind() const override;
    void OnImage(const DecodedPicture& picture) override;
    void OnStopped(bool gave_up) override;

 private:
    void Run() override;

    const std::vector<QryGotoItem> items_;
    const GoTo go_to_;
    size_t current_ = 0;
    bool has_result_ = false;  // for the current item
};

}  // namespace zn
