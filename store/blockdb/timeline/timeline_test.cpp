#include <gtest/gtest.h>

#include <atomic>
#include <cstring>
#include <thread>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "store/blockdb/results.h"
#include "store/blockdb/timeline/timeline_slot.h"

namespace zn {
namespace {

const std::u16string kStorage = u"C:\\timelines";

tagEXTTLItem span(utime start, utime end, uint32_t kind = kRecContinuous) {
    return {.start = start, .end = end, .channel = 0, .in_use = 1, .kind = kind};
}

std::vector<uint8_t> read_bytes(const std::u16string& path) {
    FileIO file;
    file.Open(path.c_str(), kFileRead | 0x13000);
    std::vector<uint8_t> bytes(file.GetFileSize64());
    file.ReadAt(0, bytes.data(), static_cast<uint32_t>(bytes.size()));
    return bytes;
}

void write_bytes(const std::u16string& path, const std::vector<uint8_t>& bytes) {
    FileIO file;
    file.Open(path.c_str(), kFileWrite | kFileCreateAlways | 0x13000);
    file.WriteAt(0, bytes.data(), static_cast<uint32_t>(bytes.size()));
}

struct LoadedSlot : BDBTimelineSlot {
    LoadedSlot() : BDBTimelineSlot(kStorage, 0) { EXPECT_TRUE(Load()); }
};

class Timeline : public testing::Test {
 protected:
    Timeline() {
        fs_del_dir(kStorage.c_str(), 1, 0);
        fs_mak_dir(kStorage.c_str());
        ensure_timeline(kStorage, 0);
    }
    const std::u16string path_ = timeline_path(kStorage, 0);
};

TEST_F(Timeline, KnowsTheTableOfEachKind) {
    const std::pair<uint32_t, uint32_t> tables[] = {{0x001, 1}, {0x002, 2}, {0x080, 2},
                                                    {0x102, 3}, {0x201, 4}, {0x202, 4},
                                                    {0x302, 4}, {0x003, 0}, {0, 0}};
    for (const auto& [kind, table] : tables) EXPECT_EQ(table_of_kind(kind), table) << kind;
}

TEST_F(Timeline, TakesSpansThatFollowOrGrow) {
    BDBTimeRangeList list;
    // The span from 200 to 300 is refused because it starts where the last one ends.
    const struct {
        tagEXTTLItem item;
        uint32_t result;
    } cases[] = {
        {span(0, 10), kStoreBadArgument},   {span(20, 10), kStoreBadArgument},
        {span(100, 200), kStoreOk},         {span(200, 300), kStoreRefused},
        {span(100, 150), kStoreRefused},    {span(100, 250), kStoreOk},
        {span(100, 300, 2), kStoreRefused}, {span(251, 300, 2), kStoreOk},
        {span(50, 100, 4), kStoreRefused},  {span(50, 99, 4), kStoreOk},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(list.Append(c.item), c.result) << c.item.start << " to " << c.item.end;
    }
    EXPECT_EQ(list.items(), (std::vector{span(50, 99, 4), span(100, 250), span(251, 300, 2)}));
}

TEST_F(Timeline, IsCutOnBothSides) {
    const auto all = [](uint32_t) { return true; };
    BDBTimeRangeList list;
    for (utime start : {100, 200, 300, 400}) list.Append(span(start, start + 50));
    EXPECT_EQ(list.CutAfter(350, all), 1);  // a span that ends there stays
    EXPECT_EQ(list.CutAfter(320, all), 0);
    EXPECT_EQ(list.CutBefore(150, all), 0);  // the first span's picture at 150 stays
    EXPECT_EQ(list.CutBefore(220, all), 1);
    EXPECT_EQ(list.CutBefore(999, [](uint32_t kind) { return kind == 2; }), 0);
    EXPECT_EQ(list.items(), (std::vector{span(220, 250), span(300, 320)}));
}

TEST_F(Timeline, IsAHeadUntilItIsSaved) {
    EXPECT_EQ(read_bytes(path_), (std::vector<uint8_t>{12, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
    ASSERT_TRUE(LoadedSlot().Save());
    EXPECT_EQ(read_bytes(path_),
              (std::vector<uint8_t>{12,   0,    0,    0,    0,    0,    0,    0,    0,    0,
                                    0,    0,    0x8b, 0xec, 0xf8, 0xae, 0x65, 0x7a, 0xe3, 0xf4,
                                    0x83, 0x5d, 0x66, 0x90, 0x06, 0x25, 0x07, 0xce}));
}

TEST_F(Timeline, MergesSoundBehindPictures) {
    LoadedSlot slot;
    for (const tagEXTTLItem& item :
         {span(100, 150, 0x201), span(300, 350, 0x201), span(100, 190), span(200, 290)}) {
        EXPECT_TRUE(slot.Add(item));
    }
    ASSERT_TRUE(slot.Save());
    std::vector<tagEXTTLItem> items;
    EXPECT_EQ(read_timeline(kStorage, 0, &items), TimelineState::kRead);
    EXPECT_EQ(items, (std::vector{span(100, 190), span(100, 150, 0x201), span(200, 290),
                                  span(300, 350, 0x201)}));

    // A count of 0 means: as many as there are.
    std::vector<uint8_t> bytes = read_bytes(path_);
    bytes[4] = 0;
    write_bytes(path_, bytes);
    read_timeline(kStorage, 0, &items);
    EXPECT_EQ(items.size(), 4u);
}

// Somebody may read the file, or the program may die, at any moment of a change.
TEST_F(Timeline, IsTrueAtEveryStepOfItsWriting) {
    LoadedSlot slot;
    for (utime start = 100; start <= 3000; start += 100) slot.Add(span(start, start + 50));
    slot.Save();
    std::vector<uint8_t> before = read_bytes(path_);
    before.resize(before.size() - kDigestSize);  // Save() removes the digest first
    slot.CutAll(1000, false);
    slot.Add(span(4000, 4050));
    slot.Save();
    const std::vector<uint8_t> after = read_bytes(path_);

    // Imitates a program that died while Save() was writing the spans: the file has the new spans
    // up to the byte `written`, and still the old head and length.
    const size_t items_end = after.size() - kDigestSize;
    for (size_t written = 12; written <= items_end; written += 40) {
        std::vector<uint8_t> torn = before;
        memcpy(&torn[12], &after[12], written - 12);
        write_bytes(path_, torn);
        LoadedSlot reopened;
        // The new span may be missing, and spans that were cut may still be there, but nothing
        // else may be wrong.
        EXPECT_GE(reopened.Count(), 21);
        EXPECT_GE(reopened.Last(false)->end, 3050);
    }
}

// Recording waits for Save(), which must not take longer and longer as the timeline grows.
TEST_F(Timeline, ThatIsLongIsWrittenAtItsEnd) {
    LoadedSlot slot;
    for (utime start = 1000; start <= 600'000; start += 1000) {
        slot.Add(span(start, start + 500, 2));
        slot.Add(span(start, start + 500, 0x202));
    }
    ASSERT_TRUE(slot.Save());
    // Changes a byte of the first span, to check that the next saves leave the beginning of the
    // file as it is.
    std::vector<uint8_t> expected = read_bytes(path_);
    expected[12 + 24]++;
    write_bytes(path_, expected);

    const auto check = [&](size_t spans) {
        const std::vector<uint8_t> bytes = read_bytes(path_);
        EXPECT_EQ(bytes.size(), 12 + 40 * spans);
        EXPECT_TRUE(std::equal(&bytes[12], &bytes[12 + 40 * 1190], &expected[12]));
        std::vector<tagEXTTLItem> items;
        read_timeline(kStorage, 0, &items);
        EXPECT_EQ(items.size(), spans);
        EXPECT_EQ(items.back(), slot.Last(true));
        EXPECT_EQ(items[spans - 2], slot.Last(false));
    };
    slot.Add(span(600'000, 600'700, 2));
    slot.Add(span(600'000, 600'700, 0x202));
    ASSERT_TRUE(slot.Save());
    check(1200);
    slot.Add(span(700'000, 700'500, 2));
    slot.Add(span(700'000, 700'500, 0x202));
    ASSERT_TRUE(slot.Save());
    check(1202);
    slot.CutAll(600'100, true);
    ASSERT_TRUE(slot.Save());
    check(1200);

    EXPECT_TRUE(is_timeline_intact(kStorage, 0));
    slot.Seal([] { return true; });
    EXPECT_EQ(read_bytes(path_).size(), 12 + 40 * 1200 + kDigestSize);
    EXPECT_TRUE(is_timeline_intact(kStorage, 0));

    // After an empty file has taken its place, the first save fails, and the second writes all
    // spans.
    fs_del_file(path_.c_str());
    ensure_timeline(kStorage, 0);
    EXPECT_FALSE(slot.Save());
    EXPECT_TRUE(slot.Save());
    EXPECT_EQ(read_bytes(path_).size(), 12 + 40 * 1200 + kDigestSize);
}

// When spans at the start are removed, the whole file is written anew. So a long timeline waits
// until a cut removes enough. It doesn't wait when all spans of a table go, and a short timeline
// never waits.
TEST_F(Timeline, ThatIsLongIsCutAtItsStartWhenThatIsWorthIt) {
    LoadedSlot slot;
    slot.Add(span(100, 200));
    for (utime start = 1000; start <= 2'000'000; start += 1000) slot.Add(span(start, start, 2));
    slot.Save();
    EXPECT_EQ(slot.CutTable(kEventTable, 150'000), 0);
    EXPECT_TRUE(slot.IsSaved());
    EXPECT_EQ(slot.CutTable(kFrameTable, 300), 1) << "nobody would cut the last ones later";
    EXPECT_EQ(slot.CutAll(200'500, false), 0);
    EXPECT_EQ(slot.CutAll(201'500, false), 201);
    slot.CutAll(1'100'000, false);
    EXPECT_EQ(slot.CutAll(1'101'500, false), 2) << "a short one";
}

// Players read a timeline at any time, and must not be told that nothing was recorded.
TEST_F(Timeline, IsThereForReadersWhileItIsCutAndSaved) {
    LoadedSlot slot;
    slot.Add(span(100, 200));
    slot.Save();
    std::atomic<bool> is_over = false;
    std::thread recorder([&] {
        for (utime start = 1000; start < 1'000'000; start += 1000) {
            slot.Add(span(start, start + 500));
            if (start % 50'000 == 0) slot.CutAll(start, false);
            slot.Save();
        }
        is_over = true;
    });
    int missed = 0;
    while (!is_over) {
        std::vector<tagEXTTLItem> items;
        missed += read_timeline(kStorage, 0, &items) != TimelineState::kRead || items.empty();
    }
    recorder.join();
    EXPECT_EQ(missed, 0);
}

TEST_F(Timeline, IsNotSavedOverWhatCannotBeRead) {
    {
        LoadedSlot slot;
        slot.Add(span(100, 200));
        slot.Save();
    }
    FileIO locked;  // nobody else may read it
    ASSERT_TRUE(locked.Open(path_.c_str(), kFileRead | kFileWrite));
    BDBTimelineSlot waiting(kStorage, 0);
    EXPECT_TRUE(waiting.Add(span(300, 400)));
    EXPECT_FALSE(waiting.Load());
    EXPECT_FALSE(waiting.Save());
    locked.Close();
    EXPECT_TRUE(waiting.Load());
    EXPECT_TRUE(waiting.Save());
    std::vector<tagEXTTLItem> items;
    read_timeline(kStorage, 0, &items);
    EXPECT_EQ(items, (std::vector{span(100, 200), span(300, 400)}));
}

TEST_F(Timeline, TakesTheBackupWhenThatReachesFurther) {
    LoadedSlot slot;
    slot.Add(span(100, 200));
    slot.Add(span(300, 400));
    slot.Save();
    back_up_timeline(kStorage, 0);
    std::vector<uint8_t> torn = read_bytes(path_);
    torn.resize(12 + 40 + 20);  // a piece of the second span
    write_bytes(path_, torn);
    std::vector<tagEXTTLItem> items;
    read_timeline(kStorage, 0, &items);
    EXPECT_EQ(items.size(), 2u);

    slot.Add(span(500, 600));
    slot.Save();
    std::vector<uint8_t> damaged = read_bytes(path_);
    damaged.back() ^= 1;
    write_bytes(path_, damaged);
    read_timeline(kStorage, 0, &items);
    EXPECT_EQ(items.size(), 3u);
}

TEST_F(Timeline, OfAnotherChannelOrDeletedIsNotTaken) {
    LoadedSlot slot;
    slot.Add(span(100, 200));
    slot.Save();
    std::vector<uint8_t> other = read_bytes(path_);
    other[8] = 5;
    write_bytes(path_, other);
    std::vector<tagEXTTLItem> items;
    read_timeline(kStorage, 0, &items);
    EXPECT_TRUE(items.empty());

    fs_del_file(path_.c_str());
    EXPECT_FALSE(slot.Save());
    EXPECT_FALSE(fs_is_exist(path_.c_str()));
}

}  // namespace
}  // namespace zn
