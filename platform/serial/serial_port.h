// A serial port: raw bytes, no handshake, and no call that cannot be ended.
//
// One thread may read while another writes; any thread may interrupt them. When the device is
// pulled out, or cannot be opened, later reads and writes look for it and set it up as before. They
// also change to another device when the port's line in "ports" names one.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>

namespace platform {

struct SerialSettings {
    enum Parity { kNone, kOdd, kEven, kMark, kSpace };
    enum StopBits { kOne, kOneAndAHalf, kTwo };

    uint32_t baud = 9600;
    int data_bits = 8;  // 5 to 8
    Parity parity = kNone;
    StopBits stop_bits = kOne;
};

class SerialPort {
 public:
    enum OpenResult {
        kOpen,
        kUnplugged,  // the port has a line in "ports" but no device now
        kRefused,    // no such port, somebody else has it, or the user may not use it
    };
    static constexpr int kNoLimit = -1;
    static constexpr int kInterrupted = -1;
    static constexpr int kLost = -2;

    SerialPort();
    ~SerialPort();
    SerialPort(const SerialPort&) = delete;
    SerialPort& operator=(const SerialPort&) = delete;

    // Closes what was open, and ends an interruption.
    OpenResult open(int number);
    void close();  // interrupts, too
    bool is_plugged() const;

    // False for settings that make no sense or that the device refuses. Settings that were taken
    // also hold for ports that are opened later.
    bool configure(const SerialSettings& settings);

    // Returns how many bytes have arrived, as soon as there are some; 0 when the time ran out, and
    // kLost once when the device is gone or "ports" no longer names it.
    int read(std::span<uint8_t> buffer, int timeout_ms);
    // Returns how many bytes the device took: fewer than all when the time ran out or the device is
    // gone. Without a device it does not wait: a command that arrives minutes late is worse than
    // none.
    int write(std::span<const uint8_t> bytes, int timeout_ms);
    void purge();  // drops what was not read or not sent yet

    // Reads and writes, those that wait and all later ones, answer kInterrupted until the next
    // open().
    void interrupt();

 private:
    class Device;
    OpenResult attach();
    std::shared_ptr<Device> device();
    bool is_named(const Device& device) const;
    void lose(const std::shared_ptr<Device>& device);

    const int interruption_;    // readable while interrupted
    int watch_ = -1;            // watches the root, where "ports" lies; opened by the first read
    mutable std::mutex mutex_;  // guards what follows
    int number_ = 0;            // 0 when closed
    SerialSettings settings_;
    std::shared_ptr<Device> device_;  // calls that wait hold it, too
};

}  // namespace platform
