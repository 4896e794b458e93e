#include "store/recdb/playback/reader.h"

#include <gmock/gmock.h>

#include "store/recdb/test_database.h"

namespace zntest {
namespace {

using testing::ElementsAre;

class Playback : public testing::Test {
 protected:
    void record(std::initializer_list<utime> times, uint32_t type = kSpanContinuous) {
        FrameKind kind = kFrameKey;
        for (const utime time : times) {
            const TestFrame frame(kNoon + time, type, kind);
            EXPECT_EQ(writer_->WriteFrame(&frame), kStoreOk) << time;
            kind = kFrameDependent;
        }
        writer_->EndSpans();
    }
    // The times from one on until nothing more comes.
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

    TestDatabase database_;
    ZNBWrite* writer_ = database_.Writer(0);
    ZNBReader* reader_ = database_.Reader(0);
};

TEST_F(Playback, GoesFromTableToTableInBothDirections) {
    record({0, 100, 200});
    record({300, 400}, kSpanMotion);
    record({5000}, kSpanMotion);  // a single picture may be the one that matters
    record({10'000, 10'100}, kSpanAlarmIn);
    writer_->FinishTables();
    record({20'000, 20'100});
    EXPECT_THAT(play(0, 1),
                ElementsAre(0, 100, 200, 300, 400, 5000, 10'000, 10'100, 20'000, 20'100));
    EXPECT_THAT(play(30'000, 0),
                ElementsAre(20'100, 20'000, 10'100, 10'000, 5000, 400, 300, 200, 100, 0));
    // Into gaps.
    EXPECT_THAT(play(401, 1), ElementsAre(5000, 10'000, 10'100, 20'000, 20'100));
    EXPECT_THAT(play(9999, 0), ElementsAre(5000, 400, 300, 200, 100, 0));
    tagZNBFRAME frame;
    EXPECT_EQ(reader_->ReadVideo(&frame, kNoon + 20'101, 1, 0), kStoreNothingThere);
    EXPECT_EQ(reader_->ReadVideo(&frame, kNoon - 1, 0, 0), kStoreNothingThere);
}

TEST_F(Playback, PlaysTheSecondsBeforeAnEvent) {
    writer_->SetPreRecordTime(5000);
    writer_->SetSourcePreTime(kSpanMotion, 0, 5);
    for (utime time = 0; time < 2000; time += 500) {
        const FrameKind kind = time % 1000 ? kFrameDependentToo : kFrameAlone;
        const TestFrame frame(kNoon + time, kSpanPrealarm, kind);
        EXPECT_EQ(writer_->WritePrealarm(&frame), time ? kStoreOk : kStoreNewFile);
    }
    TestFrame event(kNoon + 2000, kSpanMotion);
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
    std::vector<std::pair<utime, utime>> heard;
    tagZNBFRAME picture, sound;
    reader_->ReadVideo(&picture, kNoon, 1, 0);
    while (reader_->ReadNextVideo(&picture, &sound, 1, 1) == kStoreOk) {
        if (sound.audio_length == 0) continue;
        heard.emplace_back(sound.time - kNoon, picture.time - kNoon);
        EXPECT_EQ(std::vector(sound.audio_data, sound.audio_data + sound.audio_length),
                  make_frame(0, sound.time, sound.audio_length));
    }
    EXPECT_THAT(heard, ElementsAre(std::pair(350, 400), std::pair(650, 700)));
    // The piece before is not given twice.
    reader_->ReadVideo(&picture, kNoon + 200, 1, 0);
    while (sound.audio_length == 0) reader_->ReadNextVideo(&picture, &sound, 1, 1);
    EXPECT_NE(sound.audio_length, 0);
    EXPECT_EQ(reader_->ReadNextVideo(&picture, &sound, 0, 1), kStoreOk);
    EXPECT_EQ(sound.audio_length, 0);
}

}  // namespace
}  // namespace zntest
