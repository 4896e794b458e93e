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
    // Returns a changed copy, or null when no filter is set or the picture has only one field.
    SharedBytes apply(const std::vector<uint8_t>& picture, VIDDATFMT format);

 private:
    int kind_ = 0;
    DeintFilter* plugin_ = nullptr;
};

}  // namespace zn
