// The protocol of one camera: a Lua script with the function
//
//     get_cmdstring(command, address, speed, preset) -> the bytes to send, as hexadecimal text
//
// A script can start no program. When it fails, runs for more than a second or wants too much
// memory, only that call is lost. Use it on one thread at a time.
//
// Inside Lua's libraries (a pattern that explodes, a file that never opens) nothing can stop a
// script. So each call has a thread of its own, which is left behind when it does not come back.
// While three of these are left behind, no further call is made.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace zn {

class PtzScript {
 public:
    static constexpr size_t kMostBytes = 100;  // of a command; the rest is cut off

    // The first call reads the file. After a call that failed, the next one reads it again.
    explicit PtzScript(const std::u16string& path);
    ~PtzScript();
    PtzScript(const PtzScript&) = delete;
    PtzScript& operator=(const PtzScript&) = delete;

    // No bytes for a command that the protocol does not have. After a failure error() says why.
    std::optional<std::vector<uint8_t>> Call(const char* command, int address, int speed,
                                             int preset);
    const std::string& error() const { return error_; }

 private:
    class Interpreter;

    bool RunAside(void (Interpreter::*work)());

    std::string file_;
    std::shared_ptr<Interpreter> interpreter_;
    std::vector<std::weak_ptr<Interpreter>> hanging_;  // each is kept by its thread
    std::string error_;
};

}  // namespace zn
