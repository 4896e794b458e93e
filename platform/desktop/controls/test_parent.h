// A parent for the controls under test, which notes what they tell it, and a user for them.
#pragma once

#include <gmock/gmock.h>

#include "platform/desktop/controls/notices.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/desktop/tree/watched_window.h"

namespace platform {

struct ControlTest : testing::Test {
    static constexpr uint32_t kId = 7;
    static constexpr char kIt[] = "#7";

    ControlTest() { parent.SetForegroundWindow(); }

    // The codes of the commands since the last call.
    std::vector<uint32_t> commands() {
        std::vector<uint32_t> codes;
        for (const MSG& m : std::exchange(parent.got, {})) {
            if (m.message == WM_COMMAND) codes.push_back(high_word(m.wParam));
        }
        return codes;
    }

    template <class Record>
    void on_notice(int32_t code, std::function<Param(Record&)> handle) {
        parent.handler = [=, before = parent.handler](uint32_t message, Param wParam,
                                                      Param lParam) -> std::optional<Param> {
            if (message == WM_NOTIFY && record_of<NMHDR>(lParam).code == code)
                return handle(record_of<Record>(lParam));
            return before ? before(message, wParam, lParam) : std::nullopt;
        };
    }

    void keys(std::initializer_list<const char*> chords) {
        for (const char* chord : chords) user.key(chord);
    }

    WatchedWindow parent{{100, 100, 700, 500}};
    zntest::Driver user;
};

}  // namespace platform
