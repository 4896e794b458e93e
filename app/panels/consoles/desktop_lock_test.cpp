#include "app/common/shared/desktop_lock.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TEST(DesktopLock, OnlyTheWholeWordWithoutAPauseCounts) {
    // '_' is a pause, and \x10 the shift key.
    const std::pair<std::string, bool> cases[] = {{"QVROLM", true},
                                                  {"\x10QVROLM", true},
                                                  {"QVR_OLM", false},
                                                  {"XQVROLM", false},
                                                  {"X_QVROLM", true},
                                                  {"QVROLMQVROLM", false},
                                                  {"HOJKVABMRUPEZICQVROLM", true}};
    for (const auto& [keys, locks] : cases) {
        DesktopLock lock;
        int64_t now = 10'000;
        for (const char key : keys) {
            now += key == '_' ? 1500 : 100;
            if (key != '_') lock.type_key(key, now);
        }
        EXPECT_EQ(lock.is_locked(), locks) << keys;
    }
}

}  // namespace
}  // namespace zn
