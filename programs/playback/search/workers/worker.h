// One run of a search. All of it happens on the GUI thread: a worker asks the recorder for
// something or does a little, returns, and goes on when the answer is handed to it. So none ever
// waits, and each can be stopped or deleted between any two steps.
#pragma once

#include "programs/playback/search/workers/plans.h"

namespace zn {

// Gets what a worker finds. It must not delete the worker during these calls.
class QryListener {
 public:
    virtual void OnSearchStarted() = 0;
    virtual void OnSearchResult(const QryRstItem& item) = 0;
    // Once for each start, with the id of what the user is to be told, or null.
    virtual void OnSearchFinished(const char16_t* text_id) = 0;

 protected:
    ~QryListener() = default;
};

class QryWorker {
 public:
    static constexpr const char16_t* kFinished = u"IDS_SEARCH_FINISHED_MSG";
    static constexpr const char16_t* kNotConnected = u"IDS_CONN_FAILED";

    QryWorker(QryListener& listener, std::shared_ptr<const QryOpt> options)
        : listener_(listener), options_(std::move(options)) {}
    virtual ~QryWorker() = default;

    void Start();
    void Stop(const char16_t* text_id);  // does nothing unless it runs
    bool IsRunning() const { return running_; }
    const std::shared_ptr<const QryOpt>& options() const { return options_; }

    virtual bool awaits_timeline() const { return false; }
    // The MdProcType of the process that this worker listens to while it runs; 0 for none. OnImage
    // gets its pictures, and OnStopped is called when it stops.
    virtual uint32_t process_kind() const { return 0; }
    virtual void OnImage(const DecodedPicture&) {}
    virtual void OnStopped(bool /*gave_up*/) {}

 protected:
    virtual void Run() = 0;
    virtual void OnStop() {}
    void NotifyResult(const QryRstItem& item) { listener_.OnSearchResult(item); }

 private:
    QryListener& listener_;
    const std::shared_ptr<const QryOpt> options_;
    bool running_ = false;
};

}  // namespace zn
