#include "server/engine/devices/tills/printer_commands.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

using namespace std::string_literals;

// The text that is left of a till's bytes when the commands are taken out. (ESC is \033, FS \034,
// GS \035, RS \036.)
std::string text_of(PrinterCommands& commands, const std::string& bytes) {
    std::string text;
    for (const char byte : bytes) {
        if (const char taken = commands.Take(byte)) text += taken;
    }
    return text;
}

TEST(PrinterCommands, LeavesOutEachCommandWithItsData) {
    const std::string cases[] = {
        "\033!8",
        "\033a\001",
        "\033M1",
        "\033t\002",
        "\033R\015",
        "\0333\012",
        "\0337\007P\002\022#J",  // how the print head heats
        "\022",
        "\0332",
        "\033p\000\031\372"s,  // a drawer
        "\033p\012\015\012",
        "\033B\003\002",  // beeps
        "\020\024\001\000\012"s,
        "\020\004\001",
        "\033\104\010\020\015\000"s,
        "\033*\041\002\000\015\012\015\012\015\012"s,  // pictures
        "\033*\000\002\001"s + std::string(258, '\n'),
        "\035v0\000\002\000\003\000\015\012\015\012\015\012"s,
        "\035*\001\002" + std::string(16, '\r'),
        "\035(L\006\000\060\105\015\012\001\001"s,
        "\0358L\001\001\000\000"s + std::string(257, '\n'),
        "\034p\012\000"s,
        "\034q\002\001\000\001\000"s + std::string(8, '\n') + "\001\000\001\000"s +
            std::string(8, '\n'),
        "\033&\003\200\201\001\n\n\n\002\r\r\r\r\r\r",
        "\035(k\004\000\061\101\062\000"s,  // bar codes
        "\035(k\015\000\061\120\060"s + "0123\r\n4567",
        "\035k\004*A1*\000"s,
        "\035kI\012{B12345678",
        "\035h\015",
        "\035!\021",
        "\033\035t\004",  // switches to Language::kLine
        "\033\035a\012",
        "\033i\001\012",
        "\033B\012\015\000"s,
        "\033E",
        "\033F",
        "\033\007\012\015\007",
        "\034",
        "\033\034pA\015",
        "\033\035S\001\001\000\002\000\000\r\n"s,
        "\033\035yD1\000\002\000\r\n"s,
        "\033b\004\001\002\1201234\r\036",
        "\033K\002\000\r\n"s,
        "\033*rA\033*rQ1\000b\002\000\r\n\033*rB"s,
        "\035a\000"s,  // switches back to kStandard
        "\033E\001",
    };
    PrinterCommands commands;
    for (const std::string& bytes : cases) {
        EXPECT_EQ(text_of(commands, bytes + "WELCOME\r\n"), "WELCOME\r\n")
            << testing::PrintToString(bytes);
    }
}

TEST(PrinterCommands, CommandsThatMovePaperOrHeadSeparateTheText) {
    PrinterCommands commands;
    EXPECT_EQ(text_of(commands, "x\033@Milk\033$\054\0011.20\033d\003Tea\033J\012\035VA\012\014"),
              "x\nMilk\t1.20\nTea\n\n\n");
}

TEST(PrinterCommands, TextComesAgainAfterACommandThatWasNeverFinished) {
    PrinterCommands commands;
    EXPECT_EQ(text_of(commands, "\035v0\000\377\000\377\000???"s), "");
    commands.Forget();
    EXPECT_EQ(text_of(commands, "WELCOME"), "WELCOME");
    EXPECT_EQ(text_of(commands, "\035v0\000\377\377\377\377WELCOME"s), "WELCOME");
}

}  // namespace
}  // namespace zn
