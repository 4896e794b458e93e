/*
 * Stands a pseudo-terminal pair in for a serial port: the recorder opens one end through a symlink
 * under its root, and the test sends and receives bytes at the other. Plug makes the pair and the
 * link, Pull removes them, and the other calls work only in between.
 */
#include "tests/devices/wire.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <termios.h>
#include <unistd.h>

#include "platform/files/replace.h"
#include "platform/text/format.h"

namespace zntest {

Wire::Wire(const RealRecorder& recorder, int port, bool usb)
    : device_(recorder.root() + "/adapter" + std::to_string(port)) {
    recorder.WriteFile("ports", recorder.ReadFile("ports") + "COM" + std::to_string(port) + ": \"" +
                                    device_ + (usb ? "\" usb\n" : "\"\n"));
    Plug();
}

// Keeps the near end open, too, so that bytes wait there, unchanged, until the recorder opens it.
void Wire::Plug() {
    far_ = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
    unlockpt(far_);
    near_ = open(ptsname(far_), O_RDWR | O_NOCTTY | O_CLOEXEC);
    termios raw;
    tcgetattr(near_, &raw);
    // By default the terminal would echo, hold bytes until a line ends and translate line ends.
    cfmakeraw(&raw);
    tcsetattr(near_, TCSANOW, &raw);
    EXPECT_EQ(symlink(ptsname(far_), device_.c_str()), 0);
}

void Wire::Pull() {
    unlink(device_.c_str());
    close(near_);
    close(far_);
}

void Wire::Stall() const { EXPECT_EQ(tcflow(near_, TCOOFF), 0); }

void Wire::Send(const std::string& bytes) const { EXPECT_TRUE(platform::write_all(far_, bytes)); }

std::string Wire::Receive(size_t count) const {
    std::string bytes;
    pollfd file{far_, POLLIN, 0};
    // Takes single bytes so that whatever follows the first count stays for the next call; the
    // minute starts anew with each byte.
    for (char c; bytes.size() < count && poll(&file, 1, 60'000) == 1 && read(far_, &c, 1) == 1;) {
        bytes += c;
    }
    return bytes;
}

std::string Wire::ReceiveHex(size_t count) const {
    std::string text;
    for (const uint8_t byte : Receive(count)) {
        text += platform::format(text.empty() ? "%02X" : " %02X", byte);
    }
    return text;
}

}  // namespace zntest
