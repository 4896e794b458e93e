#include "audio/speech/wave.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/files/paths.h"
#include "platform/files/replace.h"

namespace zn {
namespace {

constexpr char kPath[] = "C:\\speech.wav";
std::string native() { return platform::native_path(u"C:\\speech.wav"); }

std::string content() {
    std::ifstream file(native(), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

constexpr char kEmpty[] =
    "RIFF\x24\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\0\0\0";

TEST(Wave, WhatWasWrittenIsRead) {
    CWave wave;
    ASSERT_TRUE(wave.Create(kPath, 1, 1, 8000, 16));
    wave.Close();
    EXPECT_EQ(content(), std::string(kEmpty, 44));

    ASSERT_TRUE(wave.Create(kPath, 1, 1, 8000, 16));
    EXPECT_TRUE(wave.WriteWave(reinterpret_cast<const unsigned char*>("abcdef"), 6));
    ASSERT_TRUE(wave.Open(kPath));
    EXPECT_FALSE(wave.WriteWave(reinterpret_cast<const unsigned char*>("gh"), 2));
    EXPECT_EQ(wave.GetDataSize(), 6);
    EXPECT_EQ(wave.GetWaveFormat().samples_per_second, 8000);
    unsigned char bytes[8] = {};
    uint32_t length = sizeof bytes;
    EXPECT_TRUE(wave.GetAt(2, bytes, &length));
    EXPECT_EQ(length, 4);
    EXPECT_STREQ(reinterpret_cast<char*>(bytes), "cdef");
    EXPECT_FALSE(wave.GetAt(6, bytes, &length));

    ASSERT_TRUE(wave.Load(kPath));
    EXPECT_EQ(*wave.GetAt(5), 'f');
    EXPECT_EQ(wave.GetAt(6), nullptr);
    EXPECT_EQ(wave.GetAt(-1), nullptr);
}

// A file may come from anybody, so the sizes in it may be wrong.
TEST(Wave, TheDataEndsWithTheFile) {
    std::string file(kEmpty, 44);
    file.replace(40, 4, "\xF0\xFF\xFF\xFF");
    file.insert(36, std::string("LIST\3\0\0\0abc\0", 12));
    ASSERT_TRUE(platform::replace_file(native(), file + "12345"));
    CWave wave;
    ASSERT_TRUE(wave.Load(kPath));
    EXPECT_EQ(wave.GetDataSize(), 5);

    for (const auto& [place, text] :
         {std::pair{0, "RIFX"}, {8, "WAVY"}, {16, "\x0F"}, {48, "date"}}) {
        std::string broken = file;
        broken.replace(place, strlen(text), text);
        ASSERT_TRUE(platform::replace_file(native(), broken));
        EXPECT_FALSE(wave.Open(kPath)) << text;
    }
    for (size_t size = 0; size < file.size(); ++size) {
        ASSERT_TRUE(platform::replace_file(native(), file.substr(0, size)));
        EXPECT_FALSE(wave.Open(kPath)) << size;
    }
}

}  // namespace
}  // namespace zn
