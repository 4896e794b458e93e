#include "platform/desktop/dialogs/busy_indicator.h"

#include "platform/desktop/classes/application.h"
#include "platform/desktop/controls/test_parent.h"
#include "platform/windows/clock.h"

namespace platform {
namespace {

TEST_F(ControlTest, TheLitBlockOfABusyIndicatorGoesToAndFro) {
    TestClock clock;
    BusyIndicator busy;
    busy.Create(WS_VISIBLE, {20, 20, 380, 52}, &parent, kId);
    const auto lit_after = [&](int steps) {
        for (int i = 0; i < steps; ++i) {
            clock.advance(100);
            run_pending_messages();
        }
        return busy.Describe();
    };
    EXPECT_EQ(lit_after(0), u"0");
    EXPECT_EQ(lit_after(19), u"19");
    EXPECT_EQ(lit_after(1), u"18");
    EXPECT_EQ(lit_after(19), u"1");
}

}  // namespace
}  // namespace platform
