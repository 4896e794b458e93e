// What a test can have znconsole do, by posting kMsgOrder to its frame.
#pragma once

#include <cstdint>

namespace zntest {

constexpr uint32_t kMsgOrder = 0xBF00;

// The order is in wParam. If it concerns another program, that one's ZnApp is in lParam.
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
