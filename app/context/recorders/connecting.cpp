// How recorders come into the manager's map, and how they leave it.
#include "app/common/items/host_address.h"
#include "app/context/consoles/logins.h"
#include "app/context/recorders/addresses.h"
#include "app/context/recorders/ctx_mgr.h"
#include "app/context/recorders/media_line.h"
#include "app/context/recorders/pending_recorder.h"
#include "platform/windows/clock.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr uint32_t kMsgPoll = WM_USER + 2000;
constexpr uint32_t kPollTimer = 1;
// How often to look while something connects. A recorder nearby answers at once, so the first looks
// come sooner.
constexpr uint32_t kFirstPeriodMs = 10, kPeriodGrowthMs = 3, kBusyPeriodMs = 100;
constexpr uint32_t kCalmPeriodMs = 500;
// A console that hears of a session's end removes the context itself. After this time, the manager
// removes it.
constexpr int64_t kLostAfterMs = 1000;
constexpr uint32_t kLastPort = 0xFFFF;

std::u16string text_of(const char16_t* text) { return text ? text : u""; }

bool is_backup_folder(const SvrData& recorder) {
    const Login folder = backup_folder_login();
    return recorder.id == folder.id && recorder.password == folder.password;
}

}  // namespace

// ---- Asking for a connection

int CtxMgr::ConnectDvrSvr(const char16_t* address, uint32_t port, const char16_t* id,
                          const char16_t* password, const char16_t* name, int retries,
                          uint32_t server_type, const char16_t* site_code, uint32_t net_type,
                          const char16_t* telephone) {
    const SvrData recorder{text_of(name),      text_of(address),  port,
                           text_of(id),        text_of(password), server_type,
                           text_of(site_code), net_type,          text_of(telephone)};
    if (is_backup_folder(recorder)) {
        return !recorder.address.empty() && add_pending(free_folder_key(), recorder, 0, false);
    }
    if (server_type == kServerModule || port == 0 || port > kLastPort) return 0;
    const uint32_t ipv4 = resolve_address(address);
    // An address that does not resolve yet is accepted if there are retries, because each of them
    // looks it up again. kBackupFolderAddress is refused, because a recorder there would be taken
    // for a backup folder.
    if ((ipv4 == 0 && retries <= 0) || ipv4 == kBackupFolderAddress) return 0;
    return add_pending({ipv4, port}, recorder, std::max(retries, 0), false);
}

int CtxMgr::ConnectLocalDvrSvr(const char16_t* id, const char16_t* password) {
    const ipkey key = local_recorder_key();
    SvrData recorder;
    recorder.name = kLocalRecorderName;
    recorder.address = dotted_address(key.address());
    recorder.id = text_of(id);
    recorder.password = text_of(password);
    return GetLocalCtx() || add_pending(key, recorder, PendingRecorder::kForever, true);
}

int CtxMgr::ConnectSvrListMgr(const char16_t* address, uint32_t port, int reload) {
    if (reload) LoadSvrData();
    const SvrData* const only = stored_.FindSvr(address, port);
    int asked = 0;
    for (const SvrData& r : stored_.GetSvrs()) {
        if (address && &r != only) continue;
        asked |= ConnectDvrSvr(r.address.c_str(), r.port, r.id.c_str(), r.password.c_str(),
                               r.name.c_str(), 0, r.type, r.site_code.c_str(), r.net_type,
                               r.telephone.c_str());
    }
    return asked;
}

ipkey CtxMgr::free_folder_key() const {
    for (uint32_t port = kFirstBackupFolderPort;; ++port) {
        const ipkey key(kBackupFolderAddress, port);
        const auto has_it = [&](const auto& pending) { return pending->key() == key; };
        if (!GetCtx(key) && std::ranges::none_of(pending_, has_it)) return key;
    }
}

int CtxMgr::add_pending(const ipkey& key, SvrData recorder, int retries, bool of_this_pc) {
    if (GetCtx(key)) return 1;
    const auto same = std::ranges::find_if(pending_, [&](const auto& pending) {
        return pending->key() == key || (of_this_pc && pending->is_of_this_pc());
    });
    if (same != pending_.end()) {
        (*same)->set_login(recorder.id, recorder.password);
    } else if (most_recorders_ >= 0 && GetCtxCount() + std::ssize(pending_) >= most_recorders_) {
        return 0;
    } else {
        pending_.push_back(
            std::make_unique<PendingRecorder>(key, std::move(recorder), retries, of_this_pc));
    }
    poll_soon();
    return 1;
}

// ---- Polling. While an event's handler shows a modal box, further polls run inside the poll that
// sent the event.

const MessageMap* CtxMgr::GetMessageMap() const {
    static const MessageMap map{Wndless::GetMessageMap(), {on_message(kMsgPoll, &CtxMgr::poll)}};
    return &map;
}

int CtxMgr::OnTimer(TimerEvent*) {
    poll();
    return 1;
}

void CtxMgr::poll_soon() {
    StartTimer(kPollTimer, poll_period_ = kFirstPeriodMs);
    PostMsg(kMsgPoll);
}

void CtxMgr::poll() {
    for (const ipkey& key : keys()) poll_context(key);
    while (poll_one_pending()) continue;

    bool busy = !pending_.empty();
    for (const auto& [key, context] : contexts_) {
        busy |= std::ranges::any_of(context->lines_, &MediaLine::is_awaited);
    }
    const uint32_t period =
        busy ? std::min(poll_period_ + kPeriodGrowthMs, kBusyPeriodMs) : kCalmPeriodMs;
    if (period != poll_period_) StartTimer(kPollTimer, poll_period_ = period);
}

// Stops at the first pending recorder that has news, because the event's handler may change the
// list. False when none had news.
bool CtxMgr::poll_one_pending() {
    using News = PendingRecorder::News;
    for (auto entry = pending_.begin(); entry != pending_.end(); ++entry) {
        PendingRecorder& pending = **entry;
        if (GetCtx(pending.key())) continue;  // the lost context is still on its way out
        const News news = pending.poll();
        if (news == News::kNone) continue;

        const ipkey key = pending.key();
        const LoginFailure failure{pending.refusal(), nullptr};
        std::unique_ptr<AppCtx> context = pending.take_context();
        if (context) context->of_this_pc_ = pending.is_of_this_pc();
        if (news == News::kRefused && pending.is_of_this_pc() &&
            !is_guest(pending.recorder().id.c_str())) {
            const Login guest = guest_login();
            SetLoginUser(guest.id.c_str(), guest.password.c_str());
            pending.set_login(guest.id, guest.password);
        } else {
            pending_.erase(entry);
        }
        if (news == News::kAccepted) return admit(std::move(context)), true;
        context.reset();
        return send(kCtxLoginFailed, key, &failure);
    }
    return false;
}

void CtxMgr::admit(std::unique_ptr<AppCtx> context) {
    const ipkey key = context->GetKey();
    if (GetCtx(key)) return;  // the same recorder was asked for in two ways
    if (context->of_this_pc_ || key == local_recorder_key()) local_key_ = key;
    // When the recorder ended, the published login may have been lost: then it is the guest's now.
    // This console still knows its user, and publishes his login again.
    if (context->of_this_pc_ && is_guest(published_login().id.c_str())) {
        SetLoginUser(context->GetId(), context->GetPwd());
    }
    AppCtx& admitted = *(contexts_[key] = context.release());
    // Tells the other consoles of the login: they may have connected as guests, before the recorder
    // knew who is logged in.
    if (&admitted == GetLocalCtx() && IsZnApp(kAppWatch) && is_logged_in(admitted))
        switch_and_share_login(admitted, {admitted.GetId(), admitted.GetPwd()});
    if (send(kCtxAdded, key, nullptr) && GetCtx(key)) send(kCtxLoggedIn, key, nullptr);
}

void CtxMgr::poll_context(const ipkey& key) {
    using News = MediaLine::News;
    bool dead = false;
    for (uint32_t kind = kProcWatch; kind <= kProcBackup && GetCtx(key); ++kind) {
        const News news = GetCtx(key)->line(kind)->poll();
        if (news == News::kFailed) return void(remove(key, true));
        dead |= news == News::kDead;
        if (news != News::kConnected) continue;
        const MediaConnected connected{kind, GetCtx(key)->GetProcId(kind)};
        send(kCtxMediaConnected, key, &connected);
    }
    AppCtx* const context = GetCtx(key);
    if (!context) return;
    const int64_t now = platform::message_clock();
    if (!dead && context->GetSession()->State() != kNotConnected)
        return context->dead_since_.reset();
    if (!context->dead_since_) context->dead_since_ = now;
    if (now - *context->dead_since_ >= kLostAfterMs) remove(key, true);
}

// ---- Leaving

int CtxMgr::RemCtx(ipkey key) {
    ZnSession* const session = GetSession(key);
    return session && remove(key, session->State() == kNotConnected);
}

void CtxMgr::RemAllCtx() {
    const auto alive = life();
    for (const ipkey& key : keys()) {
        if (*alive) remove(key, false);
    }
    if (*alive) pending_.clear();
}

int CtxMgr::remove(ipkey key, bool lost) {
    AppCtx* const context = GetCtx(key);
    if (!context || std::ranges::count(leaving_, context)) return 0;
    if (lost && !context->IsBackupFolder()) {
        pending_.push_back(std::make_unique<PendingRecorder>(
            key, context->GetSvrData(), PendingRecorder::kForever, context->of_this_pc_));
        pending_.back()->pause();
        poll_soon();
    }
    data_.erase(key);
    leaving_.push_back(context);
    if (!send(kCtxRemoved, key, context)) return 1;

    std::erase(leaving_, context);
    const auto entry = std::ranges::find(contexts_, context, &CtxMap::value_type::second);
    if (current_ == entry->first) current_ = {};
    if (local_key_ == entry->first) local_key_ = {};
    contexts_.erase(entry);
    delete context;
    return 1;
}

}  // namespace zn
