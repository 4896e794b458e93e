#include "programs/setup/frame/keypad.h"

#include "app/panels/status/commands.h"
#include "programs/setup/preview/live_preview.h"

namespace zn {
namespace {

constexpr Keypad::Key kKeys[] = {
    {kKeyWatch, kCmdWatch}, {kKeyPlayback, kCmdPlayback}, {kKeyBackupConsole, kCmdBackupConsole}};

}  // namespace

SetupKeypad::SetupKeypad(const CWnd& frame, const LivePreview& preview)
    : Keypad(frame, kKeys), preview_(preview) {}

int SetupKeypad::division() const { return preview_.is_shown() ? 1 : -1; }

}  // namespace zn
