#include "platform/serial/serial_port.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <termios.h>
#include <unistd.h>

#include <future>

#include "platform/files/replace.h"
#include "platform/files/root.h"

namespace platform {
namespace {

constexpr int kLong = 60'000;

// The far end of the line of COM3.
class Plug {
 public:
    explicit Plug(const std::string& name = "adapter")
        : path(root_folder() + '/' + name), fd(posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC)) {
        unlockpt(fd);
        EXPECT_EQ(symlink(ptsname(fd), path.c_str()), 0);
    }
    ~Plug() {
        unlink(path.c_str());
        close(fd);
    }

    void send(const std::string& bytes) const { EXPECT_TRUE(write_all(fd, bytes)); }
    std::string receive(size_t size) const {
        std::string bytes;
        for (char c; bytes.size() < size && read(fd, &c, 1) == 1;) bytes += c;
        return bytes;
    }

    const std::string path;
    const int fd;
};

class Serial : public testing::Test {
 protected:
    Serial() { name_device("adapter"); }

    static void name_device(const std::string& name) {
        replace_file(root_folder() + "/ports", "COM3: \"" + root_folder() + '/' + name + "\"\n");
    }
    int write(const std::string& bytes, int ms = kLong) {
        return port_.write({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}, ms);
    }
    std::string read(size_t size) {
        std::string bytes;
        for (uint8_t c; bytes.size() < size;) {
            const int count = port_.read({&c, 1}, kLong);
            if (count == 1) bytes += c;
            if (count == 0 || count == SerialPort::kInterrupted) break;
        }
        return bytes;
    }

    SerialPort port_;
};

TEST_F(Serial, EveryBytePassesUnchangedAndOnlyOneHasThePort) {
    const Plug plug;
    ASSERT_EQ(port_.open(3), SerialPort::kOpen);
    std::string all;
    for (int byte = 0; byte < 256; ++byte) all += static_cast<char>(byte);
    plug.send(all);
    EXPECT_EQ(read(256), all);
    EXPECT_EQ(write(all), 256);
    EXPECT_EQ(plug.receive(256), all);

    EXPECT_FALSE(port_.configure({.data_bits = 9}));
    SerialPort other;
    EXPECT_EQ(other.open(3), SerialPort::kRefused);
    EXPECT_EQ(other.open(4), SerialPort::kRefused);
    port_.close();
    EXPECT_EQ(other.open(3), SerialPort::kOpen);
}

TEST_F(Serial, APortThatIsPluggedInAgainWorksAsBefore) {
    ASSERT_EQ(port_.open(3), SerialPort::kUnplugged);
    ASSERT_TRUE(port_.configure({.baud = 19200, .stop_bits = SerialSettings::kTwo}));
    EXPECT_EQ(write("lost"), 0);
    {
        const Plug plug;
        EXPECT_EQ(write("a"), 1);
    }
    {
        const Plug plug;  // the first write meets the dead device
        EXPECT_EQ(write("b"), 1);
        EXPECT_EQ(plug.receive(1), "b");
        termios line;
        tcgetattr(plug.fd, &line);
        EXPECT_TRUE(line.c_cflag & CSTOPB);
    }
    auto reader = std::async(std::launch::async, [&] { return read(1); });
    while (port_.is_plugged()) usleep(1000);
    const Plug plug;
    while (!port_.is_plugged()) usleep(1000);
    plug.send("c");
    EXPECT_EQ(reader.get(), "c");
}

TEST_F(Serial, ACorrectedLineCountsAlsoForAReaderThatSleeps) {
    const Plug wrong, right("other");
    ASSERT_EQ(port_.open(3), SerialPort::kOpen);
    auto reader = std::async(std::launch::async, [&] { return read(1); });
    name_device("other");
    right.send("a");
    EXPECT_EQ(reader.get(), "a");
    name_device("adapter");
    EXPECT_EQ(write("b"), 1);
    EXPECT_EQ(wrong.receive(1), "b");
}

TEST_F(Serial, NoCallWaitsForEver) {
    const Plug plug;
    ASSERT_EQ(port_.open(3), SerialPort::kOpen);
    uint8_t byte;
    EXPECT_EQ(port_.read({&byte, 1}, 10), 0);
    const std::string flood(1 << 20, 'x');
    EXPECT_LT(write(flood, 10), std::ssize(flood));

    auto reader = std::async(std::launch::async,
                             [&] { return port_.read({&byte, 1}, SerialPort::kNoLimit); });
    auto writer =
        std::async(std::launch::async, [&] { return write(flood, SerialPort::kNoLimit); });
    port_.interrupt();
    EXPECT_EQ(reader.get(), SerialPort::kInterrupted);
    EXPECT_EQ(writer.get(), SerialPort::kInterrupted);
}

}  // namespace
}  // namespace platform
