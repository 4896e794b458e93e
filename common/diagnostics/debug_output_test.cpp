#include "common/diagnostics/debug_output.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "common/registry/registry.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

TEST(DebugOutput, GoesToTheFileThatASettingNames) {
    const char16_t* path = u"C:\\trace.txt";
    ASSERT_TRUE(set_reg_str(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Zorvane", u"Trace file", path));
    const std::string file = platform::native_path(path);
    for (int i = 0; i < 500 && access(file.c_str(), F_OK) != 0; ++i) {
        nptrace(u"drive %c changed\r\n", u'C');
        usleep(10'000);
    }
    EXPECT_EQ(access(file.c_str(), F_OK), 0);
}

}  // namespace
}  // namespace zn
