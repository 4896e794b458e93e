#include "app/common/shared/desktop_lock.h"

#include <gtest/gtest.h>

#include "platform/files/replace.h"
#include "platform/testing/test_aid.h"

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

const zntest::Part types_sesame("types_sesame", [](zntest::Channel&) {
    DesktopLock lock;
    for (const char key : {'S', 'E', 'S', 'A', 'M', 'E'}) lock.type_key(key);
    return int{lock.is_locked()};
});

TEST(DesktopLock, TheWordMayHaveCapitals) {
    const std::string key(64, 'a');
    const zntest::TempFolder root;
    platform::create_file(root.path() + "/keys",
                          "twofish " + key + "\naes " + key + "\nguest g\nlock Sesame\n");
    EXPECT_EQ(zntest::Process("types_sesame", {}, root.path()).wait(), 1);
}

}  // namespace
}  // namespace zn
