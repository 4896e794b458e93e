#include "server/engine/recording/writing/camera_recorder.h"

#include <gmock/gmock.h>

#include "media/base/codec.h"
#include "media/image/watermark.h"
#include "store/recdb/test_database.h"

namespace zn {
namespace {

using testing::_;
using testing::ElementsAre;
using testing::FieldsAre;
using zntest::kNoon;

const auto kPixels = std::make_shared<const uint8_t>();  // which nobody reads

// Encodes each picture as one byte: the quality that was set.
class PlainEncoder : public Encoder {
 public:
    PlainEncoder() { SetDefVal(kQuality, 90); }
    int Encode(const uint8_t*, uint8_t* out, int key) override {
        int quality = 0;
        GetVal(kQuality, quality);
        key_ = key;
        *out = quality;
        return fails ? -1 : 1;
    }
    int16_t GetFrameType() const override { return key_ ? 1 : 2; }
    ZNGUID GetId() const override { return {}; }
    ZNGUID GetTypeId() const override { return zntest::kCodec; }
    int ReservedA() override { return 0; }
    int ReservedB() override { return 0; }
    void SetParam(int16_t) override {}

    bool fails = false;

 private:
    bool key_ = false;
};

class CameraRecorderTest : public testing::Test {
 protected:
    // Records one picture a second.
    RecordResult::Outcome Record(int from, int count, RecordOrder order,
                                 uint16_t resolution = 0x1112) {
        RecordResult result{};
        for (int i = from; i < from + count; i++) {
            result = recorder.Record({0, kNoon + i * kSecond, 0, resolution, kPixels, order}, work);
        }
        return result.outcome;
    }
    // K for a key frame, p for another.
    std::string Play(const std::function<void(const tagZNBFRAME&)>& look = [](auto&) {}) {
        recorder.Close();
        ZNBReader& reader = *database.Reader(0);
        std::string kinds;
        tagZNBFRAME frame, sound;
        for (uint32_t end = reader.ReadVideo(&frame, kNoon, 1, 0); !end;
             end = reader.ReadNextVideo(&frame, &sound, 1, 0)) {
            kinds += is_key(frame.kind) ? 'K' : 'p';
            look(frame);
        }
        return kinds;
    }
    static auto Span(int start, int end, uint32_t kind) {
        return FieldsAre(kNoon + start * kSecond, kNoon + end * kSecond, _, _, kind, _, _);
    }

    zntest::TestDatabase database;
    PlainEncoder encoder, prealarm_encoder;
    CameraRecorder recorder{*database.Writer(0), &encoder, &prealarm_encoder};
    std::vector<uint8_t> work;
};

TEST_F(CameraRecorderTest, KeyFramesComeWhereAPlayerMustBegin) {
    Record(0, 5, {kRecContinuous});
    Record(5, 2, {kRecAlarm});
    Record(7, 2, {kRecAlarm}, 0x1113);
    encoder.fails = true;
    EXPECT_EQ(Record(9, 1, {kRecAlarm}, 0x1113), RecordResult::kNotEncoded);
    encoder.fails = false;
    Record(10, 2, {kRecAlarm}, 0x1113);
    EXPECT_EQ(Play(),
              "KppKp"
              "Kp"
              "Kp"
              "Kp");
}

TEST(CameraRecorderOnTwoDrives, WhenOneFailsTheOtherBeginsWithAKeyFrameAndNoneIsLost) {
    zntest::TestDatabase database({3000 * zntest::kMiB, 3000 * zntest::kMiB});
    PlainEncoder encoder;
    ZNBWrite& writer = *database.Writer(0);
    CameraRecorder recorder(writer, &encoder, nullptr);
    std::vector<uint8_t> work;
    const auto record = [&](int from, int to) {
        for (int i = from; i < to; i++) {
            const CapturedPicture picture{0, kNoon + i * 100, 0, 0x1112, kPixels, {kRecContinuous}};
            EXPECT_EQ(recorder.Record(picture, work).outcome, RecordResult::kRecorded);
        }
    };
    record(0, 5);
    platform::detach_drive(database.engine->GetCurStoragePath()[0]);
    record(5, 10);
    recorder.Close();

    std::string kinds;
    tagZNBFRAME frame;
    ZNBReader& reader = *database.Reader(0);
    for (uint32_t end = reader.ReadVideo(&frame, kNoon + 500, 1, 0); !end;
         end = reader.ReadNextVideo(&frame, nullptr, 1, 0)) {
        kinds += is_key(frame.kind) ? 'K' : 'p';
    }
    EXPECT_EQ(kinds, "Kpppp");
}

TEST_F(CameraRecorderTest, TheTimelineShowsWhatWasRecordedAndWhy) {
    recorder.SetPreRecordTime(3 * kSecond);
    recorder.writer().SetSourcePreTime(kRecAlarm, 9, 3);
    Record(0, 3, {kRecContinuous});
    Record(20, 3, {kRecContinuous});
    EXPECT_EQ(Record(23, 2, {kRecNone}), RecordResult::kSkipped);
    Record(25, 20, {kRecPrealarm});
    Record(45, 3, {kRecAlarm, 9});
    Record(48, 3, {kRecInstant});
    recorder.Close();
    EXPECT_THAT(database.Timeline(0),
                ElementsAre(Span(0, 2, kRecContinuous), Span(20, 22, kRecContinuous),
                            Span(41, 44, kRecAlarm | kRecPrealarm), Span(45, 47, kRecAlarm),
                            Span(48, 50, kRecInstant)));
}

TEST_F(CameraRecorderTest, AnEventHasTheSecondsBeforeItAlsoWhenTheScheduleHasJustChanged) {
    recorder.SetPreRecordTime(kMinute);
    recorder.writer().SetSourcePreTime(kRecAlarm, 9, 3);
    Record(0, 5, {kRecPrealarm});
    recorder.SetPreRecordTime(0);
    Record(5, 1, {kRecContinuous});
    Record(6, 2, {kRecAlarm, 9});
    recorder.Close();
    EXPECT_THAT(database.Timeline(0),
                ElementsAre(Span(2, 4, kRecAlarm | kRecPrealarm), Span(5, 5, kRecContinuous),
                            Span(6, 7, kRecAlarm)));
}

TEST_F(CameraRecorderTest, PicturesHaveTheirQualityAndTheirMark) {
    Record(0, 1, {kRecContinuous, 0, 70, true});
    Record(1, 1, {kRecContinuous, 0, 70, true}, 0x1113);  // another size resets the encoder
    EXPECT_EQ(Play([](const tagZNBFRAME& frame) {
                  EXPECT_EQ(frame.data[0], 70);
                  EXPECT_EQ(frame.word, 1u);
                  EXPECT_FALSE(IsDamagedWmarkImg(frame.data, frame.length));
              }),
              "KK");
}

}  // namespace
}  // namespace zn
