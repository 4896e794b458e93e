// Combo boxes whose entries stand for numbers. A panel may lack the box: these functions then do
// nothing.
#pragma once

#include <span>

#include "gui/engine/engine.h"

namespace zn {

struct Choice {
    const char16_t* text_id;
    int32_t value;
};

// Replaces the entries of the box, and chooses the first.
void fill_choices(const SkinEngine& panel, ControlId box, std::span<const Choice> choices);
// Chooses the entry with that value, or the first when there is none.
void choose(const SkinEngine& panel, ControlId box, Param value);
// Chooses the entry with that value, or no entry when the box lacks it.
void choose_if_listed(const SkinEngine& panel, ControlId box, Param value);
// The value of the chosen entry, or `otherwise` when none is chosen. To keep a stored value that
// the box lacks, show it with choose_if_listed(), and pass it here as `otherwise`.
int32_t chosen(const SkinEngine& panel, ControlId box, int32_t otherwise);

}  // namespace zn
