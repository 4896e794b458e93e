#include "common/xml/schema.h"

#include <gtest/gtest.h>

#include <thread>

#include "common/text/value_text.h"

namespace zn {
namespace {

struct Door {
    char16_t* name;
    uint8_t open[3];
    XmlList locks;
    XmlList keys;
};
struct Lock {
    uint16_t number;
    XmlList wards;
};
struct Ward {
    int64_t depth;
};

std::unique_ptr<XmlSchema> door_schema() {
    auto ward = std::make_unique<XmlSchema>(u"house\\door\\lock\\ward", sizeof(Ward));
    ward->AddItem({u"depth", kValueInt64, 1, offsetof(Ward, depth), u"-1"});
    auto lock = std::make_unique<XmlSchema>(u"house\\door\\lock", sizeof(Lock));
    lock->AddItem({u"number", kValueUint16, 1, offsetof(Lock, number), u""});
    lock->AddChild(std::move(ward), offsetof(Lock, wards));
    auto door = std::make_unique<XmlSchema>(u"house\\door", sizeof(Door));
    door->AddItem({u"name", kValueText, 1, offsetof(Door, name), u"unnamed"});
    door->AddItem({u"open", kValueUint8, 3, offsetof(Door, open), u"7"});
    door->AddChild(std::move(lock), offsetof(Door, locks));
    door->AddChild(std::make_unique<XmlSchema>(u"house\\door\\key", sizeof(Ward)),
                   offsetof(Door, keys));
    return door;
}

void release(Door& door) {
    for (int i = 0; i < door.locks.count; ++i) {
        delete[] static_cast<char*>(static_cast<Lock*>(door.locks.items)[i].wards.items);
    }
    delete[] static_cast<char*>(door.locks.items);
    delete[] static_cast<char*>(door.keys.items);
    delete[] door.name;
}

TEST(XmlSchema, MapsStructuresWithTheirLists) {
    const std::u16string_view text =
        u"<house><door name='front' open='1 2'><lock number='5'><ward/><ward "
        u"depth='3'/></lock><lock/>"
        u"</door><door/><gate/></house>";
    const XmlHandle document = xml_open_mem(text.data(), text.size() * 2);
    const auto schema = door_schema();
    schema->SetDocument(document);
    ASSERT_EQ(schema->GetNodeItemCount(), 2);
    Door doors[2];
    ASSERT_EQ(schema->GetStruct(doors), 2);

    EXPECT_EQ(ZnStringW(doors[0].name), u"front");
    EXPECT_EQ(doors[0].open[1], 2);
    EXPECT_EQ(doors[0].open[2], 7);
    ASSERT_EQ(doors[0].locks.count, 2);
    const Lock* locks = static_cast<Lock*>(doors[0].locks.items);
    EXPECT_EQ(locks[0].number, 5);
    ASSERT_EQ(locks[0].wards.count, 2);
    EXPECT_EQ(static_cast<Ward*>(locks[0].wards.items)[0].depth, -1);
    EXPECT_EQ(static_cast<Ward*>(locks[0].wards.items)[1].depth, 3);
    EXPECT_EQ(locks[1].wards.items, nullptr);
    EXPECT_EQ(ZnStringW(doors[1].name), u"unnamed");
    EXPECT_EQ(doors[1].locks.items, nullptr);
    EXPECT_EQ(doors[1].locks.count, 0);

    // Writing a single structure deletes nothing: the first door keeps its second <lock/>, although
    // the structure now has only one.
    doors[0].locks.count = 1;
    schema->SetStruct(1, &doors[0]);
    schema->SetStruct(0, &doors[0]);
    EXPECT_EQ(xml_save_mem(document),
              u"\uFEFF<house>\n"
              u"\t<door name=\"front\" open=\"1 2 7\">\n"
              u"\t\t<lock number=\"5\">\n\t\t\t<ward depth=\"-1\"/>\n\t\t\t<ward "
              u"depth=\"3\"/>\n\t\t</lock>\n"
              u"\t\t<lock/>\n"
              u"\t</door>\n"
              u"\t<door name=\"front\" open=\"1 2 7\">\n"
              u"\t\t<lock number=\"5\">\n\t\t\t<ward depth=\"-1\"/>\n\t\t\t<ward "
              u"depth=\"3\"/>\n\t\t</lock>\n"
              u"\t</door>\n"
              u"\t<gate/>\n"
              u"</house>\n");
    // Writing a list replaces all that was there.
    schema->SetStruct(&doors[1], 1);
    EXPECT_EQ(xml_save_mem(document),
              u"\uFEFF<house>\n\t<door name=\"unnamed\" open=\"7 7 7\"/>\n</house>\n");
    schema->GetXmlFileData(&doors[1], u"C:\\doors.xml", 0);
    schema->GetXmlFileData(nullptr, u"C:\\doors.xml", 1);
    EXPECT_FALSE(xml_open(u"C:\\doors.xml", 0));
    schema->GetXmlFileData(&doors[1], u"C:\\doors.xml", 1);
    const XmlHandle file = xml_open(u"C:\\doors.xml", 0);
    const XML_ATTR_ITEM open = {u"open", kValueUint8, 3, offsetof(Door, open), u"0"};
    Door read = {};
    EXPECT_EQ(xml_get_struct(file, u"house\\door", {&open, 1}, &read), 0);
    EXPECT_EQ(read.open[2], 7);
    EXPECT_EQ(xml_set_struct(0, u"house\\door", {&open, 1}, &read), 1);
    xml_close(file);
    release(doors[0]);
    release(doors[1]);
    xml_close(document);
}

// The settings that a console sends may hold an instruction or a declaration with the name of an
// element. The element's values must not go into those.
TEST(XmlSchema, WritesIntoElementsOnly) {
    const std::u16string_view text = u"<a><?b ?><!ENTITY c><b><?c ?></b></a>";
    const XmlHandle document = xml_open_mem(text.data(), text.size() * 2);
    XmlSchema schema(u"a\\b\\c", sizeof(int32_t));
    schema.AddItem({u"n", kValueInt32, 1, 0, u"0"});
    schema.SetDocument(document);
    EXPECT_EQ(schema.GetNodeItemCount(), 0);
    const int32_t number = 5;
    schema.SetStruct(0, &number);
    EXPECT_EQ(schema.GetNodeItemCount(), 1);
    int32_t read = 0;
    schema.GetStruct(0, &read);
    EXPECT_EQ(read, 5);
    xml_close(document);
}

TEST(XmlStruct, KeepsSeveralTextsInAnArrayAndServesTwoThreads) {
    const XmlHandle document = xml_open_mem(u"<a/>", 8);
    const XML_ATTR_ITEM items[] = {{u"names", kValueText, 2, 0, u""}};
    const char16_t *names[] = {u"one", u"two"}, **written = names;
    xml_set_struct(document, u"a\\b", items, &written);
    std::thread other([&] {
        for (int i = 0; i < 5000; ++i) xml_set_struct(document, u"a\\b", items, &written);
    });
    for (int i = 0; i < 5000; ++i) {
        char16_t** read = nullptr;
        xml_get_struct(document, u"a\\b", items, &read);
        EXPECT_EQ(std::u16string(read[0]) + read[1], u"onetwo");
        delete[] read[0];
        delete[] read[1];
        delete[] read;
    }
    other.join();
    char16_t* first = nullptr;
    EXPECT_EQ(xml_get_string(document, u"a\\b", u"names", &first, 1, u""), kXmlDone);
    EXPECT_EQ(std::u16string(first), u"one|two");
    delete[] first;
    xml_close(document);
}

}  // namespace
}  // namespace zn
