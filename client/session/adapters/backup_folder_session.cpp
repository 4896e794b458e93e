#include "client/session/adapters/backup_folder_session.h"

#include "client/session/adapters/backup_folder_adapter.h"
#include "platform/kernel/make_thread.h"

namespace zn {

std::shared_ptr<ZnbSvrAdapter> BackupFolderSession::adapter() {
    const std::lock_guard guard(mutex_);
    return adapter_;
}

int BackupFolderSession::Connect(const char16_t* address, int64_t) {
    Close();
    if (deliverer_.joinable()) return 0;
    const std::u16string folder = facts()->backup_folder;
    auto opened = std::make_shared<ZnbSvrAdapter>();
    if (!MdBakZnbr::IsZnbPath(folder.c_str()) || !opened->CreateZnbReader(folder.c_str(), -1) ||
        !opened->GetCambit() || !set_peer(address) ||
        !SvrAdapterRegistry::GetInstance().AddSvr(key(), opened)) {
        return 0;
    }
    const std::lock_guard guard(mutex_);
    adapter_ = std::move(opened);
    return platform::make_thread(deliverer_, [this] { deliver_answers(); });
}

void BackupFolderSession::Close() {
    std::shared_ptr<ZnbSvrAdapter> closed;
    {
        const std::lock_guard guard(mutex_);
        closed.swap(adapter_);
        answers_.clear();
    }
    changed_.notify_all();
    SvrAdapterRegistry::GetInstance().RemoveSvr(closed.get());
    // A callback that closes the session runs on the thread itself, which cannot join itself. Then
    // the next Close joins it.
    if (deliverer_.joinable() && deliverer_.get_id() != std::this_thread::get_id()) {
        deliverer_.join();
    }
}

int BackupFolderSession::GetLayoutCount() {
    const auto folder = adapter();
    return folder ? folder->GetLayoutCountByBakZnbr() : ZnSessionImpl::GetLayoutCount();
}

std::optional<SessionAnswer> BackupFolderSession::Call(uint32_t code, PacketView body,
                                                       std::chrono::milliseconds) {
    const auto folder = adapter();
    auto answer = folder ? folder->Answer(code, body) : std::nullopt;
    if (!answer) return std::nullopt;
    return SessionAnswer{kResultOk, std::move(*answer)};
}

// A request that a backup cannot answer counts as sent, as with a recorder that does not know its
// code.
bool BackupFolderSession::SendRequest(uint32_t code, PacketView body) {
    auto answer = Call(code, body, {});
    const std::lock_guard guard(mutex_);
    if (!adapter_) return false;
    if (answer) answers_.emplace_back(response_to(code), std::move(answer->body));
    changed_.notify_all();
    return true;
}

void BackupFolderSession::deliver_answers() {
    std::unique_lock lock(mutex_);
    for (;;) {
        changed_.wait(lock, [&] { return !adapter_ || !answers_.empty(); });
        if (!adapter_) return;
        const auto [code, body] = std::move(answers_.front());
        answers_.pop_front();
        lock.unlock();
        deliver(code, body);
        lock.lock();
    }
}

}  // namespace zn
