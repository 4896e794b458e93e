// Everything at once, as it is in a recorder: sixteen cameras and two microphones record over
// midnight on two drives that fill and are overwritten. Three cameras are played meanwhile, another
// process asks for timelines, and the recorder is killed once. In the end every picture that the
// timelines promise must be there.
//
// ./test records fifteen minutes with 5 pictures a second. This records an hour with 30, almost
// three gigabytes:
//     ZN_PROOF=60 bin/recording_test
// Both run as fast as the machine can.
#include <gmock/gmock.h>

#include <algorithm>
#include <random>

#include "codecs/testing/loaded_codec.h"
#include "common/files/file_io.h"
#include "platform/text/scan.h"
#include "store/blockdb/core/space_watch.h"
#include "store/recdb/test_database.h"
#include "tests/recording/player.h"
#include "tests/recording/recorder.h"

namespace zntest {
namespace {

struct Proof {
    int minutes = 15;
    ClipFormat format{{0x1114, 0x1008}, 5, 20};  // 704 x 480
    uint64_t room = 100 * kMiB;                  // for recordings, on each drive

    Proof() {
        const char* wanted = getenv("ZN_PROOF");
        if (!wanted) return;
        minutes = atoi(wanted);
        format.rate = 30;
        room = minutes * 12 * kMiB;  // so little that recordings are overwritten
    }
    utime start() const { return kStart + kDay - minutes / 2 * kMinute; }
    utime end() const { return start() + minutes * kMinute; }
    int minute_of_death() const { return minutes * 2 / 3; }
    // The size of each drive. At least 1600 MiB, because a drive counts as full if it has no more
    // than kSpaceHighMark (1530 MiB) free when it is opened.
    uint64_t limit() const { return std::max(1600 * kMiB, kSpaceLowMark + room); }
};

// Fills the drives with other files, up to the room that is meant for recordings.
void fill_drives(const Proof& proof) {
    for (const char16_t* path : {u"D:\\others", u"E:\\others"}) {
        FileIO file;
        file.Open(path, kFileWrite | kFileCreateAlways);
        file.SetFileSize64(proof.limit() - kSpaceLowMark - proof.room);
    }
}

// Records a minute whenever it is told to, and tells until when recordings were overwritten.
const Part recorder("recorder", [](Channel& parent) {
    const Proof proof;
    TestDatabase database(TestDatabase::Existing{2});
    database.Open();
    Recorder recorder(*database.engine, proof.format);
    std::atomic<utime> recorded = proof.start();
    std::deque<Player> players;
    for (const int camera : {0, 5, 8}) {
        players.emplace_back(*database.Reader(camera), proof.start(), recorded);
    }
    parent.say("ready");
    bool good = true;
    int minute;
    while (good && platform::scan(parent.hear().c_str(), "%d", &minute) == 1) {
        // Begins new files here, because so few pictures would never fill a file of 64 MB.
        if (minute % 2 == 0) recorder.BeginFiles();
        const utime from = proof.start() + minute * kMinute;
        good = recorder.Record(from, from + kMinute);
        recorded = from + kMinute;
        parent.say(good ? std::to_string(recorder.overwritten()) : "failed");
    }
    for (Player& player : players) good &= player.Stop() > 0;
    return good ? 0 : 1;
});

// Asks for timelines all the time, as a console does.
class Questioner {
 public:
    explicit Questioner(const TestDatabase& database) : database_(database) {}
    ~Questioner() {
        stopping_ = true;
        thread_.join();
    }

 private:
    void Ask() {
        for (uint32_t camera = 0; !stopping_; camera = (camera + 1) % kCameras) {
            utime pictures = 0, sound = 0;
            for (const tagEXTTLItem& item : database_.Timeline(camera)) {
                utime& end = item.kind & kRecAudio ? sound : pictures;
                EXPECT_GT(item.start, end);
                end = item.end;
            }
            usleep(1000);
        }
    }

    const TestDatabase& database_;
    std::atomic<bool> stopping_ = false;
    std::thread thread_{[this] { Ask(); }};
};

class SixteenCameras : public testing::Test {
 protected:
    SixteenCameras() : database_({proof_.limit(), proof_.limit()}) { database_.Close(); }

    void Record();
    bool IsExpected(int camera, utime time) const;
    void CheckPictures(int camera, const std::vector<tagEXTTLItem>& spans);
    void CheckSound(int camera, const tagEXTTLItem& span);
    void CheckLook(int camera, utime time);

    const Proof proof_;
    utime overwritten_ = 0;
    TestDatabase database_;
};

void SixteenCameras::Record() {
    auto recorder = std::make_unique<Process>("recorder");
    ASSERT_EQ(recorder->hear(), "ready");
    fill_drives(proof_);
    for (int minute = 0; minute < proof_.minutes; minute++) {
        recorder->say(std::to_string(minute));
        if (minute == proof_.minute_of_death()) {
            usleep(std::random_device()() % 300'000);
            recorder->kill();
            recorder = std::make_unique<Process>("recorder");
            ASSERT_EQ(recorder->hear(), "ready");
            continue;
        }
        utime overwritten = 0;
        ASSERT_EQ(platform::scan(recorder->hear().c_str(), "%I64d", &overwritten), 1);
        overwritten_ = std::max(overwritten_, overwritten);
    }
    recorder->say("stop");
    EXPECT_EQ(recorder->wait(), 0);
    EXPECT_GT(overwritten_, proof_.start());
    EXPECT_LT(overwritten_, proof_.end() - 3 * kMinute);
}

// Whether a picture of that time must be found: it was stored, and neither overwritten nor lost
// with the recorder. Most pictures of a pre-alarm buffer are never stored.
bool SixteenCameras::IsExpected(int camera, utime time) const {
    constexpr utime kBefore = kSecondsBefore * kSecond;
    const utime death = proof_.start() + proof_.minute_of_death() * kMinute;
    if (time <= overwritten_ || time >= proof_.end()) return false;
    if (time >= death - kBefore && time < death + kMinute + kBefore) return false;
    if (type_at(camera, time) != kRecPrealarm) return true;
    return time + kBefore < proof_.end() && type_at(camera, time + kBefore) != kRecPrealarm;
}

void SixteenCameras::CheckPictures(int camera, const std::vector<tagEXTTLItem>& spans) {
    ZNBReader* reader = database_.Reader(camera);
    tagZNBFRAME frame;
    utime time = proof_.start();
    const auto check_gap = [&](utime end) {
        for (; time < end; time = next_picture(time, proof_.format.rate)) {
            ASSERT_FALSE(IsExpected(camera, time)) << time - proof_.start();
        }
    };
    for (const tagEXTTLItem& span : spans) {
        check_gap(span.start);
        uint32_t result = reader->ReadVideo(&frame, span.start, 1, 0);
        for (; time <= span.end; time = next_picture(time, proof_.format.rate)) {
            ASSERT_EQ(result, kStoreOk) << time - proof_.start();
            ASSERT_EQ(frame.time, time);
            ASSERT_TRUE(is_whole_picture(frame));
            if (time < span.end) result = reader->ReadNextVideo(&frame, nullptr, 1, 0);
        }
    }
    check_gap(proof_.end());

    // After overwriting and the kill, a backup must not take the rest for damaged. Only two cameras
    // are read to the end: camera 0, which always records, and camera 8, which waits for motion.
    tagZNBFRAME sound;
    uint32_t result = reader->ReadVideo(&frame, proof_.start(), 1, 0);
    while (result == kStoreOk && camera % 8 == 0)
        result = reader->ReadNextVideo(&frame, &sound, 1, 1);
    EXPECT_FALSE(reader->HasMissed(proof_.end()));
    database_.engine->CloseReader(reader);
}

void SixteenCameras::CheckSound(int camera, const tagEXTTLItem& span) {
    ZNBReader* reader = database_.Reader(camera);
    tagZNBFRAME picture, sound;
    reader->ReadVideo(&picture, span.start, 1, 0);
    utime last = span.start;
    uint32_t result = reader->SeekAudio(span.start);
    while (result == kStoreOk && reader->ReadAudio(&sound) == kStoreOk && sound.time <= span.end) {
        ASSERT_TRUE(is_whole_sound(sound));
        ASSERT_LE(sound.time - last, 1100);
        last = sound.time;
        result = reader->StepAudio(1);
    }
    EXPECT_LE(span.end - last, 1100);
    database_.engine->CloseReader(reader);
}

// Decodes from the key frame on, and compares the picture with what the camera saw.
void SixteenCameras::CheckLook(int camera, utime time) {
    const auto decoder = load_codec<Decoder>(u"record.dec");
    ASSERT_TRUE(decoder && decoder->Create());
    ZNBReader* reader = database_.Reader(camera);
    tagZNBFRAME frame;
    ASSERT_EQ(reader->ReadVideo(&frame, time, 1, 0), kStoreOk);
    const int64_t wanted = frame.number;
    ASSERT_EQ(reader->ReadKeyFrameOf(&frame), kStoreOk);
    for (;;) {
        uint16_t resolution = frame.video.resolution;
        ASSERT_EQ(decoder->Decode(frame.data, frame.length, &resolution, nullptr), 1);
        if (frame.number == wanted) break;
        ASSERT_EQ(reader->ReadNextVideo(&frame, nullptr, 1, 0), kStoreOk);
    }
    const Picture seen = original(camera, picture_number(frame), proof_.format.video);
    EXPECT_GT(likeness(decoder->GetOutput(nullptr), seen.data(), seen.size()), 32);
    database_.engine->CloseReader(reader);
}

TEST_F(SixteenCameras, FindAllThatTheTimelinesPromise) {
    {
        const Questioner questioner(database_);
        Record();
    }
    if (HasFatalFailure()) return;
    database_.Open(258);
    for (int camera = 0; camera < kCameras; camera++) {
        SCOPED_TRACE("camera " + std::to_string(camera));
        std::vector<tagEXTTLItem> pictures;
        for (const tagEXTTLItem& span : database_.Timeline(camera)) {
            if (span.kind & kRecAudio) {
                CheckSound(camera, span);
            } else {
                pictures.push_back(span);
            }
        }
        CheckPictures(camera, pictures);
        for (const size_t i : {size_t{0}, pictures.size() / 2, pictures.size() - 1}) {
            CheckLook(camera, (pictures.at(i).start + pictures.at(i).end) / 2);
        }
    }
}

}  // namespace
}  // namespace zntest
