#include <cstring>
#include <filesystem>
#include <fstream>
#include <random>

#include "client/media/backup/package/package_writer.h"
#include "client/media/sources/package_source.h"
#include "client/session/test_peer.h"
#include "common/files/fs.h"
#include "media/image/watermark.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"
#include "tests/backups/playing.h"
#include "tests/backups/targets.h"

namespace zntest {
namespace {

constexpr utime kStart = 1000;

class Package : public testing::Test {
 protected:
    Package() { stand_in_for_viewer(); }

    void Begin(uint64_t largest = kLargestPackage) {
        job_ = make_job(kBakPackage, kBakHardDisk, 0b100, kStart, 0);
        job_.package.start = kStart;
        path_ = job_.path.str() + u"\\sfxviewer.com";
        ASSERT_TRUE(writer_.emplace(largest).InitBackup(job_, 0));
    }
    int Insert(const MadeBlock& block) { return writer_->InsertBakup(2, block); }

    // Pictures at 998 to 1007, with key frames at 1001 and 1005; sound before each third.
    void WriteTen() {
        Begin();
        for (utime time = 998; time <= 1007; ++time) {
            ASSERT_TRUE(time % 3 != 2 || Insert({kStrmAudio, time, 20}));
            ASSERT_TRUE(Insert({kStrmVideo, time, 30, time % 4 == 1}));
        }
        ASSERT_TRUE(writer_->StopBackup());
        source_.SetSfxPath(path_.c_str());
    }

    // The times after kStart, with an "a" for sound.
    std::string Play(strmdir direction, int frame = 0) {
        source_.SetCurFrame(frame);
        source_.Start(0b100, 0, 0, direction, -1);
        std::string played;
        for (const auto& [camera, header, data] : take_all(source_)) {
            const bool end = header.state == kStrmLast;
            EXPECT_EQ(data, end ? std::string(4, 0) : std::string(data.size(), header.time));
            EXPECT_EQ(camera, 2);
            played +=
                end ? "end" : (header.kind ? "a" : "") + std::to_string(header.time - kStart) + " ";
        }
        source_.Stop(0b100);
        return played;
    }

    template <class Field>
    static Field At(const std::string& file, size_t offset) {
        Field field;
        std::memcpy(&field, file.substr(offset, sizeof field).data(), sizeof field);
        return field;
    }

    TestDrive drive_{u'E'};
    BakupItem job_;
    std::u16string path_;
    std::optional<MdBakSfx> writer_;
    MdSrcProxySfx source_;
};

TEST_F(Package, HasTheLayoutThatOtherProgramsRelyOn) {
    Begin();
    EXPECT_FALSE(MdBakSfx().InitBackup(job_, 0));
    ASSERT_TRUE(Insert({kStrmVideo, 1001, 1000, false}) && Insert({kStrmVideo, 1000, 7}));
    ASSERT_TRUE(Insert(MadeBlock(kStrmVideo, 1001, 500).watermarked()) && writer_->StopBackup());
    const std::string file = content_of(path_);
    const size_t tail = file.size() - 24, info = tail - 52, index = info - 2 * 28;
    const uint32_t table = At<uint32_t>(file, tail + 4), first = At<uint32_t>(file, tail + 8);
    const auto expect_bytes = [&](size_t offset, const PacketBytes& bytes) {
        EXPECT_EQ(file.substr(offset, bytes.size()), std::string(bytes.begin(), bytes.end()));
    };
    using Wide = int64_t;
    expect_bytes(tail, bytes_of(24, table, first, index, 77));
    expect_bytes(info, bytes_of(52, index, 2, 2, 2, kStart, Wide{1001}, Wide{0b100}, 0));
    expect_bytes(index,
                 bytes_of(28, Wide{0}, Wide{first}, Wide{1001}, 28, Wide{1}, Wide{first + 1064}));
    expect_bytes(first + 1064,
                 bytes_of(64, Wide{1}, Wide{1}, Wide{1001}, int16_t{1}, ZNGUID{1, 2, 3, {4}}, 516,
                          1, int16_t{0}, 1064, 0x10041114));
    EXPECT_FALSE(IsDamagedWmarkImg(reinterpret_cast<const uint8_t*>(&file[index - 516]), 516));

    EXPECT_TRUE(file.starts_with("I am znextviewer"));
    std::u16string names;
    uint32_t record = 16;
    for (uint32_t i = 0; i < At<uint32_t>(file, table); ++i) {
        ASSERT_EQ(At<uint32_t>(file, table + 4 + 4 * i), record);
        const uint32_t length = At<uint32_t>(file, record);
        for (uint32_t at = 0; at < length; at += 2) names += At<char16_t>(file, record + 4 + at);
        record += 8 + length + At<uint32_t>(file, record + 4 + length);
    }
    EXPECT_EQ(record, table);
    // The last file is this PC's time zone, if the PC has one.
    EXPECT_TRUE(
        names.starts_with(platform::to_utf16(std::string("znkroviewer\0codec\\record.dec\0", 29))));
}

TEST_F(Package, AFrameThatWasChangedBeforeStaysDamaged) {
    Begin();
    MadeBlock frame = MadeBlock(kStrmVideo, kStart, 100).watermarked();
    ASSERT_TRUE(Insert(frame));
    frame.bytes[sizeof(STREAMHDR) + 50] ^= 1;
    ASSERT_TRUE(Insert(frame) && Insert({kStrmVideo, kStart + 1, 100}) && writer_->StopBackup());
    source_.SetSfxPath(path_.c_str());
    source_.Start(0b100, 0, 0, kStrmForward, -1);
    std::string marks;
    for (const auto& [camera, header, data] : take_all(source_)) {
        if (!header.watermark) continue;
        const auto* bytes = reinterpret_cast<const uint8_t*>(data.data());
        marks += IsDamagedWmarkImg(bytes, data.size()) ? "broken " : "holds ";
    }
    EXPECT_EQ(marks, "holds broken ");
}

TEST_F(Package, ItsPausesDoNotSlowDownTheFilmThatFfmpegMakes) {
    Begin();
    for (const utime minute : {0, 1}) {
        for (utime time = kStart; time < kStart + 5000; time += 100)
            ASSERT_TRUE(Insert({kStrmVideo, minute * 60'000 + time, 30, true}));
    }
    ASSERT_TRUE(writer_->StopBackup());
    const std::string help = content_of(job_.path.str() + u"\\how to open.txt");
    EXPECT_NE(help.find("ffmpeg -r 9.167 "), help.npos);  // 100 pictures; the pause counts as 1 s
}

TEST_F(Package, IsNotWrittenWithoutItsViewer) {
    Begin();
    const std::string viewer = platform::root_folder() + "/c/zorvane/viewer/znkroviewer";
    ASSERT_EQ(remove(viewer.c_str()), 0);
    EXPECT_FALSE(Insert({kStrmVideo, kStart, 10}) || fs_is_exist(path_.c_str()));
}

TEST_F(Package, PlaysBothWaysFromAnyFrame) {
    WriteTen();
    EXPECT_EQ(source_.GetTotalFrame(), 8u);
    EXPECT_EQ(source_.GetVidRslFmt(), 0x1114);
    EXPECT_EQ(source_.FindSfxTimeById(8), 1001);
    for (const int frame : {0, 1, 4, 7}) {
        EXPECT_EQ(source_.TimeOf(frame), kStart + frame);
        EXPECT_EQ(source_.FrameAt(kStart + frame), frame);
    }
    EXPECT_EQ(source_.FrameAt(kStart - 5), 0);
    EXPECT_EQ(Play(kStrmForward), "-2 -1 0 1 2 3 4 5 6 7 end");
    EXPECT_EQ(Play(kStrmForward, 6), "5 6 7 end");
    EXPECT_EQ(Play(kStrmBackward, 3), "3 2 1 0 -1 -2 end");
    EXPECT_EQ(Play(kStrmBackward), "end");
    source_.StartAudio(0b100);
    EXPECT_EQ(Play(kStrmForward, 4), "a1 1 2 3 a4 4 5 6 a7 7 end");
    EXPECT_EQ(Play(kStrmBackward, 2), "2 1 a1 0 -1 -2 end");
}

TEST_F(Package, BehindADamagedBlockItGoesOnAtTheNextKeyFrame) {
    WriteTen();
    EXPECT_EQ(Play(kStrmForward), "-2 -1 0 1 2 3 4 5 6 7 end");
    EXPECT_FALSE(source_.is_damaged());
    const std::string whole = content_of(path_);
    const auto play_without_block = [&](size_t offset) {
        std::ofstream(platform::find_path(path_), std::ios::binary)
            << std::string(whole).replace(offset, sizeof(tagSfxHdr), sizeof(tagSfxHdr), 0);
        source_.SetSfxPath(path_.c_str());
        const std::string played = Play(kStrmForward);
        EXPECT_TRUE(source_.is_damaged());
        return played;
    };
    const size_t first = At<uint32_t>(whole, whole.size() - 16);
    const size_t key = source_.GetSfxInxItem(1)->offset;
    EXPECT_EQ(play_without_block(first), "-2 -1 0 1 2 3 4 5 6 7 end");
    EXPECT_EQ(play_without_block(key + sizeof(tagSfxHdr) + 30), "-2 -1 0 1 5 6 7 end");
}

TEST_F(Package, IsClosedCompleteWhenItOrItsDriveIsFull) {
    Begin();
    ASSERT_TRUE(Insert({kStrmVideo, kStart, 100}));
    const uint64_t so_far = std::filesystem::file_size(platform::find_path(path_));
    drive_.Limit(so_far + (10 << 20));
    EXPECT_FALSE(Insert({kStrmVideo, kStart + 1, 100}) || writer_->IsTooLarge());
    ASSERT_TRUE(writer_->StopBackup());
    source_.SetSfxPath(path_.c_str());
    EXPECT_EQ(Play(kStrmForward), "0 end");

    drive_.Limit(0);
    Begin(so_far + 100 + 28 + 140);
    ASSERT_TRUE(Insert({kStrmVideo, kStart, 100}));
    EXPECT_FALSE(Insert({kStrmVideo, kStart + 1, 101}));
    EXPECT_TRUE(writer_->IsTooLarge());
    ASSERT_TRUE(Insert({kStrmVideo, kStart + 2, 100}) && writer_->StopBackup());
    source_.SetSfxPath(path_.c_str());
    EXPECT_EQ(Play(kStrmForward), "0 2 end");
}

// Cuts off the front of a package, which holds the files that it carries. Only four bytes are left
// before its blocks.
std::string without_carried_files(std::string file) {
    auto& end = *reinterpret_cast<PackageEnd*>(&file[file.size() - sizeof(PackageEnd)]);
    const uint32_t cut = end.tail.first_frame - 4;
    for (uint32_t i = 0; i < end.info.index_count; ++i)
        reinterpret_cast<tagSfxIdx*>(&file[end.tail.index])[i].offset -= cut;
    end.tail.first_frame = 4;
    end.tail.index = end.info.frames_end -= cut;
    return file.substr(cut);
}

TEST_F(Package, EveryPlayOfADamagedOneEnds) {
    WriteTen();
    const std::string whole = without_carried_files(content_of(path_));
    std::mt19937 random(fuzz_rounds(1));
    source_.StartAudio(1);
    size_t blocks = 0;
    for (long round = fuzz_rounds(500); round > 0 && !HasFailure(); --round) {
        std::string file = whole;
        for (int changes = 1 + random() % 6; changes > 0; --changes) {
            const uint32_t values[] = {
                0, 1, 63, 64, 94, 0x7FFFFFFF, 0x80000000, ~0u, uint32_t(random() % 1500)};
            const size_t back = 4 + random() % (random() % 2 ? 160 : file.size() - 4);
            std::memcpy(&file[file.size() - back], &values[random() % std::size(values)], 4);
        }
        if (random() % 20 == 0) file.resize(random() % file.size());
        // Removes the last round's file, because emptying it would wait for the disk.
        std::filesystem::remove(drive_.folder() + "/damaged");
        std::ofstream(drive_.folder() + "/damaged", std::ios::binary) << file;
        source_.SetSfxPath(u"E:\\damaged");
        source_.FindSfxTimeById(random() % 12);
        source_.SetCurFrame(random() % 14 - 3);
        source_.Start(1, 0, 0, random() % 2 ? kStrmForward : kStrmBackward, -1);
        blocks += take_all(source_).size() - 1;
    }
    EXPECT_GT(blocks, 0u);
}

}  // namespace
}  // namespace zntest
