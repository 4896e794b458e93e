/*
 * Runs SetupManager against real files and compares three forms of a configuration: the record,
 * the bytes of its file and the image that goes to a console. Tests for all record types go
 * through for_each_type, with fill() to supply values and image_of() and file_bytes() to fetch
 * bytes. The merging tests pass short XML texts to UpdateRepository and load the file again. The
 * tests on DamagedSetup write broken bytes past the manager, then look at the result, the file and
 * the copy kept beside it as ".bad". Each test starts from the empty folder that SetUp makes.
 */
#include "config/setup_manager.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "common/files/fs.h"
#include "common/text/value_text.h"
#include "config/types/defaults.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

// A path in the form of Windows. A test that calls the host's own stat() has to translate it with
// platform::find_path first.
constexpr char16_t kFolder[] = u"C:\\app\\setup";

// Holds no data. An object of it lets a function deduce the whole list of classes from one
// argument.
template <class... Records>
struct RecordList {};

// The classes of the types 1 to 40.
using AllRecords =
    RecordList<cfgSET_CAMERA, cfgSET_PTZ_CAM, cfgSET_PTZ_LIST, cfgSET_MIC, cfgSET_ARMIN,
               cfgSET_ARMOUT, cfgSET_EXTOUT, cfgSET_CAMABILITY, cfgSET_CAMSCHD, cfgSET_RECSCHD,
               cfgSET_HOLIDAY, cfgSET_EVTSTG, cfgSET_ARMREC, cfgSET_MOTION, cfgSET_OBJWCH,
               cfgSET_EVT_ARMIN, cfgSET_VLOSS, cfgSET_EMGC, cfgSET_EMAIL, cfgSET_EMAIL_GROUPLIST,
               cfgSET_EMAIL_USERLIST, cfgSET_NETINFO, cfgSET_EMG_MONITOR, cfgSET_PORT,
               cfgSET_BACKSCHD, cfgSET_LOG, cfgSET_TIMESVR, cfgSET_TIMESYNCSCHD, cfgSET_LANGUAGE,
               cfgSET_SYSTEM, cfgSET_DDNS, cfgSET_NETSTREAM, cfgSET_POS, cfgSET_POS_SETTING_LIST,
               cfgSET_POS_FORMAT_LIST, cfgSET_SYS_INFO, cfgSET_SYS_USER, cfgSET_DTFORMAT,
               cfgSET_PRESET_TOUR, cfgSET_KEYPAD>;

// Calls check(type, record) with an empty record of each type.
template <class Check, class... Records>
void for_each_type(Check check, RecordList<Records...>) {
    // A class gets its number from its place in the list, so the list must keep the order of
    // SetupType. The fold over the comma runs from left to right: the first class is checked as 1,
    // the last as 40.
    int type = 0;
    (check(++type, Records{}), ...);
}

// A file without readable bytes gives the text "none", so a comparison fails as a plain mismatch.
std::string file_bytes(const char16_t* path) { return read_setup_file(path).value_or("none"); }

// Copies the image into a string and frees it with the array delete, as the repository requires of
// its callers.
std::string image_of(SetupManager& manager, const void* record, int type) {
    // Null and 0 matter when SaveToMemory fails, because EXPECT_EQ goes on: the string is then
    // empty, and deleting null does nothing.
    uint8_t* image = nullptr;
    uint32_t length = 0;
    EXPECT_EQ(manager.SaveToMemory(record, type, image, length), 0);
    const std::string bytes(image, image + length);
    delete[] image;
    return bytes;
}

// Gives the memory of the UTF-16 text as it stands, two bytes for each unit and no terminator:
// u"<x>" becomes six bytes.
std::string wide(std::u16string_view text) {
    return {reinterpret_cast<const char*>(text.data()), text.size() * 2};
}

// Puts a different value into every field, and five items into every list, because files of
// schedules need at least five.
void fill(const SetupRecord& record, void* data, int& number) {
    // Walks the record by its description, not by its class: each field lies at its offset from
    // the start. `number` is passed by reference, so it goes on counting through nested lists and
    // later records.
    for (const SetupField& field : record.fields) {
        char* place = static_cast<char*>(data) + field.attribute.offset;
        if (field.items) {
            const SetupRecord& items = field.items();
            auto& list = *reinterpret_cast<XmlList*>(place);
            // The items must start zeroed, because zeroed bytes are a valid empty record, whose
            // texts and lists can then be assigned.
            list = {new char[5 * items.size](), 5};
            for (int i = 0; i < 5; ++i) {
                fill(items, static_cast<char*>(list.items) + i * items.size, number);
            }
        } else if (field.attribute.type == kValueText) {
            *reinterpret_cast<SetupText*>(place) =
                platform::format(u" %d;b|c &#34; &#32; \"it's\" <b>&\r\n\u00FC\u20AC ", ++number);
        } else {
            // The size covers all elements of an array field, so this is the width of one. With 16
            // bytes and a count of 4 it is 4, and the loop sets bytes 0, 4, 8 and 12. Only the low
            // 8 bits of the number are stored. The highest bit is then set in the first element
            // alone.
            const int width = field.size / field.attribute.count;
            for (size_t i = 0; i < field.size; i += width) place[i] = static_cast<char>(++number);
            // Sets the highest bit, too, except in a colour, which has none.
            if (field.attribute.type != kValueColor) place[width - 1] |= 0x80;
        }
    }
}

// Gives each test a fresh manager and a folder without files.
class SetupManagerTest : public testing::Test {
 protected:
    void SetUp() override {
        // Must come before SetRepositoryName, which makes the folder anew. Files left by an
        // earlier test would otherwise count as existing settings.
        fs_del_dir(u"C:\\app", 1, 0);
        SetupManager::SetRepositoryName(kFolder);
    }
    // Constructed before SetUp runs, so the manager has to look up the folder when it is used, not
    // when it is made.
    SetupManager manager_;
};

TEST_F(SetupManagerTest, MakesAConfigurationOfNothing) {
    for_each_type(
        [&](int type, auto record) {
            using Record = decltype(record);
            // Callers allocate blocks of GetTypeSize bytes and use them as records, so the
            // described size must match the class exactly.
            EXPECT_EQ(manager_.GetTypeSize(type), static_cast<int>(sizeof(Record))) << type;
            // Has to precede the load with `create`, which leaves a file behind.
            EXPECT_EQ(manager_.Load(&record, type, 0), kSetupMissing) << type;
            ASSERT_EQ(manager_.Load(&record, type, 1), 0) << type;
            const std::string bytes = file_bytes(manager_.GetFileName(type));
            // The text is compared as UTF-16 with its byte order mark, since "UNICODE" in the
            // first line means two-byte units here.
            EXPECT_TRUE(bytes.starts_with(wide(
                u"\uFEFF<?xml version=\"1.0\" encoding=\"UNICODE\"?>\n<proj>\n\t<znset>\n\t\t<")))
                << type;
            Record again;
            // Without `create` nothing is mended, so success shows that the file just written is
            // complete.
            EXPECT_EQ(manager_.Load(&again, type, 0), 0) << type;
            EXPECT_EQ(again, record) << type;
            EXPECT_EQ(image_of(manager_, &record, type), bytes) << type;
        },
        AllRecords());
}

// Sends each filled record along all its routes: through the file, through an image in memory,
// through an image merged or replaced in the file, and through a copy in a raw block.
TEST_F(SetupManagerTest, KeepsEveryField) {
    int number = 0;
    for_each_type(
        [&](int type, auto record) {
            using Record = decltype(record);
            fill(Record::record(), &record, number);
            ASSERT_EQ(manager_.Save(&record, type), 0);
            Record read;
            EXPECT_EQ(manager_.Load(&read, type, 1), 0);
            EXPECT_EQ(read, record) << type;
            const std::string image = image_of(manager_, &record, type);
            EXPECT_EQ(manager_.LoadFromMemory(&read, type, image.data(), image.size()),
                      record.Size());
            EXPECT_EQ(read, record) << type;
            // The recorder takes the same image from a console.
            EXPECT_EQ(manager_.UpdateRepository(type, image.data(), image.size()), 0) << type;
            EXPECT_EQ(manager_.Load(&read, type, 0), 0) << type;
            EXPECT_EQ(read, record) << type;

            // The recorder works with blocks of bytes, of which it knows only the type.
            void* block = new char[manager_.GetTypeSize(type)]();
            // The target is a zeroed block, not a constructed object. Afterwards it must equal the
            // record, field by field.
            manager_.ReplaceSetup(block, &record, type);
            EXPECT_EQ(*static_cast<Record*>(block), record) << type;
            // Source and target are the same. If the target were released before copying, its
            // texts and lists would be lost, and the size below would come out smaller.
            manager_.ReplaceSetup(block, block, type);
            EXPECT_EQ(manager_.GetSetupStructSize(block, type), record.Size()) << type;
            // Frees the block as well as what its fields own, so no delete[] follows.
            EXPECT_EQ(manager_.RemSetupData(block, type), 1);
            record.RemData();
            EXPECT_EQ(record.Size(), Record().Size()) << type;
        },
        AllRecords());
}

TEST_F(SetupManagerTest, ReadsMissingAttributesAsTheirDefaults) {
    // One keypad without a single attribute, so each value read below comes from a default.
    const std::string image = wide(u"<proj><znset><keypad><info/></keypad></znset></proj>");
    cfgSET_KEYPAD keypads;
    // A constructed record holds 0 here, but reading an image without the attribute gives 1. The
    // defaults belong to reading, not to the constructor.
    EXPECT_EQ(keypads.uDvrId, 0);
    manager_.LoadFromMemory(&keypads, kSetupKeypad, image.data(), image.size());
    EXPECT_EQ(keypads.uDvrId, 1);
    ASSERT_EQ(keypads.items.size(), 1);
    EXPECT_EQ(keypads.items[0].nBps, 9600);
    EXPECT_EQ(keypads.items[0].szModelName, SetupText(u""));
    // A missing text attribute is read as a text that is set, which differs from a SetupText that
    // was never given one.
    EXPECT_NE(keypads.items[0].szModelName, SetupText());
}

TEST_F(SetupManagerTest, KnowsItsTypes) {
    // Counts type 0 along with the 40 types that have a record.
    EXPECT_EQ(manager_.GetSchemaCount(), 41);
    EXPECT_TRUE(manager_.IsValidType(0) && manager_.IsValidType(40));
    EXPECT_FALSE(manager_.IsValidType(41) || manager_.IsValidType(-1));
    std::vector<int> replaced;
    for (int type = 0; type <= 40; ++type) {
        if (manager_.IsOverwriteSetup(type)) replaced.push_back(type);
        int size = 0;
        // An unknown name gives 0 too, so for type 0 the result alone proves nothing. `size`
        // starts at 0 and must become the size of the type, which shows that the name was found.
        EXPECT_EQ(
            manager_.GetSetupTypeFromFileName(manager_.GetFileNameFromTypeName(type, 0), &size),
            type);
        EXPECT_EQ(size, manager_.GetTypeSize(type));
    }
    // For these types an image takes the place of the file; for the others it is merged. The tests
    // below rely on it: holidays (11) are replaced, cameras (1) merged.
    EXPECT_THAT(replaced, testing::ElementsAre(3, 11, 19, 20, 21, 23, 25, 27, 29, 33, 34, 35, 39));
    // Names match whatever their case, and the pointer for the size may be null.
    EXPECT_EQ(manager_.GetSetupTypeFromFileName(u"CAMERA.XML", nullptr), 1);
    EXPECT_EQ(manager_.GetSetupTypeFromFileName(u"other.xml", nullptr), 0);
    EXPECT_EQ(ZnStringW(manager_.GetFileName(24)), u"C:\\app\\setup\\port.xml");

    cfgSET_PORT ports;
    uint8_t* image;
    uint32_t length;
    // The errors differ by cause. 41 is no type at all; 0 is a type but has no record, hence
    // kSetupFailed; a null record given to Save counts as kSetupMissing.
    EXPECT_EQ(manager_.Load(&ports, 41, 1), kSetupNoType);
    EXPECT_EQ(manager_.Save(&ports, 41), kSetupNoType);
    EXPECT_EQ(manager_.Save(nullptr, 24), kSetupMissing);
    EXPECT_EQ(manager_.SaveToMemory(&ports, 0, image, length), kSetupFailed);
    // Type 0 has nothing to free and gives 0, while a null record of a real type still gives 1.
    EXPECT_EQ(manager_.RemSetupData(nullptr, 0), 0);
    EXPECT_EQ(manager_.RemSetupData(nullptr, 1), 1);

    ZNVER version;
    nsGetCurSetupVerEx(&version);
    EXPECT_EQ(version, (ZNVER{2, 0, 0, 0, 0}));
    // The lowest 16 bits come first: 0x0001, 0x0002, 0x0003, 0x0004 give 1, 2, 3, 4.
    nsGetSetupVerToZnVer(&version, 0x0004000300020001);
    EXPECT_EQ(version, (ZNVER{1, 2, 3, 4, 0}));
}

TEST_F(SetupManagerTest, OffersWhatARecorderModelCan) {
    using Codes = std::map<int32_t, uint16_t>;
    // This entry must be gone after the call, which shows that the map is emptied and not added
    // to.
    Codes codes = {{7, 7}};
    // The base is part of each code: 0x1000 with 0x0401 gives 0x1401. The keys count up from 0.
    manager_.CreateQualityData(0x1001, 0x1000, codes);
    EXPECT_EQ(codes, (Codes{{0, 0x1401}, {1, 0x1402}, {2, 0x1403}, {3, 0x1404}}));
    manager_.CreateQualityData(5, 0x2000, codes);
    EXPECT_EQ(codes, (Codes{{0, 0x2101}, {1, 0x2102}, {2, 0x2103}, {3, 0x2104}, {4, 0x2105}}));
    // Without a base there are no qualities, and the old codes are still removed. Resolutions, in
    // contrast, are offered for base 0.
    manager_.CreateQualityData(5, 0, codes);
    EXPECT_TRUE(codes.empty());
    manager_.CreateResolutionData(5, 0, codes);
    EXPECT_EQ(codes, (Codes{{0, 0x1012}, {1, 0x1013}, {2, 0x1014}}));
}

TEST_F(SetupManagerTest, TellsWhatItCannotWrite) {
    cfgSET_PORT ports;
    // Only setting the folder's name creates it, so from here on writing fails.
    fs_del_dir(kFolder, 1, 0);
    EXPECT_EQ(manager_.Save(&ports, kSetupPort), kSetupFailed);
    // Loading gives the defaults even so, because the recorder must start.
    EXPECT_EQ(manager_.Load(&ports, kSetupPort, 1), 0);
    EXPECT_EQ(ports.uDvrPort, 12000u);
    uint8_t* image = nullptr;
    uint32_t length = 0;
    // There is no file to read, so the image must have been made from the loaded record, which
    // holds the defaults.
    ASSERT_EQ(manager_.LoadRepository(kSetupPort, image, length), 0);
    EXPECT_EQ(std::string(image, image + length), image_of(manager_, &ports, kSetupPort));
    delete[] image;
}

// Settings files hold passwords.
TEST_F(SetupManagerTest, KeepsItsFilesToTheirOwner) {
    cfgSET_NETINFO network;
    manager_.Load(&network, kSetupNetwork, 1);
    for (const std::u16string& path :
         {std::u16string(kFolder), std::u16string(manager_.GetFileName(kSetupNetwork))}) {
        // The keyword `struct` is needed, because the function of the same name hides the type.
        struct stat info;
        ASSERT_EQ(stat(platform::find_path(path).c_str(), &info), 0);
        // Masks the rights of group and others. 0700 & 077 is 0, while 0640 & 077 leaves 040 and
        // fails.
        EXPECT_EQ(info.st_mode & 077, 0u);
    }
}

// Tours are made in a text editor, and most editors save UTF-8.
TEST_F(SetupManagerTest, ReadsWhatAnEditorHasSaved) {
    // Differs from the manager's own files in encoding, line ends and indentation. The array
    // attribute holds its elements separated by a space, so the second number becomes uTourSeq[1].
    const std::string edited =
        "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<proj><znset><tour_list>\r\n"
        "  <tour_cam ciCam=\"2\">\r\n    <tour_item szName=\"H\u00F6fe\" uTourSeq=\"16777217 "
        "33564432\"/>\r\n  </tour_cam>\r\n</tour_list></znset></proj>";
    fs_replace_file(manager_.GetFileName(kSetupPresetTour), edited.data(), edited.size());
    cfgSET_PRESET_TOUR tours;
    ASSERT_EQ(manager_.Load(&tours, kSetupPresetTour, 0), 0);
    ASSERT_EQ(tours.items.size(), 1);
    EXPECT_EQ(tours.items[0].tours.get(0).szName, u"H\u00F6fe");
    EXPECT_EQ(tours.items[0].tours.get(0).uTourSeq[1], 33564432u);
    // Saving does not keep the encoding that was read: the file turns into UTF-16 with the usual
    // first line.
    ASSERT_EQ(manager_.Save(&tours, kSetupPresetTour), 0);
    EXPECT_TRUE(
        file_bytes(manager_.GetFileName(kSetupPresetTour))
            .starts_with(wide(u"\uFEFF<?xml version=\"1.0\" encoding=\"UNICODE\"?>\n<proj>")));
}

// ---- Images from consoles

TEST_F(SetupManagerTest, MergesWhatAnImageNames) {
    // Elements are matched by position: the first `info` goes to item 0, the second to item 1, and
    // the comment between them takes no place. Attributes that the image leaves out keep the
    // file's values.
    cfgSET_CAMERA cameras;
    ASSERT_EQ(manager_.Load(&cameras, kSetupCamera, 1), 0);
    const std::string image = wide(
        u"<proj><znset><camset later='1'><info szName='Door'/><!-- --><info bEnable='0'/>"
        u"</camset></znset></proj>");
    EXPECT_EQ(manager_.UpdateRepository(kSetupCamera, image.data(), image.size()), 0);

    cfgSET_CAMERA merged;
    manager_.Load(&merged, kSetupCamera, 0);
    // The expected result is the defaults with just the two named values changed.
    cameras.items[0].szName = u"Door";
    cameras.items[1].bEnable = 0;
    EXPECT_EQ(merged, cameras);
    // No field has this name, yet the file keeps it. It is written with double quotes although it
    // came with single ones.
    EXPECT_NE(file_bytes(manager_.GetFileName(1)).find(wide(u"later=\"1\"")), std::string::npos);
    // An image that changes nothing succeeds, too.
    EXPECT_EQ(manager_.UpdateRepository(kSetupCamera, image.data(), image.size()), 0);
}

// An element of another name stands between the two `info` elements. The image is refused as a
// whole, so even its first item must not reach the file.
TEST_F(SetupManagerTest, RefusesToMergeLaterItemsOverEarlierOnes) {
    cfgSET_CAMERA cameras, after;
    ASSERT_EQ(manager_.Load(&cameras, kSetupCamera, 1), 0);
    const std::string image = wide(
        u"<proj><znset><camset><info bEnable='1'/><inf0/><info bEnable='0'/>"
        u"</camset></znset></proj>");
    EXPECT_EQ(manager_.UpdateRepository(kSetupCamera, image.data(), image.size()), kSetupFailed);
    manager_.Load(&after, kSetupCamera, 0);
    EXPECT_EQ(after, cameras);
}

// A console may send an image with this many names. If merging searched the whole file for each of
// them, the recorder's settings would stay locked for minutes.
TEST_F(SetupManagerTest, MergesAnyImageInOneWalk) {
    cfgSET_CAMERA cameras, merged;
    ASSERT_EQ(manager_.Load(&cameras, kSetupCamera, 1), 0);
    std::u16string attributes, elements;
    // All names differ. Searching those already present for each new one would take about 100,000²
    // / 2, or 5 billion, comparisons for the attributes and as many for the elements.
    for (int i = 0; i < 100'000; ++i) {
        attributes += platform::format(u" a%d=''", i);
        elements += platform::format(u"<e%d/>", i);
    }
    const std::string image =
        wide(u"<proj><znset><camset" + attributes + u">" + elements + u"</camset></znset></proj>");
    EXPECT_EQ(manager_.UpdateRepository(kSetupCamera, image.data(), image.size()), 0);
    // Names that belong to no field must leave the record as it was.
    manager_.Load(&merged, kSetupCamera, 1);
    EXPECT_EQ(merged, cameras);
}

// The file has three holidays and the image two. A merge would leave the third in place, so the
// file must equal the image byte for byte.
TEST_F(SetupManagerTest, ReplacesListsWhole) {
    cfgSET_HOLIDAY holidays = {.items = {{.utStart = 1}, {.utStart = 2}, {.utStart = 3}}};
    ASSERT_EQ(manager_.Save(&holidays, kSetupHoliday), 0);
    holidays.items.resize(2);
    const std::string image = image_of(manager_, &holidays, kSetupHoliday);
    EXPECT_EQ(manager_.UpdateRepository(kSetupHoliday, image.data(), image.size()), 0);
    EXPECT_EQ(file_bytes(manager_.GetFileName(kSetupHoliday)), image);
}

TEST_F(SetupManagerTest, RefusesImagesOfAnythingElse) {
    // One type that is merged and one that is replaced, so both ways through UpdateRepository have
    // to refuse.
    for (const int type : {kSetupPort, kSetupHoliday}) {
        char block[sizeof(cfgSET_PORT)] = {};
        ASSERT_EQ(manager_.Load(block, type, 1), 0);
        const std::string before = file_bytes(manager_.GetFileName(type));
        const std::u16string_view images[] = {
            u"",
            u"no XML",
            u"<proj><znset><camset/></znset></proj>",
            u"<proj><znset><port/><camset/></znset></proj>",
            u"<proj><port/><holiday/></proj>",
            u"<proj><znset><port uDvrPort='1'/>",  // cut off
            u"<proj><znset><holiday><items/>",
            u"<x><znset><port/></znset></x>",
        };
        for (const std::u16string_view image : images) {
            // The length counts bytes, the view counts two-byte units.
            EXPECT_EQ(manager_.UpdateRepository(type, image.data(), image.size() * 2), kSetupFailed)
                << platform::to_utf8(image);
        }
        // Compared after all the images, so a refusal may not leave even a partial change.
        EXPECT_EQ(file_bytes(manager_.GetFileName(type)), before);
    }
}

TEST_F(SetupManagerTest, RefusesOrShortensWhatIsTooLarge) {
    // The longest list of keypads that is accepted: 65 items are refused in an image, and cut to
    // 64 when they are already in the file.
    constexpr int kMost = 64;
    cfgSET_KEYPAD keypads;
    keypads.items.resize(kMost + 1);
    const std::string many = image_of(manager_, &keypads, kSetupKeypad);
    EXPECT_EQ(manager_.UpdateRepository(kSetupKeypad, many.data(), many.size()), kSetupFailed);
    // 3 << 20 is 3,145,728 characters, or 6 MB of UTF-16. After loading from a file, the whole
    // record must stay below 1 << 20, that is 1,048,576 bytes.
    cfgSET_PTZ_LIST models{.szPath = std::u16string(3 << 20, u'x')};
    const std::string long_one = image_of(manager_, &models, kSetupPtzList);
    EXPECT_EQ(manager_.UpdateRepository(kSetupPtzList, long_one.data(), long_one.size()),
              kSetupFailed);

    // An earlier version may have stored such records.
    fs_replace_file(manager_.GetFileName(kSetupKeypad), many.data(), many.size());
    fs_replace_file(manager_.GetFileName(kSetupPtzList), long_one.data(), long_one.size());
    EXPECT_EQ(manager_.Load(&keypads, kSetupKeypad, 1), 0);
    EXPECT_EQ(keypads.items.size(), kMost);
    EXPECT_EQ(manager_.Load(&models, kSetupPtzList, 1), 0);
    EXPECT_LT(models.Size(), 1 << 20);
}

// ---- Damaged files

class DamagedSetup : public SetupManagerTest {
 protected:
    // Bypasses Save, so that any bytes can stand in the file, even none.
    void write(int type, const std::string& bytes) {
        fs_replace_file(manager_.GetFileName(type), bytes.data(), bytes.size());
    }
    // Loads a file with this content, and checks that content which was replaced is kept aside.
    void load(int type, const std::string& bytes) {
        // Copied at once, because the text from GetFileName is valid only until the next call.
        const std::u16string kept = std::u16string(manager_.GetFileName(type)) + u".bad";
        // A copy left by an earlier round could otherwise pass for the one expected now.
        fs_del_file(kept.c_str());
        write(type, bytes);
        void* record = new char[manager_.GetTypeSize(type)]();
        ASSERT_EQ(manager_.Load(record, type, 1), 0);
        // An unchanged file means that its content was accepted. If the load rewrote it, the old
        // bytes must be in the copy. An empty file has nothing to keep.
        if (file_bytes(manager_.GetFileName(type)) != bytes && !bytes.empty()) {
            ASSERT_EQ(file_bytes(kept.c_str()), bytes) << type;
        }
        manager_.RemSetupData(record, type);
    }
};

// ZN_EVERY_BYTE=1 damages every file at every byte, which takes long.
TEST_F(DamagedSetup, IsReadOrKeptAside) {
    // Only the presence of the variable counts, so the value 0 turns it on as well.
    const bool every_byte = getenv("ZN_EVERY_BYTE");
    int number = 0;
    for_each_type(
        [&](int type, auto record) {
            fill(record.record(), &record, number);
            const std::string whole = image_of(manager_, &record, type);
            // Otherwise at most three places are tried: 3000 bytes give a step of 1001 and the
            // places 0, 1001 and 2002.
            const size_t step = every_byte ? 1 : whole.size() / 3 + 1;
            for (size_t i = 0; i < whole.size(); i += step) {
                load(type, whole.substr(0, i));
                std::string changed = whole;
                // Flips one of the bits 0 to 6. The remainder is taken before the shift, so at i =
                // 9 it is 2, and the byte is changed by 4.
                changed[i] ^= 1 << i % 7;
                load(type, changed);
            }
        },
        AllRecords());
}

TEST_F(DamagedSetup, CountsAsEmptyWithTooFewElements) {
    cfgSET_CAMSCHD schedule;
    manager_.Load(&schedule, kSetupCameraSchedule, 1);
    // A mark to tell the file's content from the defaults. Reading back three items and 0 shows
    // that the two stored items were dropped, not filled up to three.
    schedule.items[0].uIdx[0] = 4;
    schedule.items.resize(2);
    manager_.Save(&schedule, kSetupCameraSchedule);
    cfgSET_CAMSCHD read;
    manager_.Load(&read, kSetupCameraSchedule, 0);
    EXPECT_EQ(read.items.size(), 3);
    EXPECT_EQ(read.items[0].uIdx[0], 0);

    cfgSET_RECSCHD modes;
    manager_.Load(&modes, kSetupRecordSchedule, 1);
    // Five tables are just enough and are kept. With four the stored list is dropped, and the 32
    // default tables appear.
    for (const int cameras : {5, 4}) {
        modes.items[0].tables.resize(cameras);
        manager_.Save(&modes, kSetupRecordSchedule);
        cfgSET_RECSCHD again;
        manager_.Load(&again, kSetupRecordSchedule, 0);
        EXPECT_EQ(again.items[0].tables.size(), cameras == 5 ? 5 : 32);
    }
}

TEST_F(DamagedSetup, GivesWhatIsLeftOfItAndIsKeptAside) {
    cfgSET_CAMERA cameras;
    manager_.Load(&cameras, kSetupCamera, 1);
    cameras.items[0].szName = u"Till";
    manager_.Save(&cameras, kSetupCamera);
    // An even number of bytes, so the cut falls between two UTF-16 units. The first camera's name
    // lies before it and can be recovered.
    const std::string half = file_bytes(manager_.GetFileName(1)).substr(0, 5000);
    write(kSetupCamera, half);
    cfgSET_CAMERA left;
    ASSERT_EQ(manager_.Load(&left, kSetupCamera, 1), 0);
    EXPECT_EQ(left.items.get(0).szName, u"Till");
    EXPECT_EQ(file_bytes(u"C:\\app\\setup\\camera.xml.bad"), half);
}

// The setup console imports files this way, and saves what it reads into the recorder.
TEST_F(DamagedSetup, IsRefusedForImport) {
    cfgSET_CAMERA cameras;
    manager_.Load(&cameras, kSetupCamera, 1);
    const std::string whole = file_bytes(manager_.GetFileName(1));
    // A file without its last 50 bytes, sound markup of something else, and an empty file. All
    // three exist, so the result is kSetupFailed and not kSetupMissing.
    for (const std::string& bytes :
         {whole.substr(0, whole.size() - 50), wide(u"<html><body/></html>"), std::string()}) {
        write(kSetupCamera, bytes);
        EXPECT_EQ(manager_.Load(&cameras, kSetupCamera, 0), kSetupFailed);
        // An import may not mend the file either: its bytes stay as they were.
        EXPECT_EQ(file_bytes(manager_.GetFileName(1)), bytes);
    }
}

// A console must not be shown rubbish as the recorder's settings, and save them.
TEST_F(DamagedSetup, IsMendedBeforeAConsoleGetsIt) {
    for (const int type : {kSetupCamera, kSetupExternalOut}) {
        write(type, std::string(1000, 0));
        uint8_t* image;
        uint32_t length;
        // The image must equal the file as rewritten by this call, not the zeros that were there
        // before.
        ASSERT_EQ(manager_.LoadRepository(type, image, length), 0);
        EXPECT_EQ(std::string(image, image + length), file_bytes(manager_.GetFileName(type)));
        delete[] image;
        EXPECT_EQ(file_bytes((std::u16string(manager_.GetFileName(type)) + u".bad").c_str()),
                  std::string(1000, 0));
    }
    cfgSET_EXTOUT outputs;
    manager_.Load(&outputs, kSetupExternalOut, 1);
    EXPECT_EQ(outputs.spots.size(), 2);
}

// Saving over a file that is half there must not lose the rest for good.
TEST_F(DamagedSetup, IsKeptWhenSavedOver) {
    cfgSET_CAMERA cameras;
    manager_.Load(&cameras, kSetupCamera, 1);
    const std::string half = file_bytes(manager_.GetFileName(1)).substr(0, 5000);
    write(kSetupCamera, half);
    // Save has to set the damaged content aside before it writes, although nobody has loaded the
    // file since it was damaged.
    EXPECT_EQ(manager_.Save(&cameras, kSetupCamera), 0);
    EXPECT_EQ(file_bytes(u"C:\\app\\setup\\camera.xml.bad"), half);
    cfgSET_CAMERA again;
    // Loading without `create` accepts only a sound file, so the new one must be complete.
    manager_.Load(&again, kSetupCamera, 0);
    EXPECT_EQ(again, cameras);
}

}  // namespace
}  // namespace zn
