// Reads the coefficients of a block.
#pragma once

#include "codecs/mpeg4core/stream/codes.h"
#include "codecs/mpeg4core/stream/scan_orders.h"

namespace zn::mpeg4 {

// Reads a coefficient that has no code of its own, but follows the mark kEscape. Only for a window
// for which codes.find() gives kEscape or kInvalid. Returns kInvalid for an invalid code.
Coefficient read_escaped(uint64_t window, const CoefficientCodes& codes);

// Gives each coefficient that is not zero as store(place in raster order, level), beginning with
// the `next`-th of the scan order. False when the data makes no sense; the coefficients before
// the fault have been stored.
template <class Store>
bool read_coefficients(BitReader& bits, const CoefficientCodes& codes, const ScanOrder& scan,
                       int next, Store store) {
    for (BitReader reader = bits;; ++next) {
        const uint64_t window = reader.window();
        Coefficient found = codes.find(window);
        if (found.kind >= Coefficient::kEscape) [[unlikely]]
            found = read_escaped(window, codes);
        reader.skip(found.length);
        next += found.run;
        const bool valid = next < 64 && found.kind != Coefficient::kInvalid;
        if (valid) [[likely]]
            store(scan[next], found.level);
        if (!valid || found.kind == Coefficient::kLast) {
            bits = reader;
            return valid;
        }
    }
}

}  // namespace zn::mpeg4
