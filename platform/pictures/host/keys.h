// Qt's keys and buttons as the numbers that platform::desktop uses.
#pragma once

#include <QKeyEvent>

namespace platform {

uint32_t key_of(const QKeyEvent& event);

// The MK_ flags.
uint32_t flags_of(Qt::KeyboardModifiers modifiers, Qt::MouseButtons buttons);

}  // namespace platform
