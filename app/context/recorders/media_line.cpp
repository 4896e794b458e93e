#include "app/context/recorders/media_line.h"

#include <utility>
#include <vector>

#include "app/context/recorders/addresses.h"
#include "client/media/backup/backup_process.h"
#include "client/media/processes/playback_process.h"
#include "client/media/processes/query_process.h"
#include "client/media/processes/watch_process.h"
#include "media/core/local/blocks.h"
#include "platform/windows/clock.h"
#include "services/identity/server_info.h"

namespace zn {
namespace {

constexpr int64_t kSourceTimeoutMs = 8000;
constexpr uint32_t kStopPatienceMs = 5000;

struct Kind {
    uint32_t kind, flag;
    MdProc* (*make)();
};

template <class Process>
MdProc* make() {
    return new Process;
}

// For the recorder, playing is a query, and searching an advanced one.
constexpr Kind kKinds[] = {
    {kProcWatch, kMediaLive, make<MdProcWch>},
    {kProcPlayback, kMediaQuery, make<MdProcPlb>},
    {kProcQuery, kMediaAdvancedQuery, make<MdProcQry>},
    {kProcBackup, kMediaBackup, make<MdProcBak>},
};

// Only this PC's own recorder shares its memory. The address alone does not identify that recorder,
// because another one may listen on the same PC.
bool shares_memory(const AppCtx& context) {
    tagServerInfo info;
    return context.GetKey() == local_recorder_key() && GetServerInfo(&info);
}

MdSrc* make_source(const AppCtx& context, uint32_t kind_flag) {
    const auto source = [&](uint32_t flags, uint32_t port) {
        return CreateMediaSrc(kMediaSource | flags | kind_flag, context.GetSvrName(), u"",
                              address_with_port({context.GetIpv4(), port}).c_str(),
                              kDefaultListenKey);
    };
    if (context.IsBackupFolder()) return source(kMediaBackupDatabase, context.GetPort());
    if (context.GetSvrType() == kServerStandAlone)
        return source(kMediaStandAlone, context.GetPort());
    return source(shares_memory(context) ? kMediaLocal : kMediaRemote, context.GetMdsPort());
}

// Keeps a process that does not stop, and never deletes it: it may hang for ever while it writes to
// a network folder, and a thread that waited for it would hang, too. What the process uses and
// doesn't own, such as a backup's manager, must be kept by its owner, too.
void leave_behind(MdProc* process) {
    static auto& left = *new std::vector<MdProc*>;
    left.push_back(process);
}

}  // namespace

bool MediaLine::connect(const AppCtx& context, uint32_t kind) {
    if (process_) return awaited_ = true;
    const Kind* const row = std::ranges::find(kKinds, kind, &Kind::kind);
    MdSrc* const source = row != std::end(kKinds) ? make_source(context, row->flag) : nullptr;
    if (!source) return false;
    process_.reset(row->make());
    process_->SetSrc(source, 1);
    ConnectMedia(process_.get(), context.GetSession()->GetPassport(), context.GetSvrType(),
                 kSourceTimeoutMs);
    give_up_at_ = platform::message_clock() + kConnectLimitMs;
    return awaited_ = true;
}

void MediaLine::disconnect() {
    if (connected_) {
        StopMedia(process_.get(), kEveryCamera);
        if (!process_->WaitStopped(kStopPatienceMs)) leave_behind(process_.release());
    }
    connected_ = awaited_ = false;
    process_.reset();
}

MediaLine::News MediaLine::poll() {
    if (!process_) return News::kNone;
    const uint32_t state = process_->GetSrc()->State();
    if (state == kConnected) {
        connected_ = true;
        return std::exchange(awaited_, false) ? News::kConnected : News::kNone;
    }
    if (connected_) return News::kDead;
    return state == kConnecting && platform::message_clock() < give_up_at_ ? News::kNone
                                                                           : News::kFailed;
}

}  // namespace zn
