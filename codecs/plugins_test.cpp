// Every plug-in as a program meets it: a file in the folder "codec".
#include <gtest/gtest.h>

#include <algorithm>

#include "codecs/testing/loaded_codec.h"
#include "common/files/fs.h"

using namespace zn;

namespace {

// What a program should learn about one plug-in. The extension, without its dot, narrows the
// search; the file is compared with the end of the path found.
struct Expected {
    const char16_t* file;
    const char16_t* extension;
    const char16_t* id;
    const char16_t* type_id;
    const char16_t* name;
};

// An encoder and a decoder of one format have the same type_id but different ids, as with the two
// gsm610audio files or enginew1.dec and live.enc.
constexpr Expected kPlugins[] = {
    {u"gsm610audio.dec", u"dec", u"9EFA4EF8-A1C3-4058-8A8D-5747B5EA517B",
     u"3736277A-B0A4-4104-B67E-DAEF9AD1AE57", u"GSM610Audiog decoder"},
    {u"gsm610audio.enc", u"enc", u"634F22C1-A016-429F-AEC8-87A09C3A8716",
     u"3736277A-B0A4-4104-B67E-DAEF9AD1AE57", u"GSM610Audio encoder"},
    {u"enginew1.dec", u"dec", u"11824330-9CD6-4841-8A02-183653180C62",
     u"6F817A0B-270A-4D8B-8EAE-5D348A6DEF40", u"enginew1 decoder"},
    {u"live.enc", u"enc", u"D37BDD57-2B8B-441E-B3ED-624D6809FFA6",
     u"6F817A0B-270A-4D8B-8EAE-5D348A6DEF40", u"live encoder"},
    {u"mq3mpeg4.dec", u"dec", u"55070473-156E-47C7-9509-4D3AE44372C3",
     u"A255005A-EE37-4384-BF7A-1B579B74D586", u"mq3mpeg4 decoder"},
    {u"record.dec", u"dec", u"5D1C7E62-3B0F-4F0A-9A61-C41E72D80B35",
     u"16799A0D-42F9-4271-896C-7454D2C201B8", u"record decoder"},
    {u"record.enc", u"enc", u"9067A0DA-18B7-45FF-B741-84E289A23C40",
     u"16799A0D-42F9-4271-896C-7454D2C201B8", u"record encoder"},
};

// Uses EXPECT because ASSERT can't stand in a function that returns a value. A bad text is
// reported, and the test goes on.
ZNGUID guid(const char16_t* text) {
    ZNGUID id;
    EXPECT_EQ(guid_from_str(&id, text, 0), 1);
    return id;
}

TEST(CodecPlugins, AreFoundByTypeAndById) {
    for (const Expected& expected : kPlugins) {
        // Adds the index in kPlugins to each failure message, since all plug-ins go through the
        // same checks.
        SCOPED_TRACE(&expected - kPlugins);
        const ZNGUID type_id = guid(expected.type_id);
        PluginLoader loader;
        // The type alone can fit two files, an encoder and its decoder. With the extension,
        // exactly one must remain.
        ASSERT_EQ(loader.Scan(u"codec", expected.extension, &type_id, 0), 1);
        ASSERT_EQ(loader.LocCount(), 1);
        const PluginLoc& found = *loader.Loc(0);
        EXPECT_EQ(found.id, guid(expected.id));
        EXPECT_EQ(found.name, expected.name);
        // The version that GetVer in exports.cpp gives for every plug-in.
        EXPECT_EQ(found.version, (ZNVER{1, 0, 0, 1, 0}));
        EXPECT_TRUE(found.path.str().ends_with(expected.file));

        Plugin* object = nullptr;
        ASSERT_EQ(loader.LoadById(guid(expected.id), object), 1);
        // Takes over the object that the plug-in made. Declared after the loader, it is destroyed
        // before it.
        const std::unique_ptr<Plugin> owner(object);
        const bool decoder = found.path.str().ends_with(u".dec");
        EXPECT_EQ(object->IsClassOf(u"Decoder"), decoder);
        EXPECT_EQ(object->IsClassOf(u"Encoder"), !decoder);
        EXPECT_EQ(object->GetId(), found.id);
        EXPECT_EQ(object->GetTypeId(), type_id);
    }
}

TEST(CodecPlugins, FillTheirNameUpWithZeros) {
    const Param file = fs_dll_load(u"codec\\mq3mpeg4.dec");
    const auto get_name =
        reinterpret_cast<char16_t* (*)(char16_t*)>(fs_dll_get_proc(file, "GetName"));
    ASSERT_TRUE(get_name);
    // One character longer than the plug-in may fill. The x in the last place must survive, which
    // shows that GetName doesn't write past its buffer. The name has 16 characters and 16 zeros
    // follow, so the comparison also fixes kPluginNameSize at 32.
    char16_t name[kPluginNameSize + 1];
    std::ranges::fill(name, u'x');
    EXPECT_EQ(get_name(name), name);
    const std::u16string expected = u"mq3mpeg4 decoder" + std::u16string(16, u'\0') + u"x";
    EXPECT_EQ(std::u16string(name, kPluginNameSize + 1), expected);
    fs_dll_free(file);
}

}  // namespace
