// A base for objects that need messages, timers and events, and show nothing.
#pragma once

#include "gui/engine/core/skinned.h"

namespace zn {

class Wndless : public Skinned<CWnd, SkinEngine> {
 public:
    // A name given here is the class of the window, whatever Create is given.
    explicit Wndless(const char16_t* class_name = nullptr)
        : class_name_(class_name ? class_name : u"") {}

    // Makes the hidden top-level window, once. 0 without an application object.
    int Create(const char16_t* class_name = nullptr, const char16_t* title = nullptr);

 private:
    std::u16string class_name_;
};

}  // namespace zn
