// Tables that say which function of the console takes which answer, notification or setting of a
// recorder:
//
//     void take_key(WchFrame& frame, AppCtx& recorder, const PKB_KPD_CMD_ASK& key) { ...
//     void take_cameras(WchFrame& frame, AppCtx& recorder, const cfgSET_CAMERA& cameras) { ...
//
//     constexpr AnswerRow kAnswers[] = {{kNotifyKeypad, body_to<take_key>}, ...
//     constexpr SettingsRow kSettings[] = {record_to<take_cameras>, ...
//
// ConsoleFrame walks the tables. A function is not called for a refusal, nor for a body or record
// that cannot be read. A function in kAnswers that takes the whole `const Response&` instead
// of the body is called for these, too.
#pragma once

#include "app/context/consoles/responses.h"
#include "app/context/recorders/app_ctx.h"
#include "config/record_types.h"
#include "config/setup_manager.h"

namespace zn {

class ConsoleFrame;

struct AnswerRow {
    uint32_t code;  // response_to(...), or a notification's code
    void (*take)(ConsoleFrame& frame, AppCtx& recorder, const Response& answer);
};

// Settings that a console takes. It loads them again when they have changed on the recorder.
struct SettingsRow {
    uint32_t type;  // a SetupType
    void (*take)(ConsoleFrame& frame, AppCtx& recorder, const PKB_GET_CFG_RSP& answer);
};

namespace answer_detail {

// The types of the frame and of the body in a handler's parameters.
template <class>
struct Taken;
template <class F, class B>
struct Taken<void (*)(F&, AppCtx&, const B&)> {
    using Frame = F;
    using Body = B;
};

template <auto handler>
void take_record(ConsoleFrame& frame, AppCtx& recorder, const PKB_GET_CFG_RSP& answer) {
    using Handler = Taken<decltype(handler)>;
    typename Handler::Body record;
    if (SetupManager().LoadFromMemory(&record, answer.type, answer.image.data(),
                                      answer.image.size()))
        handler(static_cast<typename Handler::Frame&>(frame), recorder, record);
}

}  // namespace answer_detail

template <auto handler>
void body_to(ConsoleFrame& frame, AppCtx& recorder, const Response& answer) {
    using Handler = answer_detail::Taken<decltype(handler)>;
    auto& own = static_cast<typename Handler::Frame&>(frame);
    if constexpr (std::is_same_v<typename Handler::Body, Response>) {
        handler(own, recorder, answer);
    } else if (const auto body = answer.body<typename Handler::Body>()) {
        handler(own, recorder, *body);
    }
}

template <auto handler>
constexpr SettingsRow record_to = {
    kSetupTypeOf<typename answer_detail::Taken<decltype(handler)>::Body>,
    answer_detail::take_record<handler>};

}  // namespace zn
