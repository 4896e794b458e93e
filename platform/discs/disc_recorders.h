// CD and DVD recorders. Each is a drive of the kind "disc", whose folder says what it is:
//
//     E: disc /dev/sr0            a real recorder
//     F: disc discs limit=700M    one that burns into the file "disc.iso" in that folder
//
// The file stands for a rewritable disc with the size of the limit, or of a DVD when there is no
// limit. While there is no file, the disc is blank.
#pragma once

#include <atomic>
#include <functional>
#include <optional>
#include <string>

#include "platform/disks/drives.h"

namespace platform {

struct RecorderFacts {
    std::string vendor, product;
    bool writes_cd = false, writes_dvd = false;
};

struct DiscFacts {
    bool present = false;
    bool blank = false;
    bool writable = false;  // blank, or more can be added
    bool erasable = false;
    int64_t free_bytes = 0;
};

struct BurnJob {
    enum Stage { kWriting, kClosing };

    std::string folder;  // a native path; what the folder holds is added to what is on the disc
    std::string label;
    std::function<void(Stage stage, int percent)> progress;
    const std::atomic<bool>* cancelled;
};

// Each call returns when its work is done. While another program or thread uses the recorder, all
// but recorder() fail. A disc that the desktop has mounted is unmounted first, unless a program
// uses it.
class DiscRecorders {
 public:
    virtual std::optional<RecorderFacts> recorder(const Drive& drive) = 0;
    virtual std::optional<DiscFacts> disc(const Drive& drive) = 0;
    virtual bool erase(const Drive& drive) = 0;
    virtual bool eject(const Drive& drive) = 0;
    // True only when all files are whole on the disc.
    virtual bool burn(const Drive& drive, const BurnJob& job) = 0;

 protected:
    ~DiscRecorders() = default;
};

// Programs look up this function by name in the library zndiscs, so that they load the library only
// on a PC with a recorder. Null when the library cannot start.
extern "C" DiscRecorders* zn_disc_recorders();

}  // namespace platform
