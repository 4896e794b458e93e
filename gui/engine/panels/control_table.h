// Which class stands for which type of control in a skin, and how its window is made.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

class ResControl;

// Makes the window of a control element in `parent`. The control's object is `supplied`, or without
// that a new one of the class for the element's type. Null when there is no such class, or the
// window could not be made; `supplied` is then deleted.
CWnd* create_control(const ResControl& element, CWnd* parent, CWnd* supplied);

}  // namespace zn
