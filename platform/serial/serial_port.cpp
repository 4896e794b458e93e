#include "platform/serial/serial_port.h"

// For termios2, which takes any speed, unlike the C library's termios.
#include <asm/termbits.h>
#include <errno.h>
#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <utility>

#include "platform/files/root.h"
#include "platform/serial/ports.h"

namespace platform {
namespace {

constexpr int kLookAgainMs = 1000;  // for a device that is not there

class Deadline {
 public:
    explicit Deadline(int ms) : limited_(ms >= 0), end_(Clock::now() + Ms(ms)) {}

    int left_ms() const {
        if (!limited_) return SerialPort::kNoLimit;
        return std::max<int64_t>(std::chrono::ceil<Ms>(end_ - Clock::now()).count(), 0);
    }
    int left_ms(int at_most) const { return limited_ ? std::min(left_ms(), at_most) : at_most; }

 private:
    using Clock = std::chrono::steady_clock;
    using Ms = std::chrono::milliseconds;
    bool limited_;
    Clock::time_point end_;
};

// False when interrupted. A device of -1 is not waited for.
bool wait_for(int device, short event, int interruption, int ms) {
    pollfd files[] = {{interruption, POLLIN, 0}, {device, event, 0}};
    poll(files, std::size(files), ms);
    return !files[0].revents;
}

bool makes_sense(const SerialSettings& settings) {
    return settings.baud > 0 && settings.data_bits >= 5 && settings.data_bits <= 8 &&
           static_cast<unsigned>(settings.parity) <= SerialSettings::kSpace &&
           static_cast<unsigned>(settings.stop_bits) <= SerialSettings::kTwo;
}

// Whether the device is gone, after a read or write that moved nothing.
bool is_gone(ssize_t result) { return result == 0 || (errno != EAGAIN && errno != EINTR); }

}  // namespace

class SerialPort::Device {
 public:
    explicit Device(const std::string& path)
        : path(path), fd(::open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC)) {}
    ~Device() {
        if (fd >= 0) ::close(fd);
    }
    Device(const Device&) = delete;
    Device& operator=(const Device&) = delete;

    bool set_up(const SerialSettings& settings) const {
        constexpr tcflag_t kSizes[] = {CS5, CS6, CS7, CS8};
        constexpr tcflag_t kParities[] = {0, PARENB | PARODD, PARENB, PARENB | CMSPAR | PARODD,
                                          PARENB | CMSPAR};
        termios2 line = {};
        line.c_cflag = BOTHER | CREAD | CLOCAL | kSizes[settings.data_bits - 5] |
                       kParities[settings.parity] |
                       (settings.stop_bits == SerialSettings::kOne ? 0 : CSTOPB);
        line.c_iflag = IGNBRK;
        line.c_ispeed = line.c_ospeed = settings.baud;
        line.c_cc[VMIN] = 1;
        return ioctl(fd, TCSETS2, &line) == 0;
    }

    const std::string path;
    const int fd;
};

SerialPort::SerialPort() : interruption_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}
SerialPort::~SerialPort() {
    ::close(interruption_);
    if (watch_ >= 0) ::close(watch_);
}

SerialPort::OpenResult SerialPort::open(int number) {
    std::lock_guard lock(mutex_);
    eventfd_t interruptions;
    eventfd_read(interruption_, &interruptions);
    device_.reset();
    number_ = number;
    return attach();
}

// Called under the lock. Refuses a device that another SerialPort has open, in this program or in
// another, because two readers would each get only some of its bytes.
SerialPort::OpenResult SerialPort::attach() {
    const std::vector<NamedPort> ports = serial_ports();
    const auto port = std::ranges::find(ports, number_, &NamedPort::number);
    if (port == ports.end() || interruption_ < 0) return kRefused;
    if (!port->present) return kUnplugged;
    auto device = std::make_shared<Device>(port->device);
    if (device->fd < 0 || flock(device->fd, LOCK_EX | LOCK_NB) != 0 || !device->set_up(settings_)) {
        return kRefused;
    }
    device_ = std::move(device);
    return kOpen;
}

std::shared_ptr<SerialPort::Device> SerialPort::device() {
    std::lock_guard lock(mutex_);
    if (!device_ && number_) attach();
    return device_;
}

bool SerialPort::is_named(const Device& device) const {
    const std::vector<NamedPort> ports = serial_ports();
    const std::lock_guard lock(mutex_);
    return std::ranges::any_of(ports, [&](const NamedPort& port) {
        return port.number == number_ && port.device == device.path;
    });
}

void SerialPort::lose(const std::shared_ptr<Device>& device) {
    std::lock_guard lock(mutex_);
    if (device_ == device) device_.reset();
}

void SerialPort::close() {
    interrupt();
    std::lock_guard lock(mutex_);
    number_ = 0;
    device_.reset();
}

bool SerialPort::is_plugged() const {
    std::lock_guard lock(mutex_);
    return device_ != nullptr;
}

bool SerialPort::configure(const SerialSettings& settings) {
    if (!makes_sense(settings)) return false;
    std::lock_guard lock(mutex_);
    if (device_ && !device_->set_up(settings)) {
        if (errno != EIO) return false;
        device_.reset();  // pulled out meanwhile
    }
    settings_ = settings;
    return true;
}

int SerialPort::read(std::span<uint8_t> buffer, int timeout_ms) {
    if (buffer.empty()) return 0;
    // Without a watch, as before the first read, the file "ports" may have changed unnoticed.
    bool has_changed = watch_ < 0;
    if (has_changed) watch_ = watch_root();
    const Deadline deadline(timeout_ms);
    do {
        const std::shared_ptr<Device> open = device();
        pollfd files[] = {
            {interruption_, POLLIN, 0}, {watch_, POLLIN, 0}, {open ? open->fd : -1, POLLIN, 0}};
        const int patience = open ? deadline.left_ms() : deadline.left_ms(kLookAgainMs);
        poll(files, std::size(files), has_changed ? 0 : patience);
        if (files[0].revents) return kInterrupted;
        for (char events[4096]; ::read(watch_, events, sizeof events) > 0;) has_changed = true;
        const bool may_differ = std::exchange(has_changed, false);
        if (!open) continue;
        if (!may_differ || is_named(*open)) {
            const ssize_t size = ::read(open->fd, buffer.data(), buffer.size());
            if (size > 0) return size;
            if (!is_gone(size)) continue;
        }
        lose(open);
        return kLost;
    } while (deadline.left_ms() != 0);
    return 0;
}

int SerialPort::write(std::span<const uint8_t> bytes, int timeout_ms) {
    if (!wait_for(-1, 0, interruption_, 0)) return kInterrupted;
    const Deadline deadline(timeout_ms);
    std::shared_ptr<Device> open = device();
    if (open && !is_named(*open)) {
        lose(open);
        open = device();
    }
    size_t written = 0;
    for (bool first_device = true; open && written < bytes.size();) {
        if (!wait_for(open->fd, POLLOUT, interruption_, deadline.left_ms())) return kInterrupted;
        const ssize_t size = ::write(open->fd, &bytes[written], bytes.size() - written);
        if (size > 0) {
            written += size;
        } else if (is_gone(size)) {
            // The device may have been pulled out and plugged in again unnoticed. So it is opened
            // anew, once, unless it has already taken some of the bytes.
            lose(open);
            open.reset();
            if (written == 0 && std::exchange(first_device, false)) open = device();
        } else if (deadline.left_ms() == 0) {
            break;
        }
    }
    return written;
}

void SerialPort::purge() {
    if (const std::shared_ptr<Device> open = device()) ioctl(open->fd, TCFLSH, TCIOFLUSH);
}

void SerialPort::interrupt() { eventfd_write(interruption_, 1); }

}  // namespace platform
