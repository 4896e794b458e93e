#include <gmock/gmock.h>

#include "client/media/backup/backup_manager.h"
#include "client/media/backup/native/native_reader.h"
#include "client/media/backup/native/native_writer.h"
#include "client/media/backup/pictures/avi_writer.h"
#include "common/files/fs.h"
#include "media/image/watermark.h"
#include "platform/disks/room/kept_room.h"
#include "platform/drawing/picture.h"
#include "tests/backups/playing.h"
#include "tests/backups/targets.h"
#include "tests/display/footage.h"

namespace zntest {
namespace {

using testing::ElementsAre;

class Writers : public testing::Test {
 protected:
    void Begin(BakType type, uint64_t cameras, const std::function<void(BakupItem&)>& edit = {}) {
        job_ = make_job(type, kBakHardDisk, cameras, noon(), noon() + kHour);
        if (edit) edit(job_);
        ASSERT_TRUE(manager_.SetBackupItem(&job_, 0, 0));
    }
    std::u16string In(const char16_t* name) const { return job_.path.str() + u'\\' + name; }

    template <class Writer>
    static int Picture(Writer& writer, int camera, utime ms, uint8_t luma, SIZE size = {352, 240}) {
        std::vector<uint8_t> picture(size.cx * size.cy, luma);
        picture.resize(planar_size(size.cx, size.cy), 128);
        return writer.InsertDecoded(camera, picture,
                                    {.time = noon() + ms, .width = size.cx, .height = size.cy});
    }
    int Sound(utime ms, AUDDATFMT format = {16000, 1, 8}) {
        const std::vector<uint8_t> samples(format.sample_rate, 'a' + ms / kSecond);
        return manager_.InsertDecoded(0, samples,
                                      {.is_audio = true, .time = noon() + ms, .audio = format});
    }

    TestDrive drive_{u'E'};
    BakupItem job_;
    MdBakMgr manager_;
};

TEST_F(Writers, ADiscJobNeedsItsStagingFolderADiscAndRoom) {
    job_ = make_job(kBakJpeg, kBakCd, 1, 0, 0);
    EXPECT_FALSE(manager_.SetBackupItem(&job_, 0, 0));
    EXPECT_TRUE(manager_.IsEmptyDisc());

    const TestDrive disc(u'F', platform::DriveKind::kDisc, 10 << 20);
    job_.size = 11 << 20;
    EXPECT_FALSE(manager_.SetBackupItem(&job_, 0, 0) || manager_.IsEmptyDisc());

    job_.size = 1 << 20;
    const char16_t* const old = u"C:\\CD-TEMP\\JPEG\\old";
    for (const char16_t* path :
         {u"C:\\My pictures\\all", u"C:\\CD-TEMP\\BMP\\a", u"C:\\CD-TEMP\\JPEG",
          u"C:\\CD-TEMP\\JPEG\\..\\..\\a", u"C:\\CD-TEMP\\JPEGS\\a"}) {
        BakupItem elsewhere = job_;
        elsewhere.SetPath(path);
        ASSERT_TRUE(fs_mak_dir(path) && fs_mak_dir(old));
        EXPECT_FALSE(manager_.SetBackupItem(&elsewhere, 0, 0) || manager_.IsEmptyDisc());
        EXPECT_TRUE(fs_is_dir(path) && fs_is_dir(old));
    }
    EXPECT_TRUE(manager_.SetBackupItem(&job_, 0, 0));
    EXPECT_FALSE(fs_is_dir(old));
}

TEST_F(Writers, StillsAreEachCamerasFirstPictureWithItsStamps) {
    manager_.SeResConversion(1);
    Begin(kBakBmp, 0b101);
    for (const uint8_t luma : {126, 30})
        ASSERT_TRUE(Picture(manager_, 0, 0, luma, {720, 240}) && Picture(manager_, 2, 0, luma));
    ASSERT_TRUE(manager_.StopBakup());
    EXPECT_EQ(content_of(In(u"Cam01.bmp")).size(), 54u + 720 * 480 * 3 + 16);

    const auto still = platform::decode_image_file(In(u"Cam03.bmp").c_str()).picture;
    const auto range_in = [&](RECT part) {
        int darkest = 255, brightest = 0;
        for (int y = part.top; y < part.bottom; ++y) {
            for (int x = part.left; x < part.right; ++x) {
                darkest = std::min<int>(darkest, still->row(y)[x] & 0xFF);
                brightest = std::max<int>(brightest, still->row(y)[x] & 0xFF);
            }
        }
        return std::pair(darkest / 50, brightest / 50);
    };
    EXPECT_EQ(range_in({0, 22, 352, 218}), std::pair(2, 2));
    EXPECT_EQ(range_in({0, 218, 260, 240}), std::pair(2, 2));
    for (const RECT stamp : {RECT{0, 0, 200, 20}, RECT{262, 220, 352, 240}})
        EXPECT_THAT(range_in(stamp), testing::Pair(0, testing::Ge(4)));
}

TEST_F(Writers, AnAviPlacesPicturesInTheSecondOfTheirSound) {
    Begin(kBakAvi, 0b10010);
    ASSERT_TRUE(Sound(0) && Picture(manager_, 1, 40, 50) &&
                Picture(manager_, 4, 540, 100, {720, 576}));
    ASSERT_TRUE(Sound(1000) && Picture(manager_, 1, 1000, 150) && Picture(manager_, 1, 3000, 200));
    ASSERT_TRUE(Sound(5000) && Picture(manager_, 1, 5000, 50) && Picture(manager_, 1, 60'000, 100));
    ASSERT_TRUE(manager_.StopBakup());
    const PlayedAvi avi = play_avi(In(u"Cam05.avi"));
    EXPECT_THAT(avi.positions, ElementsAre(0, 40, 540, 1000, 1500, 2000, 3000, 4000));
    std::vector<int> tens;
    for (const uint8_t luma : avi.brightness) tens.push_back((luma + 5) / 10);
    EXPECT_THAT(tens, ElementsAre(5, 5, 10, 15, 20, 5, 5, 10));
    std::string expected;
    for (const char second : {'a', 'b', 'f', '\x80'}) expected.append(16000, second);
    EXPECT_TRUE(avi.sound == expected);
}

TEST_F(Writers, AnAviWithoutSoundLastsAsLongAsItsRecording) {
    Begin(kBakAvi, 1);
    for (const int ms : {0, 990, 1980, 2970, 3960, 4950}) ASSERT_TRUE(Picture(manager_, 0, ms, 90));
    ASSERT_TRUE(manager_.StopBakup());
    const PlayedAvi avi = play_avi(In(u"Cam01.avi"));
    EXPECT_THAT(avi.positions, ElementsAre(0, 990, 1980, 2970, 3960, 4950));
    EXPECT_EQ(avi.sound.size(), 4950u * 16);
}

TEST_F(Writers, EachCompressorThatIsOfferedWritesAnAvi) {
    manager_.SeResConversion(1);
    for (int compressor = 0; compressor <= 4; ++compressor) {
        Begin(kBakAvi, 1, [&](BakupItem& job) { job.avi.compressor = compressor; });
        for (const int ms : {0, 900, 1800, 2700}) Picture(manager_, 0, ms, 90, {720, 240});
        const bool offered = compressor < 4 && platform::kAviCompressors[compressor].encoder;
        ASSERT_EQ(manager_.StopBakup(), offered) << compressor;
        if (!offered) continue;
        const PlayedAvi avi = play_avi(In(u"Cam01.avi"));
        EXPECT_EQ(avi.compressor, platform::kAviCompressors[compressor].code);
        EXPECT_EQ(avi.size.cy, 480);
        EXPECT_GE(avi.positions.size(), 4u);
    }
}

TEST_F(Writers, ACopyEndsWhereTheRoomForRecordingsBegins) {
    Begin(kBakAvi, 1);
    EXPECT_TRUE(Picture(manager_, 0, 0, 50));
    platform::keep_free(u'E', uint64_t{1} << 60);
    EXPECT_FALSE(Picture(manager_, 0, 100, 50));
    platform::keep_free(u'E', 0);
}

TEST_F(Writers, AFullAviGoesOnInTheNextAndSoDoesOneWhoseSoundChanges) {
    job_ = make_job(kBakAvi, kBakHardDisk, 1, noon(), 0);
    MdBakAvi writer(100'000);
    ASSERT_TRUE(writer.InitBackup(job_, 0));
    for (int second = 0; second < 9; ++second) {
        const std::vector<uint8_t> samples(16000);
        const AUDDATFMT format{8000, 1, static_cast<uint8_t>(second < 8 ? 8 : 16)};
        ASSERT_TRUE(writer.InsertDecoded(
            0, samples, {.is_audio = true, .time = noon() + second * kSecond, .audio = format}));
        for (const int ms : {0, 500}) ASSERT_TRUE(Picture(writer, 0, second * kSecond + ms, 90));
    }
    ASSERT_TRUE(writer.StopBackup());
    std::vector<size_t> pictures;
    for (const char16_t* name : {u"Cam01.avi", u"Cam01(2).avi", u"Cam01(3).avi", u"Cam01(4).avi"}) {
        EXPECT_FALSE(IsDamagedWmarkImg(In(name).c_str()));
        pictures.push_back(play_avi(In(name)).positions.size());
    }
    EXPECT_THAT(pictures, ElementsAre(6, 6, 4, 2));
}

TEST_F(Writers, ANativeBackupKeepsTheWantedRecordingsAsSpans) {
    Begin(kBakNative, 1 << 5, [](BakupItem& job) {
        job.native.record_types = kRecContinuous | kRecMotion;
        job.native.viewer_source = u"C:\\zorvane\\znkroviewer";
        job.native.viewer_name = u"bakviewer.exe";
    });
    stand_in_for_viewer();
    for (const auto& [ms, type] : {std::pair<utime, uint32_t>{0, kRecContinuous},
                                   {60'000, 0},
                                   {120'001, kRecContinuous},
                                   {121'000, kRecAlarm},
                                   {122'000, kRecContinuous},
                                   {123'000, kRecMotion | kRecPrealarm},
                                   {124'000, kRecMotion},
                                   {125'000, kRecMotion}}) {
        ASSERT_TRUE(manager_.InsertBakup(5, MadeBlock(kStrmAudio, noon() + ms, 9)));
        ASSERT_TRUE(
            manager_.InsertBakup(5, MadeBlock(kStrmVideo, noon() + ms, 9).recorded_for(type)));
    }
    EXPECT_FALSE(manager_.InsertBakup(4, MadeBlock(kStrmVideo, noon(), 9)));
    ASSERT_TRUE(manager_.StopBakup());

    MdBakZnbr reader;
    ASSERT_TRUE(reader.CreateZnbReader(job_.path, -1));
    std::string spans;
    for (const tagEXTTLItem& span : reader.GetTmlnInfo(5, noon(), noon() + kHour)) {
        spans += platform::format("%x:%d-%d ", span.kind, (span.start - noon()) / kSecond,
                                  (span.end - noon()) / kSecond);
    }
    EXPECT_EQ(spans, "1:0-60 1:120-120 1:122-122 100:123-123 2:124-125 ");
    EXPECT_EQ(content_of(u"E:\\Znb One\\ZNB\\bakviewer.exe"), "I am znkroviewer");

    EXPECT_EQ(native_capacity(kBakCd, 10'000'000'000, 5), 681'574'400u);
    EXPECT_EQ(native_capacity(kBakDvd, 1'000'000'000, 5), 5u);
}

TEST_F(Writers, TheDivisionOfANativeBackupGoesByItsHighestCamera) {
    for (const auto& [camera, division] : {std::pair{4, 4u}, {5, 9}, {8, 9}, {9, 16}, {17, 36}}) {
        Begin(kBakNative, 1 << camera);
        ASSERT_TRUE(manager_.InsertBakup(camera, MadeBlock(kStrmVideo, noon(), 9)));
        EXPECT_EQ(manager_.StopBakup(), camera < 16);  // cameras from the 17th on have no timeline
        MdBakZnbr reader;
        EXPECT_EQ(reader.GetLayoutCountByBakZnbr(), 16u);
        ASSERT_TRUE(reader.CreateZnbReader(job_.path, -1));
        EXPECT_EQ(reader.GetLayoutCountByBakZnbr(), division) << camera;
    }
}

}  // namespace
}  // namespace zntest
