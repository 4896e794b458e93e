// Damages one file of a store, and looks whether it opens, plays and records all the same: what is
// lost is at most what lay in that file.
//
// ./test does it a few times. ZN_DAMAGES=100000 bin/znbdb_test --gtest_filter='Damage.*'
// takes the long way; ZN_SEED repeats a run.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <random>
#include <set>

#include "store/blockdb/testing/test_recorder.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zntest {
namespace {

namespace fs = std::filesystem;

constexpr uint32_t kCameras = 2;
constexpr int kFiles = 4, kFramesPerFile = 25;

std::vector<uint8_t> read_file(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void write_file(const fs::path& path, const std::vector<uint8_t>& bytes) {
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()), static_cast<int64_t>(bytes.size()));
}

// Does to a file what disks, power cuts and people do. Most of it hits the first bytes, where the
// sizes and counts are.
std::string damage(const fs::path& path, std::mt19937& random) {
    std::vector<uint8_t> bytes = read_file(path);
    if (bytes.empty()) return "nothing";
    const size_t reach = random() % 2 ? std::min<size_t>(bytes.size(), 400) : bytes.size();
    const size_t place = random() % reach;
    const char* done = "";
    switch (random() % 6) {
        case 0:
            done = "a bit turned";
            bytes[place] ^= 1 << random() % 8;
            break;
        case 1: {
            done = "a number changed";
            constexpr uint32_t kNumbers[] = {0,          1,          0x7FFFFFFF, 0x80000000,
                                             0xFFFFFFFF, 0xFFFFFF00, 0x1000000,  300};
            const uint32_t number = kNumbers[random() % std::size(kNumbers)];
            const size_t word = place / 4 * 4;
            memcpy(&bytes[word], &number, std::min(sizeof(number), bytes.size() - word));
            break;
        }
        case 2:
            done = "the end cut off";
            bytes.resize(place);
            break;
        case 3:
            done = "a piece emptied";
            std::fill(bytes.begin() + place,
                      bytes.begin() + std::min(bytes.size(), place + 1 + random() % 4096), 0);
            break;
        case 4:
            done = "a piece from elsewhere";
            for (size_t i = 0, from = random() % bytes.size(); i < 200; i++) {
                bytes[(place + i) % bytes.size()] = bytes[(from + i) % bytes.size()];
            }
            break;
        default:
            done = "deleted";
            fs::remove(path);
            return done;
    }
    write_file(path, bytes);
    return std::string(done) + " at " + std::to_string(place);
}

class Damage : public testing::Test {
 protected:
    Damage() {
        EXPECT_EQ(store_.Create(), kStoreOk);
        for (uint32_t channel = 0; channel < kCameras; channel++) {
            TestCamera camera(store_.engine, channel);
            for (int i = 0; i < kFiles * kFramesPerFile; i++) {
                if (i % kFramesPerFile == 0) camera.writer->OpenNewFile();
                camera.Record(kStart + i * kSecond, 300 + i % 50, i % 5 == 0);
            }
        }
        store_.engine->SaveSchema();
        open_schema_ = read_file(folder_ / "dbschema.dat");
        store_.Close();
        for (const auto& entry : fs::recursive_directory_iterator(folder_)) {
            if (entry.is_regular_file()) files_[entry.path()] = read_file(entry.path());
        }
    }

    void Restore(bool crashed) {
        for (const auto& entry : fs::recursive_directory_iterator(folder_)) {
            if (entry.is_regular_file() && !files_.contains(entry.path())) fs::remove(entry.path());
        }
        for (const auto& [path, bytes] : files_) write_file(path, bytes);
        if (crashed) write_file(folder_ / "dbschema.dat", open_schema_);
    }

    // Plays all frames of a camera in one direction. Returns the seconds, counted from kStart,
    // whose frames are undamaged.
    std::set<int> Play(uint32_t channel, bool forward) {
        std::set<int> seconds;
        BDBTableReader* reader;
        if (store_.engine->OpenTableReader(u"_FRAME", channel, &reader)) return seconds;
        uint32_t found = forward ? reader->SeekTime(1, kReadForward)
                                 : reader->SeekTime(INT64_MAX, kReadBackward);
        for (int reads = 0; found != kStoreNotFound; reads++) {
            if (reads > 10 * kFiles * kFramesPerFile) {
                ADD_FAILURE() << "reads for ever";
                break;
            }
            utime time = 0;
            if (found == kStoreOk && is_frame_whole(*reader, channel)) {
                reader->GetReadTime(&time);
                seconds.insert(static_cast<int>((time - kStart) / kSecond));
            }
            found = reader->ReadNext(forward);
        }
        store_.engine->CloseTableReader(reader);
        return seconds;
    }

    // Checks that all frames are found except those of the damaged file.
    void Check(const fs::path& damaged) {
        for (uint32_t channel = 0; channel < kCameras; channel++) {
            int lost_file = -1;
            if (damaged.extension() == ".tbl" &&
                damaged.string().find(channel ? "/02/" : "/01/") != std::string::npos) {
                lost_file = std::stoi(damaged.stem().string().substr(4), nullptr, 16) - 1;
            }
            for (bool forward : {true, false}) {
                const std::set<int> found = Play(channel, forward);
                for (int i = 0; i < kFiles * kFramesPerFile; i++) {
                    if (i / kFramesPerFile == lost_file || found.contains(i)) continue;
                    ADD_FAILURE() << "camera " << channel << " has lost " << i
                                  << (forward ? "" : " backward");
                    break;
                }
            }
        }
    }

    TestDrives drives_{{4000 * kMiB}};
    TestStore store_{1};
    const fs::path folder_ = drives_.folder() + "/D/ZNB";
    std::map<fs::path, std::vector<uint8_t>> files_;
    std::vector<uint8_t> open_schema_;
};

TEST_F(Damage, OfOneFileLosesNothingElse) {
    const char* wanted = getenv("ZN_DAMAGES");
    const int rounds = wanted ? atoi(wanted) : 40;
    const char* wanted_seed = getenv("ZN_SEED");
    const unsigned first_seed = wanted_seed ? atoi(wanted_seed) : std::random_device()();
    std::vector<fs::path> paths;
    for (const auto& [path, bytes] : files_) paths.push_back(path);

    for (int round = 0; round < rounds && !HasFailure(); round++) {
        std::mt19937 random(first_seed + round);
        const bool crashed = random() % 2;
        Restore(crashed);
        const fs::path& path = paths[random() % paths.size()];
        const std::string what = damage(path, random);
        SCOPED_TRACE("ZN_SEED=" + std::to_string(first_seed + round) + " " +
                     path.lexically_relative(folder_).string() + ": " + what +
                     (crashed ? ", after a crash" : ""));
        ASSERT_EQ(store_.Open(), kStoreOk);
        Check(path);
        for (uint32_t channel = 0; channel < kCameras; channel++) {
            TestCamera camera(store_.engine, channel);
            for (int i = 0; i < 3; i++) {
                const uint32_t result = camera.Record(kStart + kHour + i * kSecond, 500);
                EXPECT_TRUE(result == kStoreOk || result == kStoreNewFile) << std::hex << result;
            }
        }
        const utime now = kStart + 2 * kHour;
        store_.engine->SetRetention(1, 10 * kHour, 0, 0);
        store_.engine->ApplyRetention(&now);
        store_.Close();
        ASSERT_EQ(store_.Open(), kStoreOk);
        Check(path);
        for (uint32_t channel = 0; channel < kCameras; channel++) {
            const std::set<int> found = Play(channel, true);
            for (int i = 0; i < 3; i++) EXPECT_TRUE(found.contains(3600 + i)) << "new " << i;
            std::vector<tagEXTTLItem> spans;
            read_timeline(store_.Path(0), channel, &spans);
            EXPECT_TRUE(std::ranges::any_of(spans, [](const tagEXTTLItem& span) {
                return span.start <= kStart + kHour && span.end >= kStart + kHour + 2 * kSecond;
            })) << "not on the timeline";
        }
        store_.Close();
    }
}

}  // namespace
}  // namespace zntest
