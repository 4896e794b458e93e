// Limits how much of something each holder may have at a time. Any thread may call.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace zn {

class Quota {
 public:
    // What was taken. It is given back when the share ends, which must be before the quota does.
    using Share = std::shared_ptr<void>;

    explicit Quota(size_t most_for_each) : most_(most_for_each) {}

    // Null when the holder would then have too much.
    Share Take(const std::u16string& holder, size_t amount);

 private:
    const size_t most_;
    std::mutex lock_;  // guards the map
    std::map<std::u16string, size_t> held_;
};

}  // namespace zn
