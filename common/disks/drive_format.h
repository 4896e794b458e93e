// Formats a drive for recordings on a thread of its own, while the program goes on.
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
    virtual ~StgFormat();  // a running format goes on
    StgFormat(const StgFormat&) = delete;
    StgFormat& operator=(const StgFormat&) = delete;

    // Starts to format a volume of this size. When the format ends, `window` gets `message` with
    // the letter in its first parameter, and IsComplete() tells whether it succeeded. Returns 0
    // when the format could not be started; then no message comes.
    int FormatDrive(HWND window, uint32_t message, uint32_t letter, int unused, uint64_t size);

    // Percent and success as last reported by any format in this program. A new format changes them
    // when it reports, not when it starts.
    static int GetPercent();
    static int IsComplete();

 protected:
    // The thread's function. It gets the FormatRequest, and deletes it.
    virtual ThreadProc GetFormatProc() { return FormatProc; }
    static uint32_t FormatProc(void* request);

 private:
    Handle thread_ = 0;
};

}  // namespace zn
