// Formatting a drive for recordings, beside the program's other work.
#pragma once

#include "common/sync/threads.h"
#include "common/types.h"
#include "platform/windows/window.h"

namespace zn {

using platform::HWND;

struct FormatRequest {
    HWND window;
    uint32_t message;
    uint32_t letter;
    uint32_t cluster_size;  // bytes
};

class StgFormat {
 public:
    StgFormat() = default;
    virtual ~StgFormat();  // a format that runs goes on
    StgFormat(const StgFormat&) = delete;
    StgFormat& operator=(const StgFormat&) = delete;

    // Starts to format a volume of this size. The window gets the message with the letter in its
    // first parameter when that is over; IsComplete() then tells whether it succeeded. 0 when it
    // could not be started, and no message comes.
    int FormatDrive(HWND window, uint32_t message, uint32_t letter, int unused, uint64_t size);

    // What the last report of any format in this program said: a new format changes them as it
    // goes on, not when it starts.
    static int GetPercent();
    static int IsComplete();

 protected:
    // What runs on the thread. It gets the request, and deletes it.
    virtual ThreadProc GetFormatProc() { return FormatProc; }
    static uint32_t FormatProc(void* request);

 private:
    Handle thread_ = 0;
};

}  // namespace zn
