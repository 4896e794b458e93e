// Posts a session's answers and notifications to a window, so that the GUI thread handles them:
//
//     post_responses_to(*context->GetSession(), m_hWnd, kMsgResponse, kMsgSessionEnded);
//
//     Param Frame::OnResponse(Param record, Param) {
//         const Response response(record);
//         if (response.code() == response_to(kPkGetSvrInfo)) {
//             if (const auto info = response.body<PKB_SVR_INFO_RSP>()) ...
#pragma once

#include "client/session/session.h"
#include "platform/windows/window.h"
#include "services/packets/codes.h"

namespace zn {

// A program uses one window for all its sessions. The message `response` carries a Response's
// record in wParam. The message `ended` carries the recorder's address and port; its handler calls
// RemCtx. Removing a context sends no `ended`.
void post_responses_to(ZnSession& session, platform::HWND window, uint32_t response,
                       uint32_t ended);

// Owns an answer or notification that was posted. If its session has ended meanwhile, the object is
// false and its code is 0.
class Response {
 public:
    explicit Response(Param record);
    ~Response();
    Response(const Response&) = delete;
    Response& operator=(const Response&) = delete;

    explicit operator bool() const { return record_.code != 0; }
    ipkey key() const { return {record_.address, record_.port}; }
    uint32_t code() const { return record_.code; }
    uint32_t result() const { return record_.result; }  // a PacketResult

    // Empty when the recorder has refused, or when the bytes do not fit.
    template <class Body>
    std::optional<Body> body() const {
        if (result() != kResultOk) return std::nullopt;
        return read_body<Body>(PacketView(record_.body, record_.length));
    }

 private:
    tagRspSpk record_{};
};

}  // namespace zn
