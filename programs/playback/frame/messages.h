// The private messages of the playback console's frame, with what they carry.
#pragma once

#include <cstdint>

namespace zn {

enum PlbMessage : uint32_t {
    // From the media processes; playing/media_news.h has the records.
    kMsgPicture = 11024,    // DecodedPicture*
    kMsgFrameTime = 11025,  // utime*
    kMsgStreamEnd = 11026,  // StreamEnd*
    kMsgSound = 11027,      // MdSound*

    // From the display, as MdDisp::EvtType says.
    kMsgDisplayMode = 11049,
    kMsgFullView = 11050,
    kMsgPictureFormat = 11051,
    kMsgDivision = 11052,

    // From the sessions, as post_responses_to says.
    kMsgResponse = 11075,
    kMsgSessionEnded = 11076,

    // From the context manager, as CtxEvent says.
    kMsgLoggedIn = 11124,
    kMsgMediaConnected = 11125,
    kMsgLoginFailed = 11126,
    kMsgRecorderAdded = 11127,
    kMsgCurrentChanged = 11128,
    kMsgRecorderRemoved = 11129,
    kMsgMediaStopped = 11133,

    kMsgExit = 0x081C,  // like g_uExitAppMsg
};

}  // namespace zn
