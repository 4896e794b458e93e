// The recorder's small background workers. The context has them from its beginning. Before Init,
// only the two workers of the log do anything.
#pragma once

#include "server/engine/devices/spot/spot_outputs.h"
#include "server/engine/workers/log_workers.h"
#include "server/engine/workers/mail_notifier.h"
#include "server/engine/workers/reboot_worker.h"

namespace zn {

class ZnSvrThr {
 public:
    explicit ZnSvrThr(DvrSvrCtx& context);
    // Gives them their settings, once the context has its board and its scheduler.
    void Init();
    // Ends all workers except the log's. Call it before the board and the scheduler end.
    void Destroy();
    // After the spot outputs were saved, or the set of enabled cameras has changed.
    void UpdateExtOutSetup();

    MailNotifier mail;
    SpotOutputs spot_outputs;
    RebootWorker reboot;
    LogCleaner log_cleaner;

 private:
    DvrSvrCtx& context_;
    LogSender log_sender_;
};

}  // namespace zn
