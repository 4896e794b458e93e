// The private messages of a console's frame, each with what it carries. A row of the frame's table
// (rows.h) gets just that:
//
//     message(kMsgMediaConnected, [](WchFrame& f, const ipkey& key, const MediaConnected& media) {
//
// A reference is valid during the call. A unique_ptr was posted, and belongs to the handler.
#pragma once

#include <memory>

#include "app/context/recorders/app_ctx.h"
#include "app/context/recorders/events.h"
#include "client/media/display/display.h"
#include "client/media/processes/notifications.h"
#include "gui/engine/desktop.h"

namespace zn {

template <class... Carried>
struct FrameMessage {
    uint32_t number;
    constexpr operator uint32_t() const { return number; }
};

// From the context manager; see CtxEvent.
constexpr FrameMessage<const ipkey&> kMsgRecorderAdded{11100};
constexpr FrameMessage<const ipkey&> kMsgLoggedIn{11101};
constexpr FrameMessage<const ipkey&, const LoginFailure&> kMsgLoginFailed{11102};
constexpr FrameMessage<const ipkey&, const MediaConnected&> kMsgMediaConnected{11103};
constexpr FrameMessage<const ipkey&, const MediaStopped&> kMsgMediaStopped{11104};
constexpr FrameMessage<const ipkey&, const ipkey&> kMsgCurrentChanged{11105};  // now, before
constexpr FrameMessage<const ipkey&, AppCtx&> kMsgRecorderRemoved{11106};

// From sessions. ConsoleFrame handles them.
constexpr FrameMessage<Param> kMsgResponse{11110};                   // to construct a Response from
constexpr FrameMessage<uint32_t, uint32_t> kMsgSessionEnded{11111};  // address, port

// From media processes, posted by their threads
constexpr FrameMessage<std::unique_ptr<MdEnd>, MdEndReason> kMsgMediaEnded{11120};
constexpr FrameMessage<std::unique_ptr<MdSound>> kMsgSound{11121};

// From the display; see MdDisp::EvtType.
constexpr FrameMessage<int> kMsgDisplayMode{11130};
constexpr FrameMessage<const PosCamInfo&> kMsgViewAssigned{11131};
constexpr FrameMessage<const PosCamInfo&> kMsgViewRemoved{11132};
constexpr FrameMessage<const MdsPair&> kMsgShownCameras{11133};
constexpr FrameMessage<const SelChgInfo&> kMsgSelection{11134};
constexpr FrameMessage<int, int> kMsgDivision{11135};  // before, now
constexpr FrameMessage<int, int> kMsgSubPage{11136};   // before, now
constexpr FrameMessage<int, int> kMsgFullView{11137};  // position, 1 entered or 0 left
constexpr FrameMessage<int> kMsgLogo{11138};
constexpr FrameMessage<uint32_t, std::unique_ptr<UCAMID>> kMsgPictureFormat{11139};

// From ConsoleFrame itself.
constexpr FrameMessage<> kMsgAskAboutEnd{11140};

// Does the same as g_uExitAppMsg, but has a fixed number, for senders that don't register messages.
constexpr FrameMessage<uint32_t> kMsgExit{2076};

// A console's own messages begin here.
constexpr uint32_t kFirstOwnMessage = 11200;

// Takes ownership of a record whose address came as a parameter of a message.
template <class Record>
std::unique_ptr<Record> own(Param record) {
    return std::unique_ptr<Record>(reinterpret_cast<Record*>(record));
}

// Posts a record from any thread. The record is freed when no handler gets it.
template <class Record, class... More>
void post_record(HWND frame, FrameMessage<std::unique_ptr<Record>, More...> message,
                 std::unique_ptr<Record> record, More... more) {
    const auto drop = [](Param posted, Param) { delete reinterpret_cast<Record*>(posted); };
    const Param second = (Param{0} + ... + static_cast<Param>(more));
    if (post_message(frame, message, as_param(record.get()), second, drop)) record.release();
}

}  // namespace zn
