#include "audio/stream/play_manager.h"

#include <algorithm>

namespace zn {

int CAudioStreamPlayManager::Create(int max_players, void* window) {
    Destroy();
    nodes_.resize(std::max(max_players, 0));
    playback_ = std::make_unique<CTwAudioPlayback>();
    // Create(1) makes a decoder only to see whether decoding works: each player has its own.
    if (playback_->SetDll(m_hAudioDll, window) &&
        playback_->Create(kSpeechChannels, kSpeechRate, kSpeechBits, max_players) &&
        CStreamManagerBase::Create(1)) {
        return 1;
    }
    Destroy();
    return 0;
}

int CAudioStreamPlayManager::CreatePlayer(const std::string& host, int port) {
    if (!playback_) return 0;
    const auto has_place = [this] { return std::ranges::count(nodes_, nullptr) > 0; };
    {
        const std::lock_guard guard(mutex_);
        if (!has_place()) return 1;
    }
    auto node = std::make_shared<AudioPlayNode>(*playback_, come_, gone_);
    if (!node->Create(host, port)) return 0;
    const std::lock_guard guard(mutex_);
    if (has_place()) *std::ranges::find(nodes_, nullptr) = std::move(node);
    return 1;
}

// The caller holds the lock.
std::vector<CAudioStreamPlayManager::Node>::iterator CAudioStreamPlayManager::locate(
    const std::string& peer) {
    return std::ranges::find_if(
        nodes_, [&](const Node& node) { return node && node->GetPeerName() == peer; });
}

CAudioStreamPlayManager::Node CAudioStreamPlayManager::find(const std::string& peer) {
    const std::lock_guard guard(mutex_);
    const auto found = locate(peer);
    return found == nodes_.end() ? nullptr : *found;
}

int CAudioStreamPlayManager::FindPlayer(const std::string& peer) {
    const std::lock_guard guard(mutex_);
    const auto found = locate(peer);
    return found == nodes_.end() ? -1 : static_cast<int>(found - nodes_.begin());
}

void CAudioStreamPlayManager::DestroyPlayer(const std::string& peer) {
    Node removed;  // declared before the guard, so that the player is destroyed without the lock
    const std::lock_guard guard(mutex_);
    if (const auto found = locate(peer); found != nodes_.end()) removed.swap(*found);
}

int CAudioStreamPlayManager::GetVolume(const std::string& peer, int32_t* volume) {
    const Node node = find(peer);
    return node && playback_->GetVolume(node->GetPlayBuffer(), volume);
}

int CAudioStreamPlayManager::SetVolume(const std::string& peer, int32_t volume) {
    const Node node = find(peer);
    return node && playback_->SetVolume(node->GetPlayBuffer(), volume);
}

int CAudioStreamPlayManager::GetPan(const std::string& peer, int32_t* pan) {
    const Node node = find(peer);
    return node && playback_->GetPan(node->GetPlayBuffer(), pan);
}

int CAudioStreamPlayManager::SetPan(const std::string& peer, int32_t pan) {
    const Node node = find(peer);
    return node && playback_->SetPan(node->GetPlayBuffer(), pan);
}

int CAudioStreamPlayManager::GetVolumeInfo(int32_t* max, int32_t* min) {
    if (!playback_) return 0;
    *max = playback_->GetVolumeMax();
    *min = playback_->GetVolumeMin();
    return *max != *min;
}

int CAudioStreamPlayManager::GetAPValue(const std::string& peer) {
    const Node node = find(peer);
    return node ? node->GetAPValue() : 0;
}

void CAudioStreamPlayManager::Destroy() {
    nodes_.clear();
    playback_.reset();
    CStreamManagerBase::Destroy();
}

}  // namespace zn
