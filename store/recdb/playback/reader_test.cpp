#include "store/recdb/playback/reader.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "platform/files/paths.h"
#include "store/blockdb/files/paths.h"
#include "store/recdb/test_database.h"

namespace zntest {
namespace {

using testing::ElementsAre;

class Playback : public testing::Test {
 protected:
    void record(std::initializer_list<utime> times, uint32_t type = kRecContinuous) {
        FrameKind kind = kFrameKey;
        for (const utime time : times) {
            const TestFrame frame(kNoon + time, type, kind);
            EXPECT_EQ(writer_->WriteFrame(&frame), kStoreOk) << time;
            kind = kFrameDependent;
        }
        writer_->EndSpans();
    }
    // Plays from that time on, and returns the times of all pictures.
    std::vector<utime> play(utime time, int forward) {
        std::vector<utime> times;
        tagZNBFRAME frame;
        uint32_t result = reader_->ReadVideo(&frame, kNoon + time, forward, 0);
        for (; result == kStoreOk; result = reader_->ReadNextVideo(&frame, nullptr, forward, 0)) {
            times.push_back(frame.time - kNoon);
            EXPECT_EQ(std::vector(frame.data, frame.data + frame.length),
                      make_frame(0, frame.time, frame.length));
            EXPECT_EQ(frame.video, kSmallPictures);
            EXPECT_EQ(frame.codec, kCodec);
        }
        EXPECT_EQ(result, forward ? kStoreAtEnd : kStoreAtStart);
        return times;
    }

    // Each piece of sound, and the picture with which it came.
    std::vector<std::pair<utime, utime>> hear() {
        std::vector<std::pair<utime, utime>> heard;
        tagZNBFRAME picture, sound;
        reader_->ReadVideo(&picture, kNoon, 1, 0);
        while (reader_->ReadNextVideo(&picture, &sound, 1, 1) == kStoreOk) {
            for (; sound.audio_length > 0; reader_->ReadMoreSound(&sound)) {
                heard.emplace_back(sound.time - kNoon, picture.time - kNoon);
                EXPECT_EQ(std::vector(sound.audio_data, sound.audio_data + sound.audio_length),
                          make_frame(0, sound.time, sound.audio_length));
            }
        }
        return heard;
    }

    TestDatabase database_;
    ZNBWrite* writer_ = database_.Writer(0);
    ZNBReader* reader_ = database_.Reader(0);
};

TEST_F(Playback, GoesFromTableToTableInBothDirections) {
    record({0, 100, 200});
    record({300, 400}, kRecMotion);
    record({5000}, kRecMotion);  // a single picture may be the one that matters
    record({10'000, 10'100}, kRecAlarm);
    writer_->FinishTables();
    record({20'000, 20'100});
    EXPECT_THAT(play(0, 1),
                ElementsAre(0, 100, 200, 300, 400, 5000, 10'000, 10'100, 20'000, 20'100));
    EXPECT_THAT(play(30'000, 0),
                ElementsAre(20'100, 20'000, 10'100, 10'000, 5000, 400, 300, 200, 100, 0));
    // Begins in gaps.
    EXPECT_THAT(play(401, 1), ElementsAre(5000, 10'000, 10'100, 20'000, 20'100));
    EXPECT_THAT(play(9999, 0), ElementsAre(5000, 400, 300, 200, 100, 0));
    tagZNBFRAME frame;
    EXPECT_EQ(reader_->ReadVideo(&frame, kNoon + 20'101, 1, 0), kStoreNothingThere);
    EXPECT_EQ(reader_->ReadVideo(&frame, kNoon - 1, 0, 0), kStoreNothingThere);
}

// A program that has copied recordings up to midnight checks that the last picture is there.
TEST_F(Playback, FindsALastPictureAtMidnight) {
    const utime midnight = get_next_day(kNoon, 1) - kDay / 2 - kNoon;
    record({midnight - 100, midnight});
    EXPECT_THAT(play(midnight, 1), ElementsAre(midnight));
}

TEST_F(Playback, PlaysTheSecondsBeforeAnEvent) {
    writer_->SetPreRecordTime(5000);
    writer_->SetSourcePreTime(kRecMotion, 0, 5);
    for (utime time = 0; time < 2000; time += 500) {
        const FrameKind kind = time % 1000 ? kFrameDependentToo : kFrameAlone;
        const TestFrame frame(kNoon + time, kRecPrealarm, kind);
        EXPECT_EQ(writer_->WritePrealarm(&frame), time ? kStoreOk : kStoreNewFile);
    }
    TestFrame event(kNoon + 2000, kRecMotion);
    event.sources = 1;
    EXPECT_EQ(writer_->WriteFrame(&event), kStoreOk);
    writer_->SyncTables();
    EXPECT_THAT(play(0, 1), ElementsAre(0, 500, 1000, 1500, 2000));
    EXPECT_THAT(play(2000, 1), ElementsAre(2000));
}

TEST_F(Playback, GoesOnWithWhatIsRecordedMeanwhile) {
    record({0, 100});
    writer_->SyncTables();
    tagZNBFRAME frame;
    ASSERT_EQ(reader_->ReadVideo(&frame, kNoon + 100, 1, 0), kStoreOk);
    EXPECT_EQ(reader_->ReadNextVideo(&frame, nullptr, 1, 0), kStoreAtEnd);
    record({200, 300});
    writer_->SyncTables();
    EXPECT_EQ(reader_->ReadNextVideo(&frame, nullptr, 1, 0), kStoreOk);
    EXPECT_EQ(frame.time, kNoon + 200);
}

TEST_F(Playback, GoesBackToTheKeyFrame) {
    record({0, 100, 200});
    writer_->SyncTables();
    tagZNBFRAME frame;
    ASSERT_EQ(reader_->ReadVideo(&frame, kNoon + 150, 1, 0), kStoreOk);
    EXPECT_EQ(frame.kind, kFrameDependent);
    ASSERT_EQ(reader_->ReadKeyFrameOf(&frame), kStoreOk);
    EXPECT_EQ(frame.time, kNoon);
    ASSERT_EQ(reader_->ReadNextVideo(&frame, nullptr, 1, 0), kStoreOk);
    EXPECT_EQ(frame.time, kNoon + 100);
}

TEST_F(Playback, RefusesBackwardWhatIsLargerThanItsPicture) {
    TestFrame frame(kNoon);
    frame.content.resize(352 * 240 * 3 / 2 + 1);
    frame.data = frame.content.data();
    frame.length = static_cast<uint32_t>(frame.content.size());
    EXPECT_EQ(writer_->WriteFrame(&frame), kStoreOk);
    writer_->SyncTables();
    tagZNBFRAME read;
    EXPECT_EQ(reader_->ReadVideo(&read, kNoon, 1, 0), kStoreOk);
    EXPECT_EQ(reader_->ReadVideo(&read, kNoon, 0, 0), kStoreNotFound);
}

TEST_F(Playback, GivesSoundWithTheFirstPictureBehindIt) {
    for (utime time = 0; time < 1000; time += 100) {
        const TestFrame picture(kNoon + time), sound(kNoon + time + 50);
        writer_->WriteFrame(&picture);
        if (time % 300 == 0) writer_->WriteAudio(&sound);
    }
    writer_->SyncTables();
    EXPECT_THAT(hear(), ElementsAre(std::pair(350, 400), std::pair(650, 700)));
    // A step backward gives no sound, and not the last piece again.
    tagZNBFRAME picture, sound;
    reader_->ReadVideo(&picture, kNoon + 200, 1, 0);
    while (sound.audio_length == 0) reader_->ReadNextVideo(&picture, &sound, 1, 1);
    EXPECT_NE(sound.audio_length, 0);
    EXPECT_EQ(reader_->ReadNextVideo(&picture, &sound, 0, 1), kStoreOk);
    EXPECT_EQ(sound.audio_length, 0);
}

// A piece of sound is written when it has ended. By then the other kind of recording has begun.
TEST_F(Playback, LosesNoSoundWhereAnEventBeginsOrEnds) {
    for (utime time = 0; time < 4000; time += 100) {
        const bool event = time >= 2000 && time < 3000;
        const TestFrame picture(kNoon + time, event ? kRecMotion : kRecContinuous,
                                time % 1000 ? kFrameDependent : kFrameKey);
        EXPECT_EQ(writer_->WriteFrame(&picture), kStoreOk);
        const TestFrame sound(kNoon + time - 950);
        if (time > 1000 && time % 1000 == 900) writer_->WriteAudio(&sound);
    }
    writer_->SyncTables();
    EXPECT_THAT(hear(),
                ElementsAre(std::pair(950, 1000), std::pair(1950, 2000), std::pair(2950, 3000)));
}

// In copies, the sound of each second comes before the picture.
TEST_F(Playback, LosesNoSoundAtAnEventWithAPictureASecond) {
    for (utime time = 0; time < 5000; time += kSecond) {
        const TestFrame frame(kNoon + time, time == 2000 ? kRecMotion : kRecContinuous);
        EXPECT_EQ(writer_->WriteAudio(&frame), kStoreOk);
        EXPECT_EQ(writer_->WriteFrame(&frame), kStoreOk);
    }
    writer_->SyncTables();
    EXPECT_THAT(hear(), ElementsAre(std::pair(1000, 1000), std::pair(2000, 2000),
                                    std::pair(3000, 3000), std::pair(4000, 4000)));
}

TEST_F(Playback, SoundKeepsUpWithPicturesThatAreRare) {
    for (utime time = 0; time < 9000; time += 100) {
        const TestFrame frame(kNoon + time);
        if (time % 2500 == 0) writer_->WriteFrame(&frame);
        if (time % 1000 == 100) writer_->WriteAudio(&frame);
    }
    writer_->SyncTables();
    EXPECT_THAT(hear(),
                ElementsAre(std::pair(3100, 5000), std::pair(4100, 5000), std::pair(5100, 7500),
                            std::pair(6100, 7500), std::pair(7100, 7500)));
}

// Three files of pictures and of sound, four seconds each; after a pause an event of one second.
// Every second begins with a key frame.
class Missing {
 public:
    Missing() {
        ZNBWrite* writer = database.Writer(0);
        for (utime time = 0; time < 61'000; time = time == 11'750 ? 60'000 : time + 250) {
            if (time % 4000 == 0) writer->FinishTables();
            const TestFrame frame(kNoon + time, time < 60'000 ? kRecContinuous : kRecMotion,
                                  time % 1000 ? kFrameDependent : kFrameKey);
            EXPECT_EQ(writer->WriteFrame(&frame), kStoreOk);
            if (time % 1000 == 0) writer->WriteAudio(&frame);
        }
        database.engine->CloseWriter(writer);
        // Waits for the first check of the folders. Some tests cut a file to length 0, and this
        // check would take it for one that was being deleted.
        wait_for_drive(storage_at(database.engine, 0));
    }

    // The path of the table's file that holds the record of this time, in seconds after noon.
    std::string file(uint32_t table, int second) const {
        const auto time = std::bit_cast<std::array<char, 8>>(kNoon + second * kSecond);
        for (uint32_t id = 1; id < 10; ++id) {
            const std::string path =
                platform::find_path(table_path(database.folder(), {table, 0}, id) + u".tbl");
            if (content(path).find(time.data(), kRecordsStart, 8) != path.npos) return path;
        }
        return "";
    }
    // Wipes out the time in the head of that second's record, which makes the record invalid.
    void wipe(uint32_t table, int second) const {
        const auto time = std::bit_cast<std::array<char, 8>>(kNoon + second * kSecond);
        const std::string path = file(table, second);
        std::fstream(path).seekp(content(path).find(time.data(), kRecordsStart, 8))
            << std::string(8, 0);
    }
    void remove_while_closed(uint32_t table, int second) {
        database.Close();
        std::filesystem::remove(file(table, second));
        database.Open();
    }
    void cut_after(utime time) const { database.engine->CutTimelinesAfter(&time); }
    bool misses(utime from, utime to) const {
        ZNBReader* reader = database.Reader(0);
        tagZNBFRAME picture, sound;
        uint32_t result = reader->ReadVideo(&picture, kNoon + from, 1, 0);
        while (result == kStoreOk && picture.time <= kNoon + to)
            result = reader->ReadNextVideo(&picture, &sound, 1, 1);
        return reader->HasMissed(kNoon + to);
    }

    TestDatabase database;

 private:
    static std::string content(const std::string& path) {
        return (std::ostringstream() << std::ifstream(path).rdbuf()).str();
    }
};

TEST(PlaybackOfDamage, TellsWhatItHasMissedAndNothingElse) {
    using std::filesystem::resize_file;
    constexpr std::pair<utime, utime> kRanges[] = {
        {0, 2500}, {2500, 6500}, {6100, 7000}, {8000, 30'000}, {30'000, 90'000}};
    const struct {
        const char* missed;  // `#` for each of kRanges in which something is missed
        void (*damage)(Missing&);
    } cases[] = {
        {".....", [](Missing&) {}},
        {"#....", [](Missing& m) { m.wipe(kFrameTable, 0); }},
        {".#...", [](Missing& m) { m.wipe(kFrameTable, 5); }},
        {"...#.", [](Missing& m) { m.wipe(kFrameTable, 11); }},
        {"....#", [](Missing& m) { m.wipe(kEventTable, 60); }},
        {".#...", [](Missing& m) { m.wipe(kAudioTable, 4); }},
        {".##..", [](Missing& m) { resize_file(m.file(kFrameTable, 4), 0); }},
        {"...#.", [](Missing& m) { resize_file(m.file(kAudioTable, 8), 0); }},
        {"##...", [](Missing& m) { m.remove_while_closed(kFrameTable, 0); }},
        {".##..", [](Missing& m) { m.remove_while_closed(kFrameTable, 4); }},
        {"...#.", [](Missing& m) { m.remove_while_closed(kFrameTable, 8); }},
        {"....#", [](Missing& m) { m.remove_while_closed(kEventTable, 60); }},
        {".##..", [](Missing& m) { m.remove_while_closed(kAudioTable, 4); }},
        {".....", [](Missing& m) { m.cut_after(kNoon + 7900); }},
        {".....", [](Missing& m) { m.cut_after(kNoon + 6100); }},
    };
    for (const auto& row : cases) {
        Missing recorded;
        row.damage(recorded);
        std::string missed;
        for (const auto& [from, to] : kRanges) missed += recorded.misses(from, to) ? '#' : '.';
        EXPECT_EQ(missed, row.missed) << &row - cases;
    }
}

}  // namespace
}  // namespace zntest
