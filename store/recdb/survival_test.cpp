// Checks that recordings can be found and played, whatever happened to clock, drives, timelines and
// recorder meanwhile.
#include <gmock/gmock.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <thread>

#include "common/files/file_io.h"
#include "platform/files/paths.h"
#include "platform/testing/eventually.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/timeline/timeline_file.h"
#include "store/recdb/test_database.h"

namespace zntest {
namespace {

using testing::ElementsAre;
using Span = std::tuple<utime, utime, uint32_t>;  // start and end in ms after noon, and the kind

// Ten pictures a second from `from` to before `to`, and a piece of sound each second.
void record(ZNBWrite* writer, utime from, utime to, uint32_t type = kRecContinuous) {
    for (utime time = from; time < to; time += 100) {
        TestFrame frame(kNoon + time, type);
        frame.sources = 1;
        const uint32_t result =
            type == kRecPrealarm ? writer->WritePrealarm(&frame) : writer->WriteFrame(&frame);
        ASSERT_EQ(result & ~(kStoreNewFile | kStoreAdvanced), kStoreOk) << time;
        if (time % kSecond == 0) {
            ASSERT_EQ(writer->WriteAudio(&frame), kStoreOk) << time;
        }
    }
}

// An event of five seconds at `time`, with as many before it.
void record_event(ZNBWrite* writer, utime time) {
    writer->SetPreRecordTime(5000);
    writer->SetSourcePreTime(kRecAlarm, 0, 5);
    record(writer, time - 5000, time, kRecPrealarm);
    record(writer, time, time + 5000, kRecAlarm);
}

// How many pictures and pieces of sound can be played.
std::pair<int, int> play(ZNBReader* reader) {
    int pictures = 0, pieces = 0;
    tagZNBFRAME frame;
    for (uint32_t result = reader->ReadVideo(&frame, kNoon, 1, 0); result == kStoreOk;
         result = reader->ReadNextVideo(&frame, nullptr, 1, 0)) {
        pictures++;
    }
    for (uint32_t result = reader->SeekAudio(kNoon); result == kStoreOk;
         result = reader->StepAudio(1))
        pieces++;
    return {pictures, pieces};
}

std::vector<Span> spans_of(const TestDatabase& database) {
    std::vector<Span> spans;
    for (const tagEXTTLItem& item : database.Timeline(0)) {
        spans.emplace_back(item.start - kNoon, item.end - kNoon, item.kind);
    }
    return spans;
}

TEST(Survival, ASpanMayBeginWhereTheLastOneEnded) {
    for (const int mode : {0, 1}) {
        TestDatabase database;
        ZNBWrite* writer = database.Writer(0, mode);
        record(writer, 0, 9900);
        writer->EndSpans();
        record(writer, 9800, 130'000);
        writer->EndSpans();
        EXPECT_THAT(spans_of(database),
                    ElementsAre(Span{0, 9800, 1}, Span{0, 9800, 0x201}, Span{9801, 129'900, 1},
                                Span{9801, 129'900, 0x201}));
    }
}

TEST(Survival, ARefusedSpanIsReported) {
    TestDatabase database;
    ZNBWrite* copy = database.Writer(0, 1);
    record(copy, 0, 5000);
    const TestFrame early(kNoon + 1000, kRecMotion);
    EXPECT_EQ(copy->WriteFrame(&early), kStoreRefused);
}

TEST(Survival, AClockThatStepsBackCostsNothing) {
    for (const utime step : {2 * kSecond, 3 * kMinute}) {
        for (const bool restarts : {false, true}) {
            TestDatabase database;
            ZNBWrite* writer = database.Writer(0);
            const utime at = 4 * kMinute, again = at - step;
            record(writer, at - 10'000, at);
            if (restarts) {
                database.Close();
                database.Open();
                writer = database.Writer(0);
            }
            record(writer, again, again + 10'000);
            record_event(writer, again + 15'000);
            writer->EndSpans();
            record(writer, 10 * kMinute, 10 * kMinute + 1000);
            writer->EndSpans();
            EXPECT_EQ(play(database.Reader(0)), std::pair(310, 31)) << step << " " << restarts;
            EXPECT_EQ(std::get<0>(spans_of(database).back()), 10 * kMinute) << "true times again";
        }
    }
}

// Somebody puts in an old disk to see a recording. Each disk numbers its files from 1 on, so both
// disks have files with the same numbers.
TEST(Survival, TheBufferBeforeEventsDeletesNothingOnADiskThatIsPutIn) {
    namespace fs = std::filesystem;
    TestDatabase database;
    const fs::path place = platform::native_path(database.folder());
    const fs::path old = place.parent_path() / "old", other = place.parent_path() / "other";
    database.Close();
    fs::copy(place, other, fs::copy_options::recursive);
    database.Open();
    ZNBWrite* writer = database.Writer(0);
    for (utime time = 0; time < 60'000; time += 10'000) {
        record(writer, time, time + 10'000);
        writer->FinishTables();
    }
    writer->EndSpans();
    const auto recorded = play(database.Reader(0));
    database.Close();

    fs::rename(place, old);
    fs::rename(other, place);
    database.Open();
    writer = database.Writer(0);
    writer->SetPreRecordTime(5000);
    record(writer, kHour, kHour + 25'000, kRecPrealarm);
    fs::rename(place, other);
    fs::rename(old, place);
    const TestFrame next(kNoon + kHour + 25'000);
    EXPECT_TRUE(eventually([&] {
        return play(database.Reader(0)) == recorded &&
               (writer->WritePrealarm(&next) & ~kStoreNewFile) == kStoreOk;
    }));
    record(writer, kHour + 26'000, kHour + 50'000, kRecPrealarm);
    writer->ResetPrealarm();
    EXPECT_EQ(play(database.Reader(0)), recorded);
}

// Somebody deletes the recordings of one camera, or those of the whole drive with its folder.
TEST(Survival, RecordingGoesOnAfterItsFolderWasDeleted) {
    TestDatabase database;
    ZNBWrite* const writer = database.Writer(0);
    utime time = kNoon;
    const auto records = [&] {
        time += kSecond;
        const TestFrame frame(time);
        writer->WriteFrame(&frame);
        writer->EndSpans();
        tagZNBFRAME found;
        return database.Reader(0)->ReadVideo(&found, time, 1, 0) == kStoreOk;
    };
    const std::filesystem::path storage = platform::native_path(database.folder());
    for (const auto& folder : {storage / "01", storage.parent_path()}) {
        EXPECT_TRUE(records());
        std::filesystem::remove_all(folder);
        EXPECT_TRUE(eventually(records)) << folder;
    }
}

TEST(Survival, ADriveThatComesLateIsPlayed) {
    TestDatabase database({1300 * kMiB, 3000 * kMiB});
    database.Close();
    const platform::Drive late = *platform::find_drive(u'E');
    platform::detach_drive(u'E');
    database.Open();
    EXPECT_EQ(database.folder(1), u"E:\\ZNB");
    ZNBWrite* writer = database.Writer(0);
    ZNBReader* reader = database.Reader(0);
    EXPECT_EQ(database.engine->GetChannelMask(), 0u);
    record(writer, 0, 5000);
    EXPECT_EQ(database.engine->GetChannelMask(), 1u);
    platform::set_drive(late);
    database.engine->SaveSchema();  // also looks for drives that are back
    record(writer, 5000, 15'000);
    writer->EndSpans();
    EXPECT_EQ(database.engine->GetCurStoragePath(), database.folder(1));
    EXPECT_EQ(play(reader).first, 150);
}

TEST(Survival, SpansStayWithADriveThatIsGivenUp) {
    TestDatabase database({3000 * kMiB, 3000 * kMiB});
    ZNBWrite* writer = database.Writer(0);
    const auto given_up = std::make_unique<tagZNBCreate>();
    given_up->block.count = 1;
    given_up->block.storages[0] = database.open.storages[0];
    std::vector<std::pair<utime, utime>> turns, pictures;
    for (utime time = 0; time < 12'000; time += 4000) {
        record(writer, time, time + 2000);
        EXPECT_EQ(RemoveZNB(given_up.get(), database.engine), kStoreOk);
        record(writer, time + 2000, time + 4000);
        database.Open();
        turns.insert(turns.end(), {{time, time + 1900}, {time + 2000, time + 3900}});
    }
    writer->EndSpans();
    for (const auto& [start, end, kind] : spans_of(database)) {
        if (!(kind & kRecAudio)) pictures.emplace_back(start, end);
    }
    EXPECT_EQ(pictures, turns);
    EXPECT_EQ(play(database.Reader(0)), std::pair(120, 12));
}

class DamagedTimeline : public testing::Test {
 protected:
    DamagedTimeline() {
        ZNBWrite* writer = database_.Writer(0);
        record(writer, 0, 5000);
        record_event(writer, 20'000);
        record(writer, 30'000, 35'000);
        database_.Close();
    }
    void turn_bit(int bit) const {
        FileIO file;
        uint8_t byte = 0;
        file.Open(path_.c_str(), kFileRead | kFileWrite);
        file.ReadAt(bit / 8, &byte, 1);
        byte ^= 1 << bit % 8;
        file.WriteAt(bit / 8, &byte, 1);
    }

    TestDatabase database_;
    const std::u16string path_ = timeline_path(database_.folder(), 0);
};

TEST_F(DamagedTimeline, ComesBackFromItsBackup) {
    const std::vector<tagEXTTLItem> whole = database_.Timeline(0);
    const int bits = 8 * static_cast<int>(sizeof(TimelineHead) + whole.size() * sizeof whole[0]);
    for (int bit = 0; bit < bits; bit++) {
        turn_bit(bit);
        CpyTimelineBakFile(database_.drives());
        ASSERT_EQ(database_.Timeline(0), whole) << bit;
        turn_bit(bit);
    }
    turn_bit(8 * (12 + 8 + 4));  // the first span ends 49 days later
    CheckCrashTimeline(database_.drives());
    EXPECT_TRUE(is_timeline_intact(database_.folder(), 0));
    EXPECT_EQ(database_.Timeline(0), whole);
    fs_del_file(path_.c_str());
    database_.Open();
    EXPECT_EQ(database_.Timeline(0), whole);
}

TEST_F(DamagedTimeline, KeepsWhatIsNewerThanItsBackup) {
    database_.Open();
    ZNBWrite* writer = database_.Writer(0);
    for (const utime start : {40'000, 50'000}) {
        record(writer, start, start + 5000, kRecMotion);
        writer->EndSpans();
    }
    const int spans = static_cast<int>(database_.Timeline(0).size());
    turn_bit(8 * (12 + 40 * (spans - 4) + 8 + 4));
    EXPECT_EQ(play(database_.Reader(0)), std::pair(300, 30));
}

TEST_F(DamagedTimeline, ComesBackFromTheTableFiles) {
    fs_del_file(path_.c_str());
    ASSERT_TRUE(fs_del_file((database_.folder() + u"\\01\\TimeInfo.bak").c_str()));
    database_.Open();
    EXPECT_EQ(play(database_.Reader(0)), std::pair(200, 20));
}

// Here the timeline has lost an event of two seconds within a continuous recording.
TEST_F(DamagedTimeline, GetsShortEventsBackFromTheTableFiles) {
    const std::u16string aside = path_ + u".before";
    ASSERT_TRUE(fs_cpy_file(path_.c_str(), aside.c_str()));
    database_.Open();
    ZNBWrite* writer = database_.Writer(0);
    record(writer, 40'000, 45'000);
    record(writer, 45'000, 47'000, kRecMotion);
    record(writer, 47'000, 52'000);
    database_.Close();
    ASSERT_TRUE(fs_cpy_file(aside.c_str(), path_.c_str()));
    database_.Open();
    EXPECT_EQ(play(database_.Reader(0)), std::pair(320, 32));
}

// Runs the Part with this name (see below) in another process, and kills that process when it has
// recorded.
void record_and_crash(TestDatabase& database, const char* part) {
    database.Close();
    Process recorder(part);
    EXPECT_EQ(recorder.hear(), "recorded");
    recorder.kill();
    database.Open();
}

const Part killed("killed while recording", [](Channel& parent) {
    TestDatabase database(TestDatabase::Existing{1});
    database.Open();
    // Waits until the drive's thread has checked the folders and saved the schema.
    wait_for_drive(storage_at(database.engine, 0));
    ZNBWrite* writer = database.Writer(0);
    record(writer, 0, 5000);
    record(writer, 6000, 11'000, kRecAlarm);
    record(writer, 50'000, 55'000, kRecAlarm);
    parent.say("recorded");
    parent.hear();
    return 0;
});

TEST(Survival, AfterACrashSoundHasTheKindOfItsPicturesAndPausesStay) {
    TestDatabase database;
    record_and_crash(database, "killed while recording");
    EXPECT_THAT(spans_of(database),
                ElementsAre(Span{0, 4900, 1}, Span{0, 4900, 0x201}, Span{6000, 10'900, 4},
                            Span{6000, 10'000, 0x204}, Span{50'000, 54'900, 4},
                            Span{50'000, 54'000, 0x204}));
}

// While there is no event, pre-alarm files and their sound files are made and deleted all the time,
// and each takes a new number. So after a crash, most numbers that were given since the last save
// of the schema have no file. The next recorder must find the files beyond such gaps, too.
const Part killed_in_an_event("killed in an event", [](Channel& parent) {
    TestDatabase database(TestDatabase::Existing{1});
    database.Open();
    ZNBWrite* writer = database.Writer(0);
    record_event(writer, 5000);
    writer->EndSpans();
    database.engine->SaveSchema();
    for (const utime event : {60'000, 120'000}) {
        record(writer, event - 50'000, event - 5000, kRecPrealarm);
        record_event(writer, event);
    }
    parent.say("recorded");
    parent.hear();
    return 0;
});

TEST(Survival, AfterACrashEventsHaveTheSecondsBeforeThem) {
    TestDatabase database;
    record_and_crash(database, "killed in an event");
    // The recordings of the last two events begin one picture before their five seconds of
    // pre-alarm.
    EXPECT_EQ(play(database.Reader(0)), std::pair(302, 30));
}

// The recorder was killed while it overwrote the events, and before it noted that.
TEST(Survival, AfterACrashEventsThatAreAllGoneAreOnNoTimeline) {
    TestDatabase database;
    ZNBWrite* writer = database.Writer(0);
    for (const utime event : {0, 10'000, 20'000, 30'000}) {
        record(writer, event, event + 5000, kRecAlarm);
        writer->FinishTables();
        BDBTableWriter* next = nullptr;  // begins another file
        database.engine->OpenTableWriter(u"_EVENT", 0, 0, &next);
        next->OpenNewFile();
        database.engine->CloseTableWriter(next);
    }
    record(writer, 60'000, 65'000);
    writer->EndSpans();
    database.engine->SaveSchema();
    const std::filesystem::path store = platform::find_drive(u'D')->folder + "/ZNB";
    std::filesystem::copy_file(store / "dbschema.dat", store / "open.dat");
    database.Close();
    std::filesystem::rename(store / "open.dat", store / "dbschema.dat");
    int events = 0;
    for (const auto& file : std::filesystem::directory_iterator(store / "01")) {
        const std::string name = file.path().filename();
        events += name.starts_with("0200") && name.ends_with(".tbl") &&
                  std::filesystem::remove(file.path());
    }
    EXPECT_EQ(events, 4);
    database.Open();
    wait_for_drive(storage_at(database.engine, 0));
    EXPECT_THAT(spans_of(database),
                ElementsAre(Span{60'000, 64'900, 1}, Span{60'000, 64'900, 0x201}));
}

std::map<std::string, std::string> files_below(const std::string& folder) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        std::stringstream content;
        if (entry.is_regular_file()) content << std::ifstream(entry.path()).rdbuf();
        files[entry.path()] = content.str();
    }
    return files;
}

TEST(Survival, AnotherRecorderOnTheSameFolderTouchesNothingThere) {
    TestDatabase database;
    database.Close();
    const std::string folder = platform::find_drive(u'D')->folder;
    Process recorder("killed while recording");
    ASSERT_EQ(recorder.hear(), "recorded");
    const auto before = files_below(folder);

    for (const int rebuild : {0, 1}) {
        EXPECT_EQ(OpenZNB(&database.open, &database.engine, 100, 0, rebuild), kStoreTaken);
    }
    EXPECT_EQ(RestoreDBSchemaData(&database.open), kStoreNoFile);
    // Another recorder, with a database of its own, tries to take the storage over.
    auto create = std::make_unique<tagZNBCreate>();
    guid_gen(&create->block.database_id);
    create->block.count = 1;
    create->block.storages[0] = database.open.storages[0];
    EXPECT_EQ(CreateZNB(create.get(), 2), kStoreTaken);
    CheckCrashTimeline(database.drives());
    EXPECT_FALSE(move_aside(database.folder()));
    EXPECT_EQ(files_below(folder), before);

    recorder.kill();  // and its lock goes with it
    database.Open();
    EXPECT_EQ(play(database.Reader(0)), std::pair(150, 15));
}

TEST(Survival, SettingTheClockBackAlsoEndsOpenSpans) {
    TestDatabase database;
    ZNBWrite* writer = database.Writer(0);
    record(writer, 0, 100'000);
    const utime cut = kNoon + 9950;
    ASSERT_EQ(database.engine->CutTimelinesAfter(&cut), kStoreOk);
    record(writer, 10'000, 20'000);
    writer->EndSpans();
    EXPECT_EQ(play(database.Reader(0)), std::pair(200, 20));
    EXPECT_EQ(spans_of(database).back(), (Span{10'000, 19'900, 0x201}));

    std::atomic<bool> done = false;
    std::thread cutter([&] {
        const utime later = kNoon + 20'000;
        while (!done) {
            database.engine->CutTimelinesAfter(&later);
            std::this_thread::yield();
        }
    });
    for (utime time = 30'000; time < 60'000; time += 10'000) record_event(writer, time);
    done = true;
    cutter.join();
}

TEST(Survival, OverwritingAnEventLeavesTheSoundBeforeTheNext) {
    TestDatabase database;
    ZNBWrite* writer = database.Writer(0);
    record(writer, 0, 5000, kRecAlarm);
    writer->FinishTables();
    record_event(writer, 20'000);
    writer->EndSpans();
    BDBTableWriter* events = nullptr;
    database.engine->OpenTableWriter(u"_EVENT", 0, 0, &events);
    events->CloseAndSelect(1);  // deletes the first event's file, as overwriting does
    database.engine->CloseTableWriter(events);
    EXPECT_EQ(play(database.Reader(0)), std::pair(100, 10));
}

TEST(Survival, OverwritingLeavesNoPicturesWithoutTheirSound) {
    TestDatabase database({kSpaceLowMark + kOverwriteStep + 8 * kMiB});
    ZNBWrite *first = database.Writer(0), *second = database.Writer(1);
    std::vector<uint8_t> large(kMiB / 4);
    for (utime time = 0; time < 60'000; time += kSecond) {
        TestFrame frame(kNoon + time), later(kNoon + time + 500);
        frame.length = frame.audio_length = later.length = static_cast<uint32_t>(large.size());
        frame.data = frame.audio_data = later.data = large.data();
        for (ZNBWrite* writer : {first, second}) {
            ASSERT_EQ(writer->WriteFrame(&frame) & ~kStoreOverwritten, kStoreOk);
            ASSERT_EQ(writer->WriteAudio(&frame), kStoreOk);
            ASSERT_EQ(writer->WriteFrame(&later) & ~kStoreOverwritten, kStoreOk);
            writer->SyncTables();
            if (time % 5000 == 4000) writer->FinishTables();
        }
        for (int camera : {0, 1}) {
            const auto [pictures, sounds] = play(database.Reader(camera));
            ASSERT_NEAR(sounds, pictures / 2, 1) << time;
        }
    }
    EXPECT_TRUE(database.engine->IsOverwriting());
}

TEST(Survival, OverwritingTakesTheSoundBeforeAnEventOffTheTimeline) {
    TestDatabase database({kSpaceLowMark + kOverwriteStep + 8 * kMiB});
    ZNBWrite* writer = database.Writer(0);
    writer->SetPreRecordTime(5000);
    writer->SetSourcePreTime(kRecMotion, 0, 5);
    const std::vector<uint8_t> large(kMiB);
    for (utime time = 0; time < 100'000; time += 500) {
        const bool buffered = time % 10'000 < 5000, last = time % 10'000 == 9500;
        TestFrame frame(kNoon + time, buffered ? kRecPrealarm : kRecMotion);
        frame.sources = 1;
        frame.data = large.data();
        frame.length = static_cast<uint32_t>(large.size());
        buffered ? writer->WritePrealarm(&frame) : writer->WriteFrame(&frame);
        if (last) writer->FinishTables();  // so that the event's sound gets a file of its own
        if (buffered || last) writer->WriteAudio(&frame);
        writer->SyncTables();

        wait_for_drive(storage_at(database.engine, 0));
        ZNBReader* reader = database.Reader(0);
        reader->ReadVideo(&frame, kNoon, 1, 0);
        for (const auto& [start, end, kind] : spans_of(database)) {
            if (!(kind & kRecAudio)) continue;
            ASSERT_EQ(reader->SeekAudio(kNoon + start), kStoreOk);
            reader->ReadAudio(&frame);
            ASSERT_LE(frame.time, kNoon + end) << time;
        }
        database.engine->CloseReader(reader);
    }
    EXPECT_TRUE(database.engine->IsOverwriting());
}

TEST(Survival, OverwritingIsReported) {
    TestDatabase database({1210 * kMiB});
    ZNBWrite* writer = database.Writer(0);
    const std::vector<uint8_t> large(4 * kMiB);
    uint32_t result = kStoreOk;
    for (utime time = 0; result == kStoreOk && time < 10'000; time += 100) {
        TestFrame frame(kNoon + time);
        frame.data = large.data();
        frame.length = static_cast<uint32_t>(large.size());
        result = writer->WriteFrame(&frame);
        writer->EndType(-1);
        EXPECT_EQ(database.engine->IsOverwriting(), result == kStoreOverwritten);
    }
    EXPECT_EQ(result, kStoreOverwritten);
    database.engine->SetRetentionWord(1);
    EXPECT_EQ(database.engine->IsOverwriting(), 0);
}

}  // namespace
}  // namespace zntest
