// Rows for a frame's tables of messages and commands:
//
//     const MessageMap* WchFrame::GetMessageMap() const {
//         static const MessageMap map{ConsoleFrame::GetMessageMap(), {
//             message(kMsgSelection, [](WchFrame& f) { f.views.on_selection(); }),
//             message(kMsgDisplayMode, [](WchFrame& f, int mode) { f.screen.on_mode(mode); }),
//
// A handler takes what the message carries, or only the frame.
#pragma once

#include <array>
#include <tuple>

#include "app/console/messages.h"
#include "gui/engine/commands/command.h"

namespace zn {

namespace row_detail {

template <class T>
T carried(Param value) {
    if constexpr (std::is_reference_v<T>) {
        return record_of<std::remove_reference_t<T>>(value);
    } else if constexpr (std::is_pointer_v<T>) {
        return reinterpret_cast<T>(value);
    } else if constexpr (requires { typename T::element_type; }) {
        return own<typename T::element_type>(value);
    } else {
        return static_cast<T>(value);
    }
}

// Takes ownership of what the message carries even when the handler takes only the frame. Otherwise
// posted records would leak.
template <class... Carried, class Frame, class... Taken, size_t... n>
void call(void (*handler)(Frame&, Taken...), Frame& frame,
          [[maybe_unused]] std::array<Param, 2> sent, std::index_sequence<n...>) {
    std::tuple<Carried...> all{carried<Carried>(sent[n])...};
    if constexpr (sizeof...(Taken) == 0) {
        handler(frame);
    } else {
        static_assert(std::is_same_v<std::tuple<Taken...>, std::tuple<Carried...>>,
                      "the message carries something else");
        handler(frame, std::get<n>(std::move(all))...);
    }
}

template <class... Carried, class Frame, class... Taken>
MapEntry message_row(uint32_t number, void (*handler)(Frame&, Taken...)) {
    return {MapCall::kMessage, static_cast<int32_t>(number), 0, 0,
            [handler](CCmdTarget& frame, MapCall& sent) {
                call<Carried...>(handler, static_cast<Frame&>(frame), {sent.wParam, sent.lParam},
                                 std::index_sequence_for<Carried...>());
            }};
}

template <class Frame, class... Taken>
MapEntry registered_row(uint32_t number, void (*handler)(Frame&, Taken...)) {
    return message_row<Taken...>(number, handler);
}

template <class Frame, class... Taken>
CmdEntry command_row(uint32_t id, void (*handler)(Frame&, Taken...)) {
    return {id, [handler](Command& frame, const CmdParam& sent) {
                call<Taken...>(handler, static_cast<Frame&>(frame), {sent.first, sent.second},
                               std::index_sequence_for<Taken...>());
            }};
}

}  // namespace row_detail

template <class... Carried, class Handler>
MapEntry message(FrameMessage<Carried...> message, Handler handler) {
    return row_detail::message_row<Carried...>(message, +handler);
}
// The type of a registered message or a command doesn't say what it carries. The comment at its
// definition does, and the handler's parameters must match it.
template <class Handler>
MapEntry message(uint32_t registered, Handler handler) {
    return row_detail::registered_row(registered, +handler);
}
template <class Handler>
CmdEntry command(uint32_t id, Handler handler) {
    return row_detail::command_row(id, +handler);
}

}  // namespace zn
