// An adapter stands in for a recorder of ours, inside the console's own process. When a session
// connects to a backup folder or to a stand-alone recorder, it registers an adapter under its key.
// The media sources for that key find the adapter there.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>

#include "media/base/models.h"
#include "media/core/model/media.h"

namespace zn {

class SvrAdapter {
 public:
    virtual ~SvrAdapter() = default;

    // Adds a source. Returns 0 when there is already one for the same kind of session (shstype).
    int AddMdSrc(MdSrc* source);
    // Called before a source is deleted. Waits while it is in use.
    void RemMdSrc(const MdSrc* source);
    // Lends the source of a kind, which stays until `use` returns. False when there is none.
    bool UseMdSrc(shstype kind, const std::function<void(MdSrc&)>& use);

 private:
    std::mutex mutex_;  // guards the map, and is held while a source is lent
    std::map<shstype, MdSrc*> sources_;
};

// An adapter lives until it is removed and nobody uses it any more.
class SvrAdapterRegistry {
 public:
    static SvrAdapterRegistry& GetInstance();

    int AddSvr(const ipkey& key, std::shared_ptr<SvrAdapter> adapter);  // 0 when the key is taken
    std::shared_ptr<SvrAdapter> FindSvr(const ipkey& key);
    // Finds the adapter itself and not its key, because the session's port may have changed since.
    void RemoveSvr(const SvrAdapter* adapter);

 private:
    std::mutex mutex_;  // guards the map
    std::map<ipkey, std::shared_ptr<SvrAdapter>> adapters_;
};

}  // namespace zn
