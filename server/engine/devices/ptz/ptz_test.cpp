#include <gmock/gmock.h>
#include <sys/stat.h>

#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "server/engine/devices/lines/serial_line.h"
#include "server/engine/devices/ptz/ptz_script.h"

namespace zn {
namespace {

using Bytes = std::vector<uint8_t>;

std::u16string script_with(const std::string& text) {
    const std::string file = platform::root_folder() + "/script.lua";
    platform::replace_file(file, text);
    return platform::suite_path(file);
}

TEST(PtzScript, AFaultCostsOneCommand) {
    const std::string pipe = platform::root_folder() + "/pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const std::string& fault : std::vector<std::string>{
             "io.open('" + pipe + "')",
             "error({})",
             "while true do end",
             "while true do pcall(function() while true do end end) end",
             "local t = {} while true do t[#t + 1] = string.rep('x', 9999) .. #t end",
             "local function deep() return 1 + deep() end deep()",
             "os.execute('true')",
             "io.popen('true')",
             "debug.getregistry()._LOADED.io.popen('true')",
             "require('os')",
             "return 'FF 01 '",
             "return 'FF0'",
         }) {
        PtzScript script(
            script_with("function get_cmdstring(command, a, b, c)"
                        " if command == 'up' then " +
                        fault +
                        " end"
                        " return string.format('%02X%02x%02X', a, b, c) end"));
        EXPECT_EQ(script.Call("up", 1, 2, 3), std::nullopt) << fault;
        EXPECT_NE(script.error(), "");
        EXPECT_EQ(script.Call("down", 1, 0xAB, 3), (Bytes{1, 0xAB, 3})) << fault;
    }
}

TEST(PtzScript, ReadsAScriptAgainAfterAFaultAndCutsLongAnswers) {
    for (const char* fault : {"while true do end", "function get_cmdstring() error('typo') end",
                              "function get_cmdstring() return 'no hex' end"}) {
        PtzScript script(script_with(fault));
        EXPECT_EQ(script.Call("up", 1, 2, 3), std::nullopt);
        script_with(
            "function get_cmdstring() return string.rep('07', 500) .. (io.read() or '') end");
        EXPECT_EQ(script.Call("up", 1, 2, 3), Bytes(100, 7));
    }
}

TEST(SerialLine, TheFastestSpeedSurvivesARecordOf16Bits) {
    EXPECT_EQ(serial_line(1, 0, uint16_t(115200), 8, 0, 0).settings.baud, 115200u);
}

}  // namespace
}  // namespace zn
