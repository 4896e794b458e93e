// The protocol of one camera: a Lua script with the function
//
//     get_cmdstring(command, address, speed, preset) -> the bytes to send, as hexadecimal text
//
// It can start no program. One that fails, runs for more than a second or wants too much memory
// loses that one call. For one thread at a time.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct lua_State;

namespace zn {

class PtzScript {
 public:
    static constexpr size_t kMostBytes = 100;  // of a command; the rest is cut off

    // The file is read by the first call, and by each further one until that has worked.
    explicit PtzScript(const std::u16string& path);
    ~PtzScript();
    PtzScript(const PtzScript&) = delete;
    PtzScript& operator=(const PtzScript&) = delete;

    // No bytes for a command that the protocol does not have. After a failure error() says why.
    std::optional<std::vector<uint8_t>> Call(const char* command, int address, int speed,
                                             int preset);
    const std::string& error() const { return error_; }

    struct Limits {
        size_t memory = 0;  // in use
        int64_t deadline = 0;
    };

 private:
    bool Load();
    bool Protected(int (*function)(lua_State*), void* argument);

    std::string file_;
    Limits limits_;
    lua_State* state_ = nullptr;
    std::string error_;
};

}  // namespace zn
