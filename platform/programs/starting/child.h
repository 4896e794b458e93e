// A program that is started and waited for: an installer, the web page's server, a tool of the
// system. To only start a program, use start_program (start.h).
#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace platform {

class ChildProgram {
 public:
    // kAsStarter: the program is killed when its starter ends. But when the starter crashes or is
    // killed, what the program itself has started goes on. kOfItsOwn: the program runs as long as
    // it likes.
    enum class Life { kAsStarter, kOfItsOwn };

    ChildProgram() = default;
    // Ends the program with its process group, unless it has a life of its own.
    ~ChildProgram();
    ChildProgram(const ChildProgram&) = delete;
    ChildProgram& operator=(const ChildProgram&) = delete;

    // Starts a program as start_program does; once for each object. The program reads `input` on
    // its standard input. Returns 0, or a number of errno: ENOENT for no such program, EACCES for
    // one that may not be run, ENOEXEC for a file that is no program.
    int start(std::u16string_view path, const std::vector<std::u16string>& arguments = {},
              std::string_view input = {}, Life life = Life::kAsStarter);

    // The program's exit code, or 128 plus the number of the signal that has ended it. Nothing when
    // it still runs after `limit`, has never run, or was ended by end().
    std::optional<int> wait(std::chrono::milliseconds limit);

    // Once the program has ended: waits until no other process runs in its process group. False
    // when one still runs after `limit`.
    bool wait_for_others(std::chrono::milliseconds limit) const;

    // Kills the program and all other processes in its process group.
    void end();

 private:
    int launch(std::u16string_view path, const std::vector<std::u16string>& arguments,
               std::string_view input, Life life);
    void wait_for_end() const;

    Life life_ = Life::kAsStarter;
    // The process stays a zombie until end(), so that no other process gets its number or its
    // group's number.
    pid_t pid_ = 0;
    int pidfd_ = -1;
    std::thread keeper_;
};

}  // namespace platform
