#include "client/media/sources/backup_folder_source.h"

#include <utility>

#include "client/media/sources/backup_player.h"
#include "client/session/adapters/backup_folder_adapter.h"
#include "platform/kernel/make_thread.h"

namespace zn {

// The backup is opened once more: a search and a play would otherwise move each other's readers.
bool MdSrcProxyZnb::on_connect(SvrAdapter& adapter) {
    auto* folder = dynamic_cast<ZnbSvrAdapter*>(&adapter);
    auto player = std::make_unique<BackupPlayer>(GetAttr() & kMediaBackup);
    if (!folder || !player->open(folder->GetZnbPath())) return false;
    const std::lock_guard guard(request_mutex_);
    quit_ = false;
    request_.reset();
    return platform::make_thread(
        reader_, [this, player = std::move(player)]() mutable { read(std::move(player)); });
}

void MdSrcProxyZnb::Close() {
    AdapterSource::Close();
    {
        const std::lock_guard guard(request_mutex_);
        quit_ = true;
    }
    request_changed_.notify_all();
    if (reader_.joinable()) reader_.join();
}

int MdSrcProxyZnb::Stop(uint64_t cameras) {
    sound_ = 0;
    return AdapterSource::Stop(cameras);
}

int MdSrcProxyZnb::StartAudio(uint64_t cameras) {
    sound_ = cameras;
    return 1;
}

int MdSrcProxyZnb::StopAudio(uint64_t cameras) {
    sound_ &= ~cameras;
    return 1;
}

void MdSrcProxyZnb::on_request(const SourceRequest& request, Run run) {
    const std::lock_guard guard(request_mutex_);
    request_.emplace(request, run);
    request_changed_.notify_all();
}

void MdSrcProxyZnb::read(std::unique_ptr<BackupPlayer> player) {
    std::unique_lock lock(request_mutex_);
    for (;;) {
        request_changed_.wait(lock, [&] { return quit_ || request_; });
        if (quit_) return;
        const auto [request, run] = *std::exchange(request_, std::nullopt);
        lock.unlock();
        player->run(request, sound_, std::bind_front(&MdSrcProxyZnb::push, this, run));
        lock.lock();
    }
}

}  // namespace zn
