// The threads that serve the lines of a program. One thread serves up to ten lines, and ends with
// the last of them.
#pragma once

#include <memory>
#include <thread>
#include <vector>

namespace zn {

class Line;

class Receiver {
 public:
    // Gives the line to a thread that has room, or to a new one; null when no new one can be made.
    static std::shared_ptr<Receiver> serve(std::shared_ptr<Line> line);
    // Joins the threads that have let go of their last line.
    static void join_finished();

    Receiver();
    ~Receiver();

    // Makes the thread look at its lines again.
    void wake() const;
    bool is_this_thread() const;

 private:
    void run();
    void serve_once(const std::vector<std::shared_ptr<Line>>& lines);
    void drop(const std::shared_ptr<Line>& line);

    const int wake_fd_;
    std::thread thread_;
    std::vector<std::shared_ptr<Line>> lines_;  // guarded by the pool's lock; once empty, stays so
};

}  // namespace zn
