// "running.dat" beside the program: there as long as the recorder records, with the time of its
// last second. One that is found at the start tells of a recorder that was killed, or whose PC went
// off.
#pragma once

#include "common/files/file_io.h"

namespace zn {

class ServerLog;

class LifeSign {
 public:
    // If the file is there, logs that the last run did not end in order, and for how long nothing
    // was recorded. That counts from `last_picture` if it is newer than the file's time: an old
    // version of the recorder, which doesn't write this file, may have run in between.
    LifeSign(ServerLog& log, utime last_picture);
    ~LifeSign();
    void Give();  // once a second

 private:
    FileIO file_;
};

}  // namespace zn
