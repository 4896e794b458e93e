// Keeps the input of each camera, and changes it when the camera's source changes.
#pragma once

#include <mutex>
#include <vector>

#include "platform/board/inputs/input.h"
#include "platform/board/inputs/source.h"

namespace platform::board {

class Stream;

class Switchboard {
 public:
    explicit Switchboard(CameraNotice notice) : notice_(std::move(notice)) {}
    ~Switchboard();

    // Gives each camera the input for its source. A camera without a source shows a room that the
    // program draws, but is off as soon as any camera has a stream. Cameras whose source stays are
    // not disturbed. Only one thread calls it. False when a camera has to be tried again with the
    // next call, because there was no thread for it.
    bool connect(Sources sources);
    // Null for a camera that is off, has no readable source, or could not get a thread yet.
    std::shared_ptr<Input> input(int camera) const;
    bool is_off(int camera) const;

 private:
    std::shared_ptr<Input> make_input(int camera, const Source& source);
    void tell_trouble(const Source& source, const std::string& trouble) const;

    const CameraNotice notice_;
    std::vector<std::shared_ptr<Stream>> streams_, leaving_;
    mutable std::mutex mutex_;  // guards the next two
    Sources sources_;
    std::array<std::shared_ptr<Input>, kBoardCameras> inputs_;
};

}  // namespace platform::board
