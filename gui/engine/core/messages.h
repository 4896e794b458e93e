// The kinds of skinned window, and the toolkit's private messages.
#pragma once

#include <cstdint>

namespace zn {

// Bits of a window's type (SkinEngine::GetWndType). Every CtrlType includes kWndCtrl.
constexpr uint32_t kWndFrame = 0x2000000;
constexpr uint32_t kWndPanel = 0x4000000;
constexpr uint32_t kWndCtrl = 0x8000000;

// The numbers 1524 to 1628, and 2024, are the toolkit's. The remarks say who gets the message, and
// what its parameters are.
constexpr uint32_t kMsgCallEngine = 1529;     // see call_engine
constexpr uint32_t kMsgBuddyNotify = 1535;    // a copy of WM_NOTIFY, to the sender's buddy
constexpr uint32_t kMsgLoadFrame = 1540;      // see FrameSkinEngine::LoadFrame
constexpr uint32_t kMsgCloseDropWnds = 1541;  // see PostDestroyDropWnd
constexpr uint32_t kMsgDropWndClosed = 1542;  // to the opener; a drop-down's CWnd*, still valid
constexpr uint32_t kMsgPanelClose = 2024;     // to the panel's notify window; its id

}  // namespace zn
