#include "platform/programs/assertion.h"

#include <atomic>

namespace platform {
namespace {

std::atomic<AssertionBox> assertion_box{nullptr};

}  // namespace

AssertionAnswer ask_about_assertion(const std::u16string& place) {
    const AssertionBox box = assertion_box;
    return box ? box(place) : AssertionAnswer::kIgnore;
}

void set_assertion_box(AssertionBox box) { assertion_box = box; }

}  // namespace platform
