// A message box for news that may be over before anybody reads them.
#pragma once

#include <functional>

#include "gui/engine/desktop.h"

namespace zn {

// As MsgBox, but ends by itself, with 0, soon after `holds` says no.
int NewsBox(const std::function<bool()>& holds, const char16_t* text, const char16_t* caption,
            uint32_t flags);

}  // namespace zn
