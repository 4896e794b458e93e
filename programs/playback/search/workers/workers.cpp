#include "programs/playback/search/workers/workers.h"

#include "app/panels/shared/panel_help.h"
#include "client/media/processes/playback_process.h"
#include "gui/engine/application/wndless.h"
#include "programs/playback/search/results/pos_rst_panel.h"
#include "programs/playback/search/workers/obj_worker.h"
#include "programs/playback/search/workers/thumb_worker.h"

namespace zn {
namespace {

// Finds the events on the day's timeline at once. But a list of thousands of rows takes long to
// fill, so the rows are made in batches: in between, the window paints, and the stop button works.
class QryEvtWorker : public QryWorker, public Wndless {
 public:
    using QryWorker::QryWorker;

 private:
    static constexpr uint32_t kBatchTimer = 1;
    static constexpr size_t kBatch = 250;

    void Run() override {
        events_ = find_events(static_cast<const QryEvtOpt&>(*options()));
        Create();
        StartTimer(kBatchTimer, 0);
    }
    int OnTimer(TimerEvent*) override {
        const size_t end = std::min(told_ + kBatch, events_.size());
        while (told_ < end) NotifyResult(events_[told_++]);
        if (told_ == events_.size()) Stop(kFinished);
        return 1;
    }
    void OnStop() override { StopTimer(kBatchTimer); }

    std::vector<QryRstItem> events_;
    size_t told_ = 0;
};

// The recorder does this search. The search page takes the answer, fills the panel of sales, and
// stops the worker.
class QryPosWorker : public QryWorker {
    using QryWorker::QryWorker;

    void Run() override {
        auto* const panel = find_panel<QryPosRstPanel>(u"IDP_QRY_RST_POS");
        if (!panel || !panel->RequestPage(std::static_pointer_cast<const QryPosOpt>(options()), 1))
            Stop(kNotConnected);
    }
};

class QryTimelineWaiter : public QryWorker {
    using QryWorker::QryWorker;

    bool awaits_timeline() const override { return true; }
    void Run() override {}
};

}  // namespace

std::unique_ptr<QryWorker> make_timeline_waiter(QryListener& listener,
                                                std::shared_ptr<const QryOpt> options) {
    return std::make_unique<QryTimelineWaiter>(listener, std::move(options));
}

std::unique_ptr<QryWorker> make_worker(QryListener& listener,
                                       std::shared_ptr<const QryOpt> options) {
    const auto fetching = [&](std::vector<QryGotoItem> items) {
        return std::make_unique<QryThumbWorker>(listener, options, std::move(items), fetch_picture);
    };
    if (const auto* const events = dynamic_cast<const QryEvtOpt*>(options.get())) {
        if (events->as_pictures) return fetching(event_pictures(*events));
        return std::make_unique<QryEvtWorker>(listener, options);
    }
    if (const auto* const intervals = dynamic_cast<const QryThumbOpt*>(options.get()))
        return fetching(interval_pictures(*intervals));
    if (options->type() == kSearchObjects) return std::make_unique<QryObjWorker>(listener, options);
    return std::make_unique<QryPosWorker>(listener, options);
}

bool fetch_picture(uint64_t cameras, const QryGotoItem& item) {
    MdProcPlb* const process = current_ctx() ? current_ctx()->GetPlbMdProc() : nullptr;
    if (!process) return false;
    process->SetDispImgNtf(1);
    return GotoMedia(process, cameras, item.time, item.to, 1, item.is_exact());
}

}  // namespace zn
