#include "gui/engine/application/wndless.h"

#include "gui/engine/application/win_app.h"
#include "gui/engine/helpers/windows.h"

namespace zn {

int Wndless::Create(const char16_t* class_name, const char16_t* title) {
    if (m_hWnd) return 1;
    if (!GetApp()) return 0;
    if (!class_name_.empty()) class_name = class_name_.c_str();
    if (!class_name) class_name = u"ZNGUI_Wndless";
    RegWndClass(class_name);
    return CreateEx(0, class_name, title, 0, {}, nullptr, 0);
}

}  // namespace zn
