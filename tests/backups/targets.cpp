#include "tests/backups/targets.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "media/base/stream_header.h"
#include "media/image/watermark.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "services/storage/burn_handler.h"

namespace zntest {

TestDrive::TestDrive(char16_t letter, platform::DriveKind kind, uint64_t limit)
    : letter_(letter), kind_(kind) {
    Limit(limit);
}

void TestDrive::Limit(uint64_t bytes) const {
    EXPECT_TRUE(platform::set_drive({letter_, kind_, false, false, u"Backups", folder(), bytes}));
}

BakupItem make_job(BakType type, BakMedium medium, uint64_t cameras, utime from, utime to) {
    static int jobs = 0;
    BakupItem job;
    job.SetBakupType(type);
    job.SetMediaType(medium);
    job.SetCambit(cameras);
    job.SetBakupTimeRange(from, to);
    job.SetDateFormat(u"YYYY-MM-DD HH:mm:ss");
    job.SetBackupSize(job.native.size = 1000);
    job.path =
        platform::format(u"%s\\%s\\job %d", job.is_for_disc() ? kStagingRoot : u"E:\\Znb One",
                         bak_kind(type).folder, ++jobs);
    job.native.record_types = ~0u;
    job.package = {.audio = 1, .app_id = 77};
    job.avi = {.compressor = 1, .quality = 90};
    job.images = {static_cast<int32_t>(type), 1, 1};
    return job;
}

void stand_in_for_viewer() {
    const std::string programs = platform::root_folder() + "/c/zorvane/";
    // Removes the folder first: it may be a link to the real one, whose files must stay.
    std::filesystem::remove_all(programs + "viewer");
    std::filesystem::create_directories(programs + "viewer/codec");
    for (const std::string name :
         {"znextviewer", "znkroviewer", "viewer/znkroviewer", "viewer/codec/record.dec"}) {
        std::filesystem::remove(programs + name);
        std::ofstream(programs + name) << "I am " << name;
    }
}

std::string content_of(const std::u16string& path) {
    std::ifstream file(platform::find_path(path), std::ios::binary | std::ios::ate);
    std::string content(file ? static_cast<size_t>(file.tellg()) : 0, 0);
    file.seekg(0).read(content.data(), content.size());
    return content;
}

MadeBlock::MadeBlock(strmknd kind, utime time, int length, bool key)
    : bytes(sizeof(STREAMHDR) + length + 64, static_cast<uint8_t>(time)) {
    auto* header = new (bytes.data()) STREAMHDR{};
    SetVidStrmHdr(header, ZNGUID{1, 2, 3, {4}}, 0x1114, kCapturedYvu, key ? 1 : 2, kStrmBlock,
                  kStrmForward, time, length, length, 0);
    header->kind = kind;
}

MadeBlock& MadeBlock::watermarked() {
    auto* header = reinterpret_cast<STREAMHDR*>(bytes.data());
    uint8_t* data = bytes.data() + sizeof *header;
    const int length = header->data_length - GetWmarkLen();
    header->watermark = WmarkImg(data, length, data + length);
    return *this;
}

MadeBlock& MadeBlock::recorded_for(uint32_t type) {
    AddStrmFtr(reinterpret_cast<STREAMHDR*>(bytes.data()), kFtrRecordType, &type, sizeof type);
    return *this;
}

}  // namespace zntest
