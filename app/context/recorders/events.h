// What the context manager tells its owner window, as the messages that SetEvt has bound.
//
// They are sent, never posted. wParam points to the recorder's ipkey and lParam to the record named
// here; both live for the call. A handler may remove contexts and open modal boxes.
#pragma once

#include <cstdint>

namespace zn {

enum CtxEvent : uint32_t {
    kCtxLoggedIn = 1,        // right after kCtxAdded
    kCtxMediaConnected = 2,  // MediaConnected
    kCtxLoginFailed = 3,     // LoginFailure
    kCtxAdded = 7,
    kCtxCurrentChanged = 8,  // the ipkey that was current before
    kCtxRemoved = 9,         // the AppCtx; it and its media processes are deleted after the call
    kCtxMediaStarted = 10,   // MediaResult
    kCtxMediaStepped = 11,   // MediaResult
    kCtxMediaMoved = 12,     // MediaResult
    kCtxMediaStopped = 13,   // MediaStopped
};

struct LoginFailure {
    uint32_t code;         // a PacketResult; kResultFailed when the recorder was not reached
    const char16_t* text;  // may be null
};

struct MediaConnected {
    uint32_t kind, process_id;
};

struct MediaResult {
    int result, forward;
    uint32_t kind;
    uint64_t cameras;
};

struct MediaStopped {
    uint32_t kind;
    uint64_t cameras;
};

}  // namespace zn
