// Removes the comb-like edges from pictures whose two fields were filmed one after the other.
#pragma once

#include "client/media/decoding/shared_bytes.h"
#include "media/records/formats.h"

namespace zn {

class DeintFilter;

class Deinterlacer {
 public:
    ~Deinterlacer();

    void set_kind(int kind);  // MdDisp::DeintFilter
    int kind() const { return kind_; }
    // A changed copy; null where there is nothing to do.
    SharedBytes apply(const std::vector<uint8_t>& picture, VIDDATFMT format);

 private:
    int kind_ = 0;
    DeintFilter* plugin_ = nullptr;
};

}  // namespace zn
