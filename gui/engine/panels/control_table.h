// Which class stands for which type of control in a skin, and how its window is made.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

class ResControl;

// Makes the window of a control element in `parent`. Its object is `supplied`, of which this takes
// ownership, or a new one of the class for its type. Null when there is no such class, or the
// window could not be made.
CWnd* create_control(const ResControl& element, CWnd* parent, CWnd* supplied);

}  // namespace zn
