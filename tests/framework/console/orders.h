// What a test can have znconsole do, by posting kMsgOrder to its frame.
#pragma once

#include <cstdint>

namespace zntest {

constexpr uint32_t kMsgOrder = 0xBF00;

// In wParam. Another program is told in lParam, by its ZnApp.
enum Order {
    kConnect,
    kLogIn,  // as the owner
    kLogOut,
    kShowOrStart,
    kGoBack,
    kHide,
    kAllowExit,
    kHang,
    kShutDown,
    kKeyboard,
    kWriteToNull,
    kOverflowStack,
};

}  // namespace zntest
