// Qt's keys and buttons by the numbers of the desktop.
#pragma once

#include <QKeyEvent>

namespace platform {

uint32_t key_of(const QKeyEvent& event);

// The MK_ flags.
uint32_t flags_of(Qt::KeyboardModifiers modifiers, Qt::MouseButtons buttons);

}  // namespace platform
