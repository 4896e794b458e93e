#include "platform/machine/secrets.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/files/owner/last_good.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

using testing::HasSubstr;

const zntest::Part reveal("reveal", [](zntest::Channel& parent) {
    parent.say(to_utf8(reveal_secret(to_utf16(zntest::part_arguments()[0])).value_or(u"none")));
    return 0;
});

TEST(Secrets, OnlyTheProgramsOfThisPcReadThem) {
    const std::u16string text = protect_secret(u"sésame").value();
    EXPECT_NE(text, protect_secret(u"sésame"));
    EXPECT_EQ(zntest::Process("reveal", {to_utf8(text)}).hear(), "sésame");
    const zntest::TempFolder other_pc;
    EXPECT_EQ(zntest::Process("reveal", {to_utf8(text)}, other_pc.path()).hear(), "none");

    std::u16string changed = text;
    changed[20] = changed[20] == 'A' ? 'B' : 'A';
    for (const std::u16string& bad : {changed, text.substr(0, 8), std::u16string(u"plain!")}) {
        EXPECT_FALSE(reveal_secret(bad));
    }
    struct stat key;
    ASSERT_EQ(stat((root_folder() + "/pc.key").c_str(), &key), 0);
    EXPECT_EQ(key.st_mode & 077, 0u);
}

TEST(Secrets, OutliveTheirKeyFile) {
    const std::string path = root_folder() + "/pc.key", copy = last_good_copy("pc.key");
    const std::u16string text = protect_secret(u"sésame").value();
    EXPECT_EQ(mend_pc_key(), "");
    for (const std::string& damage : {std::string(), std::string("cut"), std::string(200, 'x')}) {
        replace_file(path, damage);
        EXPECT_EQ(reveal_secret(text), u"sésame");
        EXPECT_THAT(mend_pc_key(), HasSubstr("last good copy"));
        EXPECT_EQ(mend_pc_key(), "");
    }
    unlink(path.c_str());
    EXPECT_EQ(reveal_secret(protect_secret(u"new").value()), u"new");
    EXPECT_EQ(reveal_secret(text), u"sésame");
    EXPECT_NE(mend_pc_key(), "");
    replace_file(copy, std::string(200, 'x'));
    EXPECT_EQ(mend_pc_key(), "") << "the copy is made anew";
    unlink(path.c_str());
    EXPECT_EQ(reveal_secret(text), u"sésame");
}

TEST(Secrets, AFieldIsProtectedInItsPlace) {
    char16_t field[256] = u"password";
    ASSERT_TRUE(protect_field(field, sizeof field));
    EXPECT_NE(std::u16string(field, 8), u"password");
    // Equal blocks would show the password's length.
    EXPECT_NE(std::u16string(field + 8, 8), std::u16string(field + 16, 8));
    ASSERT_TRUE(reveal_field(field, sizeof field));
    EXPECT_EQ(std::u16string(field), u"password");
    EXPECT_FALSE(protect_field(field, 10));
}

}  // namespace
}  // namespace platform
