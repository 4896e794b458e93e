#include "client/session/adapters/adapter.h"

namespace zn {

int SvrAdapter::AddMdSrc(MdSrc* source) {
    if (!source) return 0;
    const shstype kind = session_kind(source->GetAttr());
    const std::lock_guard guard(mutex_);
    return sources_.emplace(kind, source).second;
}

void SvrAdapter::RemMdSrc(const MdSrc* source) {
    const std::lock_guard guard(mutex_);
    std::erase_if(sources_, [&](const auto& entry) { return entry.second == source; });
}

bool SvrAdapter::UseMdSrc(shstype kind, const std::function<void(MdSrc&)>& use) {
    const std::lock_guard guard(mutex_);
    const auto found = sources_.find(kind);
    if (found != sources_.end()) use(*found->second);
    return found != sources_.end();
}

// Never destroyed: sessions that are closed at the program's end still need it.
SvrAdapterRegistry& SvrAdapterRegistry::GetInstance() {
    static auto* const registry = new SvrAdapterRegistry;
    return *registry;
}

int SvrAdapterRegistry::AddSvr(const ipkey& key, std::shared_ptr<SvrAdapter> adapter) {
    const std::lock_guard guard(mutex_);
    return adapters_.try_emplace(key, std::move(adapter)).second;
}

std::shared_ptr<SvrAdapter> SvrAdapterRegistry::FindSvr(const ipkey& key) {
    const std::lock_guard guard(mutex_);
    const auto found = adapters_.find(key);
    return found == adapters_.end() ? nullptr : found->second;
}

void SvrAdapterRegistry::RemoveSvr(const SvrAdapter* adapter) {
    const std::lock_guard guard(mutex_);
    std::erase_if(adapters_, [&](const auto& entry) { return entry.second.get() == adapter; });
}

}  // namespace zn
