// When a function that Lua has called fails, Lua leaves it with longjmp, which runs no destructors.
// So these functions have no local object that needs one.
#include "server/engine/devices/ptz/ptz_script.h"

#include <pthread.h>

#include <charconv>
#include <cstdlib>
#include <cstring>
#include <future>
#include <lua5.1/lua.hpp>
#include <thread>
#include <utility>

#include "common/time/clocks.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

constexpr size_t kMostMemory = 8 << 20;
constexpr int64_t kLongestRun = 1000;
constexpr int kStepsBetweenLooks = 1000;
constexpr std::chrono::milliseconds kLongestWait(3 * kLongestRun);
constexpr size_t kMostHanging = 3;

struct Limits {
    size_t memory = 0;  // in use
    int64_t deadline = 0;
};

// Takes from the scripts what could start a program, wait for the recorder's own input, or get
// around the time limit.
constexpr char kTakeAway[] = R"(
    io.input("/dev/null")
    io.popen, io.stdin, dofile, loadfile = nil
    debug.debug, debug.sethook, newproxy = nil
)";

void* allocate(void* limits, void* block, size_t old_size, size_t size) {
    size_t& used = static_cast<Limits*>(limits)->memory;
    if (size > old_size && size - old_size > kMostMemory - used) return nullptr;
    void* const moved = size ? std::realloc(block, size) : nullptr;
    if (size == 0) std::free(block);
    if (moved || size == 0) used += size - old_size;
    return moved;
}

void look_at_clock(lua_State* lua, lua_Debug*) {
    void* limits;
    lua_getallocf(lua, &limits);
    if (hqtime_now_ms() < static_cast<Limits*>(limits)->deadline) return;
    // Looks at every step from now on: otherwise a script that catches the error would go on.
    lua_sethook(lua, look_at_clock, LUA_MASKCOUNT, 1);
    luaL_error(lua, "the script does not end");
}

int load(lua_State* lua) {
    const char* const file = static_cast<const char*>(lua_touserdata(lua, 1));
    for (const lua_CFunction open :
         {luaopen_base, luaopen_table, luaopen_io, luaopen_string, luaopen_math, luaopen_debug}) {
        lua_pushcfunction(lua, open);
        lua_call(lua, 0, 0);
    }
    if (luaL_dostring(lua, kTakeAway) || luaL_loadfile(lua, file)) return lua_error(lua);
    lua_call(lua, 0, 0);
    return 0;
}

struct Question {
    std::string command;
    int numbers[3];
    char answer[2 * PtzScript::kMostBytes + 1] = {};
};

int ask(lua_State* lua) {
    Question& question = *static_cast<Question*>(lua_touserdata(lua, 1));
    lua_getglobal(lua, "get_cmdstring");
    lua_pushstring(lua, question.command.c_str());
    for (const int number : question.numbers) lua_pushinteger(lua, number);
    lua_call(lua, 1 + std::size(question.numbers), 1);
    if (const char* const text = lua_tostring(lua, -1)) {
        std::memcpy(question.answer, text, strnlen(text, sizeof question.answer - 1));
    }
    return 0;
}

std::optional<std::vector<uint8_t>> from_hex(std::string_view text) {
    if (text.size() % 2) return std::nullopt;
    std::vector<uint8_t> bytes;
    for (const char* pair = text.begin(); pair != text.end(); pair += 2) {
        if (std::from_chars(pair, pair + 2, bytes.emplace_back(), 16).ptr != pair + 2) return {};
    }
    return bytes;
}

}  // namespace

// Runs the calls. It owns all that a call touches, because the caller may be gone before the call
// ends.
class PtzScript::Interpreter {
 public:
    explicit Interpreter(std::string file) : file_(std::move(file)) {}
    ~Interpreter() { Close(); }

    void Answer() {
        bytes.reset();
        if ((state_ || Load()) && Protected(ask, &question)) {
            bytes = from_hex(question.answer);
            if (!bytes) error = "its answer is not hexadecimal";
        }
        // Makes the next call read the file again, which may be corrected by then.
        if (!bytes) Close();
    }
    void Close() {
        if (state_) lua_close(std::exchange(state_, nullptr));
    }

    Question question;
    std::optional<std::vector<uint8_t>> bytes;  // the answer; empty after a failure
    std::string error;

 private:
    bool Load();
    bool Protected(int (*function)(lua_State*), void* argument);

    std::string file_;
    Limits limits_;
    lua_State* state_ = nullptr;
};

bool PtzScript::Interpreter::Load() {
    state_ = lua_newstate(allocate, &limits_);
    if (!state_) return false;
    if (Protected(load, file_.data())) return true;
    Close();
    return false;
}

bool PtzScript::Interpreter::Protected(int (*function)(lua_State*), void* argument) {
    limits_.deadline = hqtime_now_ms() + kLongestRun;
    lua_sethook(state_, look_at_clock, LUA_MASKCOUNT, kStepsBetweenLooks);
    if (lua_cpcall(state_, function, argument) == 0) return true;
    constexpr size_t kLongestError = 200;
    const char* const text =
        lua_type(state_, -1) == LUA_TSTRING ? lua_tostring(state_, -1) : "error";
    error.assign(text, strnlen(text, kLongestError));
    lua_settop(state_, 0);
    // The memory that the failed call still has must not count against the next one.
    lua_cpcall(state_, [](lua_State* lua) { return lua_gc(lua, LUA_GCCOLLECT, 0); }, nullptr);
    lua_settop(state_, 0);
    return false;
}

PtzScript::PtzScript(const std::u16string& path) : file_(platform::find_path(path)) {}

// Closes the script on a thread of its own, because that runs its finalisers, which may hang.
PtzScript::~PtzScript() {
    if (interpreter_) RunAside(&Interpreter::Close);
}

std::optional<std::vector<uint8_t>> PtzScript::Call(const char* command, int address, int speed,
                                                    int preset) {
    std::erase_if(hanging_, [](const auto& left) { return left.expired(); });
    if (hanging_.size() >= kMostHanging) return std::nullopt;
    if (!interpreter_) interpreter_ = std::make_shared<Interpreter>(file_);
    interpreter_->question = {command, {address, speed, preset}};
    if (!RunAside(&Interpreter::Answer)) return std::nullopt;
    if (!interpreter_->bytes) error_ = interpreter_->error;
    return interpreter_->bytes;
}

bool PtzScript::RunAside(void (Interpreter::*work)()) {
    std::promise<void> done;
    const std::future<void> ended = done.get_future();
    std::thread thread;
    try {
        thread = std::thread([work, interpreter = interpreter_, done = std::move(done)]() mutable {
            (*interpreter.*work)();
            done.set_value();
        });
    } catch (const std::system_error& failure) {
        error_ = failure.what();
        return false;
    }
    if (ended.wait_for(kLongestWait) == std::future_status::ready) {
        thread.join();
        return true;
    }
    // The thread may run for ever, so it only gets the processor time that nobody else wants.
    const sched_param lowest{};
    pthread_setschedparam(thread.native_handle(), SCHED_IDLE, &lowest);
    thread.detach();
    hanging_.push_back(std::exchange(interpreter_, nullptr));
    error_ = "the script hangs";
    return false;
}

}  // namespace zn
