#include "store/recdb/recording/writer.h"

#include <gmock/gmock.h>

#include "store/recdb/test_database.h"

namespace zntest {
namespace {

struct Span {
    utime start, end;  // ms after noon
    uint32_t kind;
    bool operator==(const Span&) const = default;
};
void PrintTo(const Span& span, std::ostream* out) {
    *out << span.start << "-" << span.end << " kind " << std::hex << span.kind << std::dec;
}

class Recording : public testing::Test {
 protected:
    void record(utime time, uint32_t type = kRecContinuous, uint64_t sources = 0) {
        TestFrame frame(kNoon + time, type);
        frame.sources = sources;
        EXPECT_EQ(writer_->WriteFrame(&frame), kStoreOk) << time;
    }
    void record_sound(utime time) {
        const TestFrame frame(kNoon + time);
        EXPECT_EQ(writer_->WriteAudio(&frame), kStoreOk) << time;
    }
    void buffer(utime time) {
        const TestFrame frame(kNoon + time);
        EXPECT_TRUE((writer_->WritePrealarm(&frame) & ~kStoreNewFile) == 0) << time;
    }
    std::vector<Span> timeline() const {
        std::vector<Span> spans;
        for (const tagEXTTLItem& item : database_.Timeline(2)) {
            spans.push_back({item.start - kNoon, item.end - kNoon, item.kind});
        }
        return spans;
    }

    TestDatabase database_;
    ZNBWrite* writer_ = database_.Writer(2);
};

using testing::ElementsAre;

TEST_F(Recording, ASpanGrowsFromMinuteToMinute) {
    record(0);
    record(30'000);
    EXPECT_THAT(timeline(), ElementsAre());
    record(61'000);
    EXPECT_THAT(timeline(), ElementsAre(Span{0, 30'000, 1}));
    record(62'000);
    writer_->EndSpans();
    EXPECT_THAT(timeline(), ElementsAre(Span{0, 62'000, 1}));
    record(70'000);
    record(71'000, kRecAlarm);
    EXPECT_EQ(timeline().back(), (Span{71'000, 71'000, 4}));  // at once
    record(72'000, kRecAlarm);
    writer_->EndSpans();
    EXPECT_THAT(timeline(),
                ElementsAre(Span{0, 62'000, 1}, Span{70'000, 70'000, 1}, Span{71'000, 72'000, 4}));
}

TEST_F(Recording, SoundBeginsWithItsPictures) {
    const struct {
        utime delay, start;
    } cases[] = {{500, 0}, {800, 800}};
    utime time = 0;
    for (const auto& [delay, start] : cases) {
        record(time);
        record_sound(time + delay);
        record(time + 3000);
        writer_->EndSpans();
        EXPECT_EQ(timeline().back(), (Span{time + start, time + 3000, 0x201})) << delay;
        time += 10'000;
    }
}

TEST_F(Recording, AnEventTakesTheSecondsBeforeIt) {
    writer_->SetPreRecordTime(5000);
    writer_->SetSourcePreTime(kRecMotion, 3, 4);
    record(0);
    for (utime time = 500; time <= 20'000; time += 500) buffer(time);
    record(20'500, kRecMotion, 1 << 3);
    record(21'000, kRecMotion, 1 << 3);
    writer_->EndSpans();
    EXPECT_THAT(timeline(),
                ElementsAre(Span{0, 0, 1}, Span{16'000, 20'000, 0x102}, Span{20'500, 21'000, 2}));
}

TEST_F(Recording, TheSecondsBeforeAnEventBeginAfterTheLastPicture) {
    writer_->SetPreRecordTime(10'000);
    writer_->SetSourcePreTime(kRecAlarm, 0, 10);
    buffer(0);
    record(1000);
    buffer(2000);
    record(3000, kRecAlarm, 1);
    writer_->EndSpans();
    EXPECT_THAT(timeline(),
                ElementsAre(Span{1000, 1000, 1}, Span{1001, 2000, 0x104}, Span{3000, 3000, 4}));
}

TEST_F(Recording, TheSecondsBeforeAnEventStandBeforeWhatWasRecordedSince) {
    writer_->SetPreRecordTime(10'000);
    writer_->SetSourcePreTime(kRecAlarm, 0, 10);
    buffer(0);
    record_sound(100);
    buffer(200);
    record(1000);
    record_sound(1100);
    record(2000);
    record(3000, kRecAlarm, 1);
    writer_->EndSpans();
    EXPECT_THAT(timeline(),
                ElementsAre(Span{0, 200, 0x104}, Span{0, 200, 0x204}, Span{1000, 2000, 1},
                            Span{1000, 2000, 0x201}, Span{3000, 3000, 4}));
}

TEST_F(Recording, TheSecondsBeforeAnEventHaveAllTheirSound) {
    writer_->SetPreRecordTime(5000);
    writer_->SetSourcePreTime(kRecMotion, 0, 5);
    for (utime time = 0; time < 10'000; time += 500) {
        buffer(time);
        if (time > 0 && time % 1000 == 0) record_sound(time - 1000);  // written when it has ended
    }
    record(10'000, kRecMotion, 1);
    writer_->EndSpans();
    EXPECT_THAT(timeline(), ElementsAre(Span{4500, 9500, 0x102}, Span{4500, 9500, 0x202},
                                        Span{10'000, 10'000, 2}));
}

TEST_F(Recording, SoundIsNotDeletedWithTheBufferAroundIt) {
    writer_->SetPreRecordTime(10'000);
    // A piece of sound is written when it has ended, here `late` ms after its beginning. By then,
    // pictures may already go to the pre-alarm buffer again.
    for (const utime late : {0, 1000}) {
        const utime begin = late * 100;
        for (utime time = 0; time < 60'000; time += 1000) {
            const bool recording = time >= 3000 && time < 6000;
            const bool begins_file = time == 0 || (time > 3000 && time <= 6000);
            if (time <= 10'000) {
                EXPECT_EQ(writer_->IsPrealarmExpired(kNoon + begin + time), begins_file) << time;
            }
            recording ? record(begin + time) : buffer(begin + time);
            if (time == 10'000) writer_->ResetPrealarm();
            record_sound(begin + time - late);
            if (time == 5000) writer_->EndType(kRecContinuous);
        }
        const utime first = begin + 3000, last = begin + 5000;
        EXPECT_EQ(timeline().back(), (Span{first, last, 0x201}));
        ZNBReader* reader = database_.Reader(2);
        EXPECT_EQ(reader->SeekVideo(kNoon + first, 1), kStoreOk);
        tagZNBFRAME sound;
        utime time = first;
        for (uint32_t result = reader->SeekAudio(kNoon + first); time <= last;
             result = reader->StepAudio(1), time += 1000) {
            ASSERT_EQ(result, kStoreOk) << time;
            EXPECT_EQ(reader->ReadAudio(&sound), kStoreOk);
            EXPECT_EQ(sound.time - kNoon, time);
        }
    }
}

TEST_F(Recording, RefusesEmptyPictures) {
    TestFrame empty(kNoon);
    empty.length = empty.audio_length = 0;
    EXPECT_EQ(writer_->WriteFrame(&empty), kStoreBadArgument);
    EXPECT_EQ(writer_->WriteAudio(&empty), kStoreBadArgument);
}

TEST(FullDrive, StopsWhenNothingMayBeOverwritten) {
    TestDatabase database({1300 * kMiB});
    ZNBWrite* writer = database.Writer(0);
    const TestFrame frame(kNoon);
    EXPECT_EQ(writer->WriteFrame(&frame), kStoreOk);
    database.engine->SetRetentionWord(1);
    EXPECT_EQ(writer->WriteFrame(&frame), kStoreAllFull);
    EXPECT_EQ(database.Timeline(0).size(), 1);
}

TEST(FullDrive, ThatIsTooSmallToKeepAnythingIsAFailure) {
    TestDatabase database({1024 * kMiB});
    ZNBWrite* writer = database.Writer(0);
    writer->SetPreRecordTime(5000);
    const TestFrame frame(kNoon);
    EXPECT_EQ(writer->WriteFrame(&frame), kStoreTooSmall);
    EXPECT_EQ(writer->WriteAudio(&frame), kStoreTooSmall);
    EXPECT_EQ(writer->WritePrealarm(&frame), kStoreTooSmall);
}

TEST(LostDrive, IsReported) {
    TestDatabase database;
    ZNBWrite* writer = database.Writer(0);
    writer->SetPreRecordTime(5000);
    platform::detach_drive(u'D');
    const TestFrame frame(kNoon);
    const auto is_failure = testing::AnyOf(kStoreShortWrite, kStoreCannotOpen);
    EXPECT_THAT(writer->WriteFrame(&frame), is_failure);
    EXPECT_THAT(writer->WriteAudio(&frame), is_failure);
    EXPECT_THAT(writer->WritePrealarm(&frame), is_failure);
}

}  // namespace
}  // namespace zntest
