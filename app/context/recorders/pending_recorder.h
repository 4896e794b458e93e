// A recorder that is not in the manager's map yet: it connects, logs in, and waits for the next
// try.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "platform/machine/host_lookup.h"

namespace zn {

class PendingRecorder {
 public:
    static constexpr int kForever = -1;

    enum class News { kNone, kAccepted, kRefused, kGivenUp };

    // The recorder of this PC is looked for at each try, because its port may have changed.
    PendingRecorder(const ipkey& key, SvrData recorder, int retries, bool of_this_pc);

    // Goes on as far as it can without waiting. After kAccepted or kRefused, another call would
    // begin a new try at once.
    News poll();
    void pause();  // drops the try at hand, and waits for the next one

    // If a try with another login is under way, begins a new one.
    void set_login(const std::u16string& id, const std::u16string& password);

    const ipkey& key() const { return key_; }
    const SvrData& recorder() const { return recorder_; }
    bool is_of_this_pc() const { return of_this_pc_; }
    uint32_t refusal() const { return refusal_; }  // a PacketResult
    // After kAccepted, the context whose session is logged in.
    std::unique_ptr<AppCtx> take_context() { return std::move(context_); }

 private:
    enum class Stage { kWaiting, kConnecting, kLoggingIn };

    void enter(Stage stage, int64_t for_ms);
    bool connect();
    News log_in();
    News hear_answer();
    News not_reached();

    ipkey key_;
    // Looks the host name up for the next try, because its address may have changed.
    std::future<platform::HostAnswer> host_;
    SvrData recorder_;
    int retries_;
    const bool of_this_pc_;
    Stage stage_ = Stage::kWaiting;
    int64_t stage_ends_ = 0;
    uint32_t refusal_ = 0;
    std::unique_ptr<AppCtx> context_;
};

}  // namespace zn
