// A stretch of time, both ends included. For example, the time in which records are missing.
#pragma once

#include <algorithm>

#include "common/types.h"

namespace zn {

struct Stretch {
    utime from = INT64_MAX, to = 0;  // empty at first

    bool empty() const { return from > to; }
    bool holds(const Stretch& other) const { return from <= other.from && other.to <= to; }
    Stretch within(const Stretch& other) const {
        return {std::max(from, other.from), std::min(to, other.to)};
    }
    // Grows until it holds the other one too.
    void add(const Stretch& other) {
        if (!other.empty()) *this = {std::min(from, other.from), std::max(to, other.to)};
    }
};

}  // namespace zn
