// The event log of a real recorder, in the real console.
#include <gtest/gtest.h>

#include "services/identity/server_info.h"
#include "tests/watch/watch_console.h"

namespace zntest {
namespace {

TEST(SetupLog, FindsWhatTheRecorderHasDone) {
    ServedRecorder recorder{2};
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    zn::SetServerLoginUser(u"admin", u"");
    Driver console("zncsset", {}, {"ZORVANE_SCREENS=1280x720"});
    console.patience = std::chrono::seconds(30);
    console.click("IDC_MAINCTG", platform::POINT{124 * 5 + 62, 16});
    console.click("IDC_SUBCTG", platform::POINT{148 + 74, 20});
    console.wait_text("IDP_SYS_SET", "loaded");
    console.click("IDC_LOG_INFO_BTN");
    console.click("IDC_LOG_SEARCH_BTN");
    console.wait_text("IDC_LOG_VIEW_LIST", "System On");
    if (const char* const folder = getenv("ZN_PICTURES"))
        console.picture(folder + std::string("/event-log-real.png"));
    console.click("IDP_LOG/IDC_CANCEL");
    console.wait_gone("IDP_LOG");
    EXPECT_FALSE(console.visible("IDP_MSGBOX"));
}

}  // namespace
}  // namespace zntest
