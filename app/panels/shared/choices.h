// Combo boxes whose entries stand for numbers. A panel without the box is no matter.
#pragma once

#include <span>

#include "gui/engine/engine.h"

namespace zn {

struct Choice {
    const char16_t* text_id;
    int32_t value;
};

// In the place of its entries; the first is chosen.
void fill_choices(const SkinEngine& panel, ControlId box, std::span<const Choice> choices);
// The entry with that value, or else the first.
void choose(const SkinEngine& panel, ControlId box, Param value);
// The entry with that value, or else none: `chosen` then leaves a stored value as it is.
void choose_if_listed(const SkinEngine& panel, ControlId box, Param value);
int32_t chosen(const SkinEngine& panel, ControlId box, int32_t otherwise);

}  // namespace zn
