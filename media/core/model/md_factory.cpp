#include "media/core/model/md_factory.h"

#include <mutex>
#include <set>

#include "media/core/local/local_source.h"
#include "media/core/remote/remote_source.h"

namespace zn {
namespace {

constexpr uint32_t kLocalLocation = kMediaSource | kMediaLocal | kMediaLive;
constexpr uint32_t kRemoteLocation = kMediaSource | kMediaRemote | kMediaLive;

struct Callbacks {
    std::mutex mutex;  // guards `all`; not held while a callback runs
    std::set<MdFactory::CreateCallback> all;
};

Callbacks& callbacks() {
    static Callbacks registered;
    return registered;
}

// Delivers nothing, and accepts every request but Step and GoTo. Stands for a recorder whose frames
// come by another way.
class MdSrcProxyNull : public EndlessSource {
 public:
    uint32_t State() override { return kConnected; }
    int Connect(ZNGUID, int64_t) override { return 1; }
    void Close() override {}
    int QueryInfo(MEDINFO*) override { return 1; }
    int QueryStreamFmt(int32_t, STREAMFMT*) override { return 1; }
    int Query(uint64_t, int64_t, int64_t, strmdir, int32_t) override { return 1; }
    int Start(uint64_t, int64_t, int64_t, strmdir, int32_t) override { return 1; }
    int StartAudio(uint64_t) override { return 1; }
    int Stop(uint64_t) override { return 1; }
    int StopAudio(uint64_t) override { return 1; }
    int Pause(uint64_t) override { return 1; }
    int Step(uint64_t, int64_t, int64_t, strmdir, int, int32_t) override { return 0; }
    int GoTo(uint64_t, int64_t, int64_t, int, int) override { return 0; }
    int WaitStream(int& count) override { return count = 0; }
    int GetStream(int, int32_t&, STREAMHDR*&) override { return 0; }
    void ReleaseStream(int) override {}
    void EmptyStream() override {}
    uint64_t GetPauseCbit() override { return 0; }
    void SetSvrType(uint32_t) override {}
    uint32_t GetSvrType() override { return 2; }
};

Media* make_known_kind(const MdLoc& location) {
    const uint32_t flags = location.flags;
    if (flags & kMediaLocal) {
        if (flags & kMediaSource) {
            auto* const source = new MdSrcProxyLocal;
            source->SetKey(location.addr.key);
            return source;
        }
        return flags & kMediaStorage ? new MdStg : nullptr;
    }
    if (flags & kMediaRemote) {
        if (flags & kMediaSource) {
            auto* const source = new MdSrcProxyRemote;
            source->SetHost(std::u16string(location.addr.text, 255).c_str());
            return source;
        }
        if (flags & kMediaStorage) return new MdStg;
        if (flags & kMediaPlaceholder) return new MdSrcProxyNull;
    }
    return nullptr;
}

}  // namespace

int MdFactory::ScanMedia(uint32_t mask) {
    locations_.clear();
    if (mask & kLocalLocation) {
        MdLoc& local = locations_.emplace_back();
        local.flags = kLocalLocation;
        local.desc = u"Local Media Source";
        local.addr.key = kDefaultListenKey;
    }
    if (mask & kRemoteLocation) {
        MdLoc& remote = locations_.emplace_back();
        remote.flags = kRemoteLocation;
        remote.desc = u"Remote Media Source";
        std::u16string_view(u"127.0.0.1:12000").copy(remote.addr.text, 255);
    }
    return 1;
}

const MdLoc* MdFactory::Loc(int index) const {
    return index >= 0 && index < LocCount() ? &locations_[index] : nullptr;
}

int MdFactory::CreateMedia(const MdLoc* location, Media*& media) const {
    if (!location) return media = nullptr, 0;
    Media* made = make_known_kind(*location);
    if (!made) {
        std::unique_lock lock(callbacks().mutex);
        const std::set<CreateCallback> others = callbacks().all;
        lock.unlock();
        for (const CreateCallback make : others) {
            if (make(location, made)) break;
        }
    }
    if (!made) return 0;
    made->SetAttr(location->flags);
    media = made;
    return 1;
}

int MdFactory::AddMdcCbFunc(CreateCallback callback) {
    const std::lock_guard guard(callbacks().mutex);
    return callbacks().all.insert(callback).second;
}

int MdFactory::RemMdcCbFunc(CreateCallback callback) {
    const std::lock_guard guard(callbacks().mutex);
    return callbacks().all.erase(callback) != 0;
}

int MdFactory::IsExistMdcCbFunc(CreateCallback callback) {
    const std::lock_guard guard(callbacks().mutex);
    return callbacks().all.contains(callback);
}

void MdFactory::RemAllMdcCbFunc() {
    const std::lock_guard guard(callbacks().mutex);
    callbacks().all.clear();
}

}  // namespace zn
