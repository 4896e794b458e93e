#include "app/context/consoles/responses.h"

#include <atomic>

#include "platform/windows/message.h"

namespace zn {
namespace {

// Read by the sessions' threads.
std::atomic<platform::HWND> receiver = nullptr;
std::atomic<uint32_t> response_message = 0, ended_message = 0;

// If the message is never handled, the record's body is freed with the session.
int post_response(const ipkey&, Param record, Param) {
    return platform::post_message(receiver, response_message, record, 0);
}

int post_end(const ipkey& key, Param, Param) {
    return platform::post_message(receiver, ended_message, key.address(), key.port());
}

}  // namespace

void post_responses_to(ZnSession& session, platform::HWND window, uint32_t response,
                       uint32_t ended) {
    receiver = window;
    response_message = response;
    ended_message = ended;
    session.SetCbFunc(kSessionResponse, post_response);
    session.SetCbFunc(kSessionEnded, post_end);
}

Response::Response(Param record) {
    auto* const posted = reinterpret_cast<tagRspSpk*>(record);
    if (!posted || !RemSpk(posted, 0)) return;
    record_ = *posted;
    delete posted;
}

Response::~Response() { delete[] record_.body; }

}  // namespace zn
