#include "codecs/mpeg4core/stream/coefficients.h"

#include <cstdlib>

namespace zn::mpeg4 {

Coefficient read_escaped(uint64_t window, const CoefficientCodes& codes) {
    const Coefficient mark = codes.find(window);
    if (mark.kind == Coefficient::kInvalid) return mark;
    window <<= mark.length;

    // The next bits tell how the coefficient is written. After the bits 11, it follows in full: a
    // bit for "last", 6 bits for the run, a marker bit, 12 bits for the level, and a marker bit.
    if (window >> 62 == 3) {
        const bool last = window >> 61 & 1;
        return {static_cast<int16_t>(static_cast<int64_t>(window << 10) >> 52),
                static_cast<uint8_t>(window >> 55 & 63), static_cast<uint8_t>(mark.length + 23),
                last ? Coefficient::kLast : Coefficient::kMore};
    }
    // After the bit 0 comes an ordinary code with a lower level. If the codes for its run go up to
    // the level 12, a level of 3 means 12 + 3. After the bits 10 comes an ordinary code with a
    // shorter run. If the codes for its level go up to the run 26, a run of 3 means 26 + 1 + 3.
    const bool longer_run = window >> 63;
    const int prefix = longer_run ? 2 : 1;
    Coefficient found = codes.find(window << prefix);
    const bool last = found.kind == Coefficient::kLast;
    if (found.kind >= Coefficient::kEscape)
        found.kind = Coefficient::kInvalid;
    else if (longer_run)
        found.run += codes.longest_run[last][std::abs(found.level)] + 1;
    else
        found.level += codes.highest_level[last][found.run] * (found.level < 0 ? -1 : 1);
    found.length += mark.length + prefix;
    return found;
}

}  // namespace zn::mpeg4
