// A number with two controls: a slider, and a small edit beside it. When the user changes one, the
// other follows.
#pragma once

#include "gui/engine/engine.h"

namespace zn {

struct ValueField {
    const char16_t *slider, *edit;
    int least, most;
};

void show_value(const SkinEngine& panel, const ValueField& field, int value);
// The slider's value, or `otherwise` where the skin has no such slider.
int value_of(const SkinEngine& panel, const ValueField& field, int otherwise);

// For the panel's OnNotify and OnCommand: whether the event has brought a new value of this field.
// A typed number outside the range is replaced by the nearest end of the range, unless further
// digits may bring it into the range. An edit that is left empty gets the last value back.
bool follow_slider(const SkinEngine& panel, const ValueField& field, const NotifyEvent& event);
bool follow_edit(const SkinEngine& panel, const ValueField& field, const CmdEvent& event);

}  // namespace zn
