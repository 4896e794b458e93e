#include "common/xml/profile.h"

#include <gmock/gmock.h>

#include <thread>

#include "common/files/file_io.h"
#include "common/files/fs.h"

#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

using testing::ElementsAre;

std::u16string file_text(const char16_t* path) {
    FileIO file;
    EXPECT_TRUE(file.Open(path, kFileRead));
    std::u16string text(file.GetFileSize32() / 2, 0);
    file.Read(text.data(), text.size() * 2);
    return text;
}

TEST(ProfileXml, MakesAFileToTheByte) {
    const char16_t* path = u"C:\\new.xml";
    ProfileXml profile;
    int values[] = {1, 0};
    EXPECT_EQ(profile.SetBool(u"a\\b", u"on", values, 2), 1);  // nothing is open
    EXPECT_EQ(profile.GetBool(u"a\\b", u"on", values, 2, 7), 1);
    EXPECT_THAT(values, ElementsAre(1, 0));
    EXPECT_EQ(profile.Open(u"", 1), 7);
    EXPECT_EQ(profile.Open(path, 0), 1);

    ASSERT_EQ(profile.Open(path, 1), 0);
    EXPECT_EQ(file_text(path), u"\uFEFF<?xml version=\"1.0\" encoding=\"UNICODE\"?>");
    EXPECT_EQ(profile.SetBool(u"a\\b", u"on", values, 2), 4);
    EXPECT_EQ(profile.SetBool(u"a\\b", u"on", values, 2), 0);
    fs_attr_mod(path, kAttrReadOnly, 0);
    EXPECT_EQ(profile.Save(), kXmlNotWritten);
    fs_attr_mod(path, 0, kAttrReadOnly);
    EXPECT_EQ(profile.Save(), 0);
    EXPECT_EQ(file_text(path),
              u"\uFEFF<?xml version=\"1.0\" encoding=\"UNICODE\"?>\n"
              u"<a>\n\t<b on=\"true false\"/>\n</a>\n");

    // `profile`, which is closed, must not reach the document that `other` opens.
    profile.Close();
    ProfileXml other;
    ASSERT_EQ(other.Open(path, 0), 0);
    EXPECT_EQ(profile.GetBool(u"a\\b", u"on", values, 2, 7), 4);
    EXPECT_THAT(values, ElementsAre(7, 7));
    EXPECT_EQ(profile.SetBool(u"a\\b", u"on", values, 2), 1);
    EXPECT_EQ(ZnStringW(other.GetPath()), path);
}

TEST(ProfileXml, KeepsWhatADamagedFileHeld) {
    const char16_t* path = u"C:\\damaged.xml";
    for (const std::u16string& damaged :
         {std::u16string(u"<a><b n='1'/><c"), std::u16string(9, 0)}) {
        ASSERT_TRUE(fs_replace_file(path, damaged.data(), damaged.size() * 2));
        fs_mak_dir(u"C:\\damaged.xml.bad");  // so that the damaged file can't be copied there
        ProfileXml profile;
        ASSERT_EQ(profile.Open(path, 1), 0);
        EXPECT_EQ(profile.Save(), kXmlNotWritten);
        fs_del_dir(u"C:\\damaged.xml.bad");
        EXPECT_EQ(profile.Save(), 0);
        EXPECT_EQ(file_text(u"C:\\damaged.xml.bad"), damaged);
        fs_del_file(u"C:\\damaged.xml.bad");
        EXPECT_EQ(profile.Open(path, 1), 0);
        EXPECT_FALSE(fs_is_exist(u"C:\\damaged.xml.bad"));
    }
}

TEST(ProfileXml, NamesElementsByKeyPaths) {
    const std::u16string_view text =
        u"<top><frame><dock id='0'/><other/><dock id='1'/></frame><x><deep id='5'/></x></top>";
    ProfileXml profile;
    ASSERT_EQ(profile.OpenFromMem(text.data(), text.size() * 2), 0);
    const struct {
        const char16_t* path;
        int result, id;
    } cases[] = {
        {u"top\\frame\\dock#1", 0, 1},
        {u"frame.dock", 0, 0},
        {u"top/d?ck#1", 0, 1},
        {u"deep", 0, 5},
        {u"frame\\dock#2", 4, 9},
        {u"frame", 5, 9},
        {u"frame\\deep", 4, 9},
        {u"\\frame\\dock", 4, 9},
        {u"", 4, 9},
        {u"frame\\dock#x", 0, 0},
        {u"frame\\\\dock", 4, 9},
        {u"[a-d]eep", 0, 5},
    };
    for (const auto& c : cases) {
        int32_t ids[2];
        EXPECT_EQ(profile.GetInt32(c.path, u"id", ids, 2, 9), c.result)
            << platform::to_utf8(c.path);
        EXPECT_THAT(ids, ElementsAre(c.id, 9)) << platform::to_utf8(c.path);
    }

    std::u16string text_value = u"old";
    EXPECT_EQ(profile.GetString(u"frame", u"title", &text_value, 1, nullptr), 5);
    EXPECT_EQ(text_value, u"");

    const uint16_t number = 7;
    EXPECT_EQ(profile.SetUint16(u"top\\item#2", u"n", &number, 1), 4);
    EXPECT_EQ(profile.GetChildCnt(u"top", u"item"), 3);
    EXPECT_EQ(profile.GetChildCnt(u"top"), 5);
    EXPECT_EQ(profile.IsExist(u"top\\item#2", u"n"), 0);
    EXPECT_EQ(profile.IsExist(u"top\\item#1", u"n"), 5);
    profile.RemoveAtrb(u"item#2", u"n");
    EXPECT_EQ(profile.IsExist(u"item#2", u"n"), 5);
    profile.RemoveChild(u"top", 0);
    EXPECT_EQ(profile.IsExist(u"frame", nullptr), 4);
    profile.RemoveChild(u"top", -1);
    EXPECT_EQ(profile.GetChildCnt(u"top"), 0);
    profile.Empty(1);
    EXPECT_EQ(profile.IsExist(u"top", nullptr), 4);
}

template <class T>
void expect_kept(int (*get)(XmlHandle, const char16_t*, const char16_t*, T*, int, T),
                 int (*set)(XmlHandle, const char16_t*, const char16_t*, const T*, int),
                 std::type_identity_t<T> first, std::type_identity_t<T> second,
                 const char16_t* text) {
    const XmlHandle document = xml_open_mem(u"", 0);
    const T values[] = {first, second};
    set(document, u"a", u"v", values, 2);
    EXPECT_EQ(ZnStringW(xml_get_value(document, u"a", u"v")), text);
    T read[3];
    EXPECT_EQ(get(document, u"a", u"v", read, 3, first), 0);
    EXPECT_TRUE(read[0] == first && read[1] == second && read[2] == first)
        << platform::to_utf8(text);
    xml_close(document);
}

TEST(ProfileXml, KeepsEveryTypeOfValue) {
    expect_kept(xml_get_bool, xml_set_bool, 0, 1, u"false true");
    expect_kept(xml_get_int8, xml_set_int8, -5, 7, u"-5 7");
    expect_kept(xml_get_uint8, xml_set_uint8, 255, 7, u"255 7");
    expect_kept(xml_get_int16, xml_set_int16, -32768, 7, u"-32768 7");
    expect_kept(xml_get_uint16, xml_set_uint16, 65535, 7, u"65535 7");
    expect_kept(xml_get_int, xml_set_int, -1, 7, u"-1 7");
    expect_kept(xml_get_uint, xml_set_uint, 4294967295, 7, u"4294967295 7");
    expect_kept(xml_get_int32, xml_set_int32, -1, 7, u"-1 7");
    expect_kept(xml_get_uint32, xml_set_uint32, 4294967295, 7, u"4294967295 7");
    expect_kept(xml_get_int64, xml_set_int64, -1, INT64_MAX, u"-1 9223372036854775807");
    expect_kept(xml_get_uint64, xml_set_uint64, 1, UINT64_MAX, u"1 18446744073709551615");
    expect_kept(xml_get_float, xml_set_float, 0.5, -2, u"0.500000 -2.000000");
    expect_kept(xml_get_znstring, xml_set_znstring, u"a b", u"c", u"a b|c");
    expect_kept(xml_get_tstring, xml_set_tstring, u"a b", u"c", u"a b|c");
    expect_kept(xml_get_rect, xml_set_rect, {1, 2, 3, 4}, {-5, 6, 7, 8}, u"1 2 3 4 -5 6 7 8");
    expect_kept(xml_get_size, xml_set_size, {1, 2}, {3, 4}, u"1 2 3 4");
    expect_kept(xml_get_point, xml_set_point, {1, 2}, {3, -4}, u"1 2 3 -4");
    expect_kept(xml_get_color, xml_set_color, 0xFF8000, 0, u"0 128 255 0 0 0");
}

TEST(ProfileXml, ServesSeveralThreads) {
    ProfileXml profile;
    ASSERT_EQ(profile.OpenFromMem(u"", 0), 0);
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t) {
        threads.emplace_back([&, t] {
            for (int i = 0; i < 200; ++i) {
                const ZnStringW path(platform::format(u"list%d\\item#%d", t, i));
                profile.SetInt(path, u"n", &i, 1);
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(profile.GetChildCnt(u"list3", u"item"), 200);
}

constexpr char16_t kKilled[] = u"C:\\killed.xml";
constexpr int kItems = 300;

// Saves the settings again and again, each time with another number in all items.
const zntest::Part writer("settings-writer", [](zntest::Channel& parent) {
    ProfileXml profile;
    profile.Open(kKilled, 1);
    for (int number = 0;; ++number) {
        for (int i = 0; i < kItems; ++i) {
            profile.SetInt(platform::format(u"list\\item#%d", i).c_str(), u"n", &number, 1);
        }
        profile.Save();
        if (number == 0) parent.say("saved");
    }
    return 0;
});

TEST(ProfileXml, SurvivesAKilledWriter) {
    for (int round = 0; round < 20; ++round) {
        zntest::Process other("settings-writer");
        ASSERT_EQ(other.hear(), "saved");
        std::this_thread::sleep_for(std::chrono::microseconds(round * 397));
        other.kill();

        ProfileXml profile;
        ASSERT_EQ(profile.Open(kKilled, 0), 0);
        ASSERT_EQ(profile.GetChildCnt(u"list", u"item"), kItems);
        int first = -1, last = -2;
        profile.GetInt(u"list\\item#0", u"n", &first, 1, -1);
        profile.GetInt(platform::format(u"list\\item#%d", kItems - 1).c_str(), u"n", &last, 1, -1);
        ASSERT_EQ(first, last);
    }
}

}  // namespace
}  // namespace zn
