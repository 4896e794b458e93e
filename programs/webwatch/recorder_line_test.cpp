#include "programs/webwatch/recorder_line.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TEST(RecorderAddress, ItemsAreReadInAnyOrderAndAQuoteEndsNoValueWhenItIsDoubled) {
    constexpr struct {
        const char16_t *line, *address, *id, *password;
        uint32_t port;
    } kCases[] = {
        {uR"(-w:"" -i:"admin" -p:"12000" -a:"192.168.0.10")", u"192.168.0.10", u"admin", u"",
         12000},
        {uR"(-a:"1.2.3.4" -i:"x"" -a:""10.0.0.9" -w:"p")", u"1.2.3.4", uR"(x" -a:"10.0.0.9)", u"p",
         0},
        {uR"(-w:"""")", u"", u"", u"\"", 0},
        // After two blanks, items can be missed: see recorder_line.h.
        {uR"(-a:"1.2.3.4"  -p:"12000" -i:"ann")", u"1.2.3.4", u"ann", u"", 0},
        {uR"(-a:"1.2.3.4"  -i:"ann" -p:"12000")", u"1.2.3.4", u"", u"", 0},
        // Cut short
        {uR"(-p:"port" -a:"1.2.3.4)", u"1.2.3.4", u"", u"", 0},
        {u"-a:", u"", u"", u"", 0},
        {u"", u"", u"", u"", 0},
    };
    for (const auto& [line, address, id, password, port] : kCases) {
        const RecorderAddress read = read_recorder_line(line);
        EXPECT_TRUE(read.address == address && read.id == id && read.password == password &&
                    read.port == port)
            << "case " << &line - &kCases[0].line;
    }
}

TEST(RecorderAddress, WhatIsWrittenIsReadAgainWhateverIsInIt) {
    const RecorderAddress written{u"1.2.3.4", uR"(x" -a:"10.0.0.9)", u"\"\" -p:\" ", 65535};
    const RecorderAddress read = read_recorder_line(write_recorder_line(written));
    EXPECT_TRUE(read.address == written.address && read.id == written.id &&
                read.password == written.password && read.port == written.port);
}

}  // namespace
}  // namespace zn
