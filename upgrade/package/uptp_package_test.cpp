#include "upgrade/package/uptp_package.h"

#include <gtest/gtest.h>

#include "common/archives/archive.h"
#include "common/files/fs.h"

namespace zn {
namespace {

constexpr char kGood[] = "TQM\r\n1.0.3.0.20070930\n2007-09-30 12:00:00\nMODEL=DVR16\nTYPE=server";

uint32_t load(UptpPackage& package, const std::string& info) {
    const char16_t* const file = u"C:\\made\\SetupInfo.txt";
    fs_mak_dir(u"C:\\made");
    EXPECT_TRUE(fs_replace_file(file, info.data(), info.size()));
    EXPECT_EQ(ZipComprs().Compress(u"C:\\a.zip", u"C:\\made"), 0);
    return package.LoadPackage(u"C:\\a.zip", u"C:\\unpacked");
}

TEST(UptpPackage, IsLoadedWhenItsFiveLinesAreRight) {
    UptpPackage package;
    ASSERT_EQ(load(package, kGood), 0u);
    EXPECT_EQ(package.GetOEM(), u"TQM");
    EXPECT_EQ(package.GetVer(), u"1.0.3.0.20070930");
    EXPECT_EQ(package.GetFileName(), u"a.zip");
    char start[2];
    EXPECT_EQ(package.GetBuffer(0, start, 2), 2u);
    EXPECT_EQ(std::string(start, 2), "PK");
    EXPECT_TRUE(fs_is_exist(u"C:\\unpacked\\SetupInfo.txt"));

    const auto with = [](std::string text, const std::string& old, const std::string& now) {
        return text.replace(text.find(old), old.size(), now);
    };
    for (const auto& [info, result] : {std::pair(with(kGood, "0930\n", "0930 beta\n"), 0u),
                                       {with(kGood, "1.0.3.0.", "1.0.3."), 1},
                                       {with(kGood, "12:00:00", "noon"), 1},
                                       {with(kGood, "server", "client"), 1},
                                       {with(kGood, "\nTYPE=server", ""), 1},
                                       {std::string(), 1}}) {
        EXPECT_EQ(load(package, info), result) << info;
        EXPECT_EQ(package.IsLoaded(), result == 0);
    }
    // Refuses the folder in which the package itself lies, because that folder would be emptied
    // first.
    EXPECT_EQ(package.LoadPackage(u"C:\\a.zip", u"C:\\"), 1u);
    EXPECT_TRUE(fs_is_exist(u"C:\\a.zip"));
}

TEST(UptpPackage, ComparesVersionsAndKnowsBothNamesOfAnOem) {
    UptpPackage package;
    ASSERT_EQ(load(package, "Tessaro\n1.0.0.10.1" + std::string(kGood + 21)), 0u);
    EXPECT_LT(package.CmprVersion(u"1.0.0.9.1"), 0);
    EXPECT_EQ(package.CmprVersion(u"1.0.0.10.1"), 0);
    EXPECT_GT(package.CmprVersion(u"1.0.0.11.0"), 0);
    EXPECT_EQ(package.CmprOEM(u"tqm"), 0);
    EXPECT_EQ(package.CmprOEM(u"TESSARO"), 0);
    EXPECT_NE(package.CmprOEM(u"other"), 0);
    EXPECT_FALSE(oem_fits(u"TQM", u"Tessaro"));
}

}  // namespace
}  // namespace zn
