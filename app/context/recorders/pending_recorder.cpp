#include "app/context/recorders/pending_recorder.h"

#include "app/context/recorders/addresses.h"
#include "net/sockets/address.h"
#include "platform/windows/clock.h"
#include "services/packets/codes.h"

namespace zn {
namespace {

constexpr int64_t kLoginLimitMs = 8000;
constexpr int64_t kPauseMs = 2000;

SessionType transport_of(const AppCtx& context) {
    if (context.IsBackupFolder()) return kSessionBackupFolder;
    return context.GetSvrType() == kServerStandAlone ? kSessionStandAlone : kSessionRecorder;
}

}  // namespace

PendingRecorder::PendingRecorder(const ipkey& key, SvrData recorder, int retries, bool of_this_pc)
    : key_(key), recorder_(std::move(recorder)), retries_(retries), of_this_pc_(of_this_pc) {}

void PendingRecorder::enter(Stage stage, int64_t for_ms) {
    stage_ = stage;
    stage_ends_ = platform::message_clock() + for_ms;
}

void PendingRecorder::pause() {
    context_.reset();
    enter(Stage::kWaiting, kPauseMs);
    if (!of_this_pc_ && key_.address() != kBackupFolderAddress && !host_.valid())
        host_ = platform::ask_for_host(sock_host_of(recorder_.address.c_str()), AF_INET);
}

void PendingRecorder::set_login(const std::u16string& id, const std::u16string& password) {
    if (id == recorder_.id && password == recorder_.password) return;
    recorder_.id = id;
    recorder_.password = password;
    if (stage_ != Stage::kWaiting) enter(Stage::kWaiting, 0);
}

PendingRecorder::News PendingRecorder::poll() {
    if (stage_ == Stage::kWaiting) {
        if (platform::message_clock() < stage_ends_) return News::kNone;
        if (!connect()) return not_reached();
    }
    return stage_ == Stage::kConnecting ? log_in() : hear_answer();
}

bool PendingRecorder::connect() {
    if (of_this_pc_) key_ = local_recorder_key();
    if (of_this_pc_ && key_.port() == 0) return false;
    if (host_.valid() && host_.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        if (const auto found = host_.get().addresses) {
            const uint32_t address =
                get_sock_addr_uint(*reinterpret_cast<const SockAddr*>(found->ai_addr));
            // Some dynamic DNS services answer 0.0.0.0 for a host that is offline, and that would
            // be this PC.
            if (address != 0) key_ = {address, key_.port()};
        }
    }
    if (key_.address() == 0) return false;  // no address is known for its host name yet
    context_ = std::make_unique<AppCtx>(key_, recorder_);
    ZnSession& session = *context_->GetSession();
    session.SetType(transport_of(*context_));
    session.SetSvrType(recorder_.type);
    session.SetSiteCode(recorder_.site_code.c_str());
    session.SetNetType(recorder_.net_type);
    session.SetTelephone(recorder_.telephone.c_str());
    if (context_->IsBackupFolder()) session.SetZnbPath(recorder_.address.c_str());
    enter(Stage::kConnecting, kConnectLimitMs);
    return ConnectDvrSvr(&session, address_with_port(key_).c_str());
}

PendingRecorder::News PendingRecorder::log_in() {
    ZnSession* const session = context_->GetSession();
    const uint32_t state = session->State();
    if (state == kConnecting && platform::message_clock() < stage_ends_) return News::kNone;
    if (state != kConnected ||
        LoginDvrSvr(session, context_->GetId(), context_->GetPwd()) != kResultOk) {
        return not_reached();
    }
    enter(Stage::kLoggingIn, kLoginLimitMs);
    return hear_answer();
}

PendingRecorder::News PendingRecorder::hear_answer() {
    ZnSession* const session = context_->GetSession();
    // Looks at the line first and then for the answer, because a recorder that refuses closes the
    // line right after its answer. The other way round, a refusal could look like a lost line.
    const bool line_is_up = session->State() == kConnected;
    if (session->IsLogining()) {
        return line_is_up && platform::message_clock() < stage_ends_ ? News::kNone : not_reached();
    }
    refusal_ = session->GetLoginRcode();
    if (!session->IsLogined() && refusal_ == kResultOk) return not_reached();
    // After a lost connection, the recorder may still count the old one and have no room for the
    // new one. It has room again once it notices the loss, so this goes on trying.
    const bool comes_back = retries_ == kForever && !of_this_pc_;
    if (comes_back && refusal_ == kResultTooManyConnections) return not_reached();
    enter(Stage::kWaiting, 0);
    return session->IsLogined() ? News::kAccepted : News::kRefused;
}

PendingRecorder::News PendingRecorder::not_reached() {
    pause();
    refusal_ = kResultFailed;
    if (retries_ == 0) return News::kGivenUp;
    if (retries_ != kForever) --retries_;
    return News::kNone;
}

}  // namespace zn
