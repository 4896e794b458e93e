// What a control knows, kept apart from how it is painted. A model works without a window; the
// control derives from it, and so offers its operations and hears of its changes.
#pragma once

#include <cstddef>

namespace zn {

class Model {
 public:
    virtual ~Model() = default;

 protected:
    virtual void on_change() {}
};

template <class Sequence>
int count_of(const Sequence& sequence) {
    return static_cast<int>(sequence.size());
}

// Null for an index that the sequence does not have.
template <class Sequence>
auto element_at(Sequence& sequence, int index) -> decltype(&sequence[0]) {
    return index >= 0 && index < count_of(sequence) ? &sequence[index] : nullptr;
}

}  // namespace zn
