#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>

#include "client/media/sources/backup_folder_source.h"
#include "client/media/sources/package_source.h"
#include "common/ciphers/shared_keys.h"
#include "common/files/fs.h"
#include "media/image/watermark.h"
#include "platform/drawing/picture.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"
#include "store/blockdb/formats.h"
#include "store/blockdb/timeline/recorded_spans.h"
#include "store/blockdb/timeline/timeline_slot.h"
#include "store/recdb/recording_database.h"
#include "tests/backups/backup_console.h"
#include "tests/backups/playing.h"
#include "tests/backups/targets.h"
#include "tests/display/footage.h"

namespace zntest {
namespace {

using platform::DriveKind;
using Frames = std::vector<std::pair<utime, std::string>>;

constexpr BakType kFormats[] = {kBakNative, kBakPackage, kBakAvi, kBakBmp, kBakJpeg};
// The range that most tests copy. It begins at a key frame, so that every format begins there. The
// tone begins 3 and 6 seconds after noon.
utime from() { return noon() + 1 * kSecond; }
utime to() { return noon() + 7900; }

// More pictures than a source hands over at once.
Recordings many_pictures() {
    return {.cameras = 1, .seconds = 30, .format = {0x1111, kCapturedYvu}};
}
// Pictures of noise, which have more bytes than a socket can hold for the console.
Recordings noise() {
    return {.cameras = 1, .seconds = 40, .film = [](int number) {
                std::vector<uint8_t> picture(352 * 240 * 3 / 2);
                for (uint8_t& value : picture)
                    value = 100 + ((number = number * 75u + 74) >> 20 & 31);
                return picture;
            }};
}

Frames frames_of(const std::vector<TakenBlock>& blocks, strmknd kind) {
    Frames frames;
    for (const TakenBlock& block : blocks) {
        if (block.camera == 0 && block.header.kind == kind && block.header.time)
            frames.emplace_back(utime{block.header.time}, block.data);
    }
    return frames;
}

constexpr char16_t kKey[] = u"1.2.3.4:1000001";

// What a native backup tells a console that takes it for a recorder; times count from noon.
std::string ask_folder(const std::u16string& folder) {
    Console session(kSessionBackupFolder);
    session.SetZnbPath(folder.c_str());
    ZNGUID passport;
    PKB_SVR_INFO_RSP info;
    PKB_REC_DAY_RSP month;
    PKB_TIMELINE_RSP timeline;
    if (!ConnectDvrSvr(&session, kKey) || !session.LoginSync(kBackupFolderId, u"", 1, passport) ||
        !session.GetSyncSvrInfo(&info) ||
        !session.GetSyncRecDay(kEveryCamera, noon() - 36 * kHour, noon() + kDay, &month) ||
        !session.GetSyncTmln(kEveryCamera, noon(), noon() + kHour, &timeline) ||
        !session.GetRecPeriod()) {
        return "no answer";
    }
    const auto between = [](utime a, utime b) {
        return std::to_string(a - noon()) + "-" + std::to_string(b - noon());
    };
    const auto period = session.next().as<PKB_REC_PERIOD_RSP>();
    std::string told = between(period.first, period.last) + " days ";
    for (int day = 0; day < 3; ++day) told += month.days[day] ? '#' : '.';
    for (const auto& [camera, spans] : timeline.cameras) {
        told += " " + platform::to_utf8(info.cameras.at(camera).name);
        for (const auto& span : spans) {
            if (!(span.causes.at(0).kind & kRecAudio)) told += " " + between(span.start, span.end);
        }
    }
    return told;
}

// Damages the last record: cuts the file at its last byte that is not 0. A file that may still grow
// has zeros after its last record.
void cut_off_end(const std::string& path) {
    const std::string file = content_of(platform::suite_path(path));
    std::filesystem::resize_file(path, file.find_last_not_of('\0'));
}

// Plays the range from a recorder's storage or from a native backup, as the playback console does.
std::vector<TakenBlock> play_folder(const std::u16string& folder) {
    Console session(kSessionBackupFolder);
    session.SetZnbPath(folder.c_str());
    MdSrcProxyZnb source(kKey);
    source.SetAttr(kMediaBackupDatabase | kMediaQuery);
    const bool plays = ConnectDvrSvr(&session, kKey) && source.Connect({}, 0) &&
                       source.StartAudio(1) && source.Start(1, from(), to(), kStrmForward, -1);
    return plays ? take_all(source) : std::vector<TakenBlock>();
}

std::vector<TakenBlock> play_package(const std::u16string& folder) {
    const std::u16string path = folder + u"\\sfxviewer.com";
    EXPECT_EQ(euidaccess(platform::find_path(path).c_str(), X_OK), 0);
    const std::unique_ptr<MdSrc> source(
        CreateMediaSrc(kMediaSource | kMediaPackage, u"", u"", u"", 0));
    dynamic_cast<MdSrcProxySfx&>(*source).SetSfxPath(path.c_str());
    source->StartAudio(1);
    source->Start(1, 0, 0, kStrmForward, -1);
    return take_all(*source);
}

class FromRecorder : public testing::TestWithParam<uint32_t> {
 protected:
    void Open(const Recordings& recordings = {.cameras = 3, .seconds = 10}) {
        stand_in_for_viewer();
        recordings.write();
        recorder_.Launch();  // Start would wait for a camera to record
        console_.emplace(recorder_, GetParam());
    }

    static BakupItem Job(BakType type, BakMedium medium) {
        const bool one_camera = type == kBakPackage || type == kBakAvi;
        return make_job(type, medium, one_camera ? 0b001 : 0b101, from(), to());
    }

    void ExpectWhole(BakType type, const std::u16string& folder) {
        SCOPED_TRACE(type);
        if (type == kBakAvi) return ExpectAvi(folder + u"\\Cam01.avi");
        if (type >= kBakBmp) return ExpectStills(folder, type == kBakJpeg);
        const std::vector<TakenBlock> recorded = play_folder(recorder_.storage());
        const std::vector<TakenBlock> played =
            type == kBakNative ? play_folder(folder) : play_package(folder);
        EXPECT_EQ(frames_of(played, kStrmVideo).size(), 70u);
        EXPECT_TRUE(frames_of(played, kStrmVideo) == frames_of(recorded, kStrmVideo));
        const auto same_data = [](const auto& a, const auto& b) { return a.second == b.second; };
        EXPECT_GE(frames_of(played, kStrmAudio).size(), 6u);
        EXPECT_TRUE(std::ranges::equal(frames_of(played, kStrmAudio),
                                       frames_of(recorded, kStrmAudio), same_data));
    }

    static void ExpectAvi(const std::u16string& path) {
        const PlayedAvi avi = play_avi(path);
        EXPECT_FALSE(IsDamagedWmarkImg(path.c_str()));
        ASSERT_EQ(avi.positions.size(), 70u);
        for (int i = 0; i < 70; ++i) EXPECT_EQ(avi.positions[i], i * 100);
        std::string heard;
        for (size_t at = 0; at < avi.sound.size(); at += kSampleRate) {
            const auto is_loud = [](uint8_t sample) { return std::abs(sample - 128) > 30; };
            heard += std::ranges::any_of(avi.sound.substr(at + kSampleRate / 2, 99), is_loud) ? '#'
                                                                                              : '.';
        }
        EXPECT_EQ(heard, "..#..#.");
    }

    static void ExpectStills(const std::u16string& folder, bool jpeg) {
        EXPECT_EQ(platform::names_in(platform::find_path(folder)).size(), 2u);
        for (const int camera : {0, 2}) {
            const std::u16string path =
                platform::format(u"%s\\Cam%02d.%s", folder, camera + 1, jpeg ? u"jpg" : u"bmp");
            std::string file = content_of(path);
            const auto* bytes = reinterpret_cast<const uint8_t*>(file.data());
            ASSERT_FALSE(IsDamagedWmarkImg(bytes, file.size()));
            const auto picture = platform::decode_image(bytes, file.size()).picture;
            ASSERT_TRUE(picture);
            EXPECT_EQ(camera_of(platform::colour_of(picture->row(120)[176])), camera);
            file[file.size() / 2] ^= 1;
            EXPECT_TRUE(IsDamagedWmarkImg(bytes, file.size()));
        }
    }

    RealRecorder recorder_{{.cameras = 0, .room_mb = 2000, .on_this_pc = true}};
    TestDrive stick_{u'E'}, disc_{u'F', DriveKind::kDisc};
    std::optional<BackupConsole> console_;
};

// Runs the jobs one right after the other, as the console does when its list has several.
TEST_P(FromRecorder, EveryFormatOntoAStick) {
    Open();
    std::vector<BakupItem> jobs;
    for (const BakType type : kFormats)
        EXPECT_EQ(console_->Run(jobs.emplace_back(Job(type, kBakRemovable))), "done") << type;
    for (const BakupItem& job : jobs) ExpectWhole(static_cast<BakType>(job.type), job.path.str());
    for (const auto& entry : std::filesystem::recursive_directory_iterator(stick_.folder())) {
        using std::filesystem::perms;
        EXPECT_NE(entry.status().permissions() & perms::others_read, perms::none) << entry;
    }
    if (const char* keep = getenv("ZN_PICTURES"))
        std::filesystem::copy(stick_.folder(), keep, std::filesystem::copy_options::recursive);
}

TEST_P(FromRecorder, EveryFormatOntoADisc) {
    Open();
    std::vector<BakupItem> jobs;
    for (const BakType type : kFormats) {
        EXPECT_EQ(console_->Run(jobs.emplace_back(Job(type, kBakDvd))), "done") << type;
        EXPECT_EQ(console_->manager.GetStarburnSts(), kBurnFinished);
        EXPECT_FALSE(fs_is_exist(jobs.back().path));
    }
    const std::string extract = platform::format(
        "xorriso -osirrox on -indev '%s/disc.iso' -extract / '%s' 2>/dev/null && chmod -R u+w '%s'",
        disc_.folder(), stick_.folder(), stick_.folder());
    ASSERT_EQ(system(extract.c_str()), 0);
    for (const BakupItem& job : jobs) {
        const std::u16string& path = job.path.str();
        ExpectWhole(static_cast<BakType>(job.type), u"E:\\" + platform::name_of(path));
    }
}

// Runs as an ordinary user: root could write even to read-only files.
const Part kOtherPc("reads backups", [](Channel& parent) {
    platform::drives();
    shared_keys();  // reads them now, because only their owner may
    if (getuid() == 0 && seteuid(65534) != 0) return 1;
    const std::u16string folder = platform::suite_path(part_arguments()[0]);
    parent.say(ask_folder(folder));
    parent.say(std::to_string(frames_of(play_folder(folder), kStrmVideo).size()));
    const auto packed = play_package(platform::suite_path(part_arguments()[1]));
    parent.say(std::to_string(frames_of(packed, kStrmVideo).size()));
    return seteuid(getuid());
});

TEST_P(FromRecorder, ANativeBackupAndAPackageOpenReadOnlyOnAnotherPc) {
    Open();
    std::vector<std::string> folders;
    for (const BakType type : {kBakNative, kBakPackage}) {
        const BakupItem job = Job(type, kBakRemovable);
        ASSERT_EQ(console_->Run(job), "done");
        folders.push_back(platform::find_path(job.path.str()));
    }
    const TempFolder other_pc;
    const auto change = [](const char* rights, const std::string& folder) {
        ASSERT_EQ(system(platform::format("chmod %s '%s'", rights, folder).c_str()), 0);
    };
    change("a+rx", stick_.folder());
    change("-R a-w", stick_.folder());
    change("a+rwx", other_pc.path());
    Process reader("reads backups", folders, other_pc.path());
    EXPECT_EQ(reader.hear(), "1000-7900 days .#. Camera 1 1000-7900 Camera 3 1000-7900");
    EXPECT_EQ(reader.hear(), "70");
    EXPECT_EQ(reader.hear(), "70");
    change("-R u+w", stick_.folder());
}

TEST_P(FromRecorder, ATargetThatFillsOrIsPulledIsAFailure) {
    Open(many_pictures());
    for (const BakType type : kFormats) {
        for (const bool pulled : {false, true}) {
            BakupItem job = make_job(type, kBakRemovable, 1, from(), noon() + kMinute);
            const auto spoil = [&] { pulled ? stick_.Pull() : stick_.Limit(1); };
            stick_.Limit(0);
            // Fills or pulls the drive after the first picture. But by then stills are complete,
            // and a native backup has reserved room that it may still use on a full drive. So in
            // these cases, does it before the first block.
            const bool at_once = type >= kBakBmp || (type == kBakNative && !pulled);
            if (!at_once) console_->process.after_first_picture = spoil;
            console_->Start(job, [&] { at_once ? spoil() : void(); });
            EXPECT_EQ(console_->WaitForEnd(), "failed") << type << (pulled ? " pulled" : " full");
        }
    }
    stick_.Limit(0);
    const BakupItem job = Job(kBakAvi, kBakRemovable);
    EXPECT_EQ(console_->Run(job), "done");
    ExpectWhole(kBakAvi, job.path.str());
}

TEST_P(FromRecorder, AJobThatFailsOrIsCancelledBurnsNothing) {
    Open(many_pictures());
    BakupItem job = make_job(kBakAvi, kBakCd, 1, from(), noon() + kMinute);
    job.avi.compressor = 2;  // has no encoder
    EXPECT_EQ(console_->Run(job), "failed");
    EXPECT_EQ(console_->manager.GetStarburnSts(), kBurnFinished);

    job.avi.compressor = 1;
    console_->process.after_first_picture = [&] { console_->process.StopBackup(); };
    EXPECT_EQ(console_->Run(job), "cancelled");
    EXPECT_EQ(console_->process.GetEnd()->result, kBakCancelled);

    console_->process.after_first_picture = [&] { StopMedia(&console_->process, kEveryCamera); };
    EXPECT_EQ(console_->Run(job), "failed");
    EXPECT_FALSE(std::filesystem::exists(disc_.folder() + "/disc.iso"));

    disc_.Limit(200 << 10);  // has room for the size that the job states, but not for its files
    EXPECT_EQ(console_->Run(job), "failed");
    EXPECT_EQ(console_->process.GetEnd()->result, kBakFailed);

    console_->process.after_first_picture = [&] { std::filesystem::remove_all(disc_.folder()); };
    EXPECT_EQ(console_->Run(job), "failed");
}

TEST_P(FromRecorder, RecordingsThatCannotBeReadAreAFailureButPausesAreNot) {
    Open(
        {.cameras = 2, .seconds = 50, .tick = 500, .vary = [](int, int number, tagZNBFRAME& frame) {
             if (number >= 80) frame.type = kRecMotion;
             return number < 30 || number >= 80;
         }});
    const auto back_up = [&](uint64_t cameras, utime end) {
        return console_->Run(make_job(kBakNative, kBakRemovable, cameras, noon(), noon() + end));
    };
    EXPECT_EQ(back_up(0b111, kHour), "done");  // the third has recorded nothing
    const BakupItem until_pause =
        make_job(kBakNative, kBakRemovable, 1, noon(), noon() + 20 * kSecond);
    EXPECT_EQ(console_->Run(until_pause), "done");
    EXPECT_EQ(ask_folder(until_pause.path.str()), "0-14500 days .#. Camera 1 0-14500");
    EXPECT_EQ(console_->Run(make_job(kBakPackage, kBakRemovable, 1, noon() + 20 * kSecond,
                                     noon() + 30 * kSecond)),
              "failed");  // nothing to hand over

    const std::string storage = recorder_.root() + "/d/ZNB";
    cut_off_end(storage + "/02/02010001.tbl");  // the last picture of the event
    EXPECT_EQ(back_up(0b011, kHour), "failed");
    EXPECT_EQ(back_up(0b011, 45 * kSecond), "done");
    EXPECT_EQ(back_up(0b001, kHour), "done");
    std::filesystem::resize_file(storage + "/01/04000001.tbl", 0);  // the sound
    EXPECT_EQ(back_up(0b001, 5 * kSecond), "failed");
}

// Recordings that were deleted for their age vanish from a short timeline at once, and from a long
// one after a while. The copy must tell of them in both cases.
TEST_P(FromRecorder, ACopyTellsSinceWhenItIsWhole) {
    Recordings{.cameras = 2, .seconds = 10}.write();
    ASSERT_TRUE(recorder_.Start());
    EXPECT_EQ(recorder_.Stop(), 0);
    {
        BDBTimelineSlot timeline(recorder_.storage(), 0);
        EXPECT_TRUE(timeline.Load());
        for (utime later = noon() + kMinute; timeline.Count() < 1500; later += 10)
            timeline.Add({.start = later, .end = later, .in_use = 1, .kind = kRecMotion});
        EXPECT_TRUE(timeline.Save());
    }
    ZNBEngine* const store = open_database();
    const utime today = now(), kept = noon() + 4 * kSecond;
    store->SetRetention(1, today / kMinute * kMinute - kept, 0, 0);
    store->ApplyRetention(&today);
    CloseZNB(store);
    recorder_.Launch();
    console_.emplace(recorder_, GetParam());
    const auto back_up = [&](uint64_t cameras, utime start) {
        const utime end = noon() + 9 * kSecond;
        EXPECT_EQ(console_->Run(make_job(kBakNative, kBakRemovable, cameras, start, end)), "done");
        return console_->process.GetEnd()->whole_from;
    };
    EXPECT_EQ(back_up(0b111, from()), kept);
    EXPECT_EQ(console_->process.GetEnd()->cameras, 0b011u);
    EXPECT_EQ(back_up(0b010, from()), kept);
    EXPECT_EQ(back_up(0b111, kept), 0);
}

// The camera's folder is gone, as on a drive that is dead or away since the start. Only the
// recorder's own notes still say that it has recorded.
TEST_P(FromRecorder, ACopyTellsWhatHasGoneWithItsTimeline) {
    Recordings{.cameras = 2, .seconds = 10}.write();
    ASSERT_TRUE(recorder_.Start());
    EXPECT_EQ(recorder_.Stop(), 0);
    std::filesystem::remove_all(recorder_.root() + "/d/ZNB/01");
    recorder_.Launch();
    console_.emplace(recorder_, GetParam());
    const auto whole_from = [&](uint64_t cameras) {
        EXPECT_EQ(console_->Run(make_job(kBakNative, kBakRemovable, cameras, noon(), to())),
                  "done");
        return console_->process.GetEnd()->whole_from;
    };
    EXPECT_GE(whole_from(0b11), to());
    EXPECT_EQ(whole_from(0b10), 0);
}

// A full drive overwrites its oldest recordings while they are copied.
TEST_P(FromRecorder, RecordingsThatAreOverwrittenDuringACopyAreInIt) {
    Open({.cameras = 1, .seconds = 40, .vary = [](int, int number, tagZNBFRAME&) {
              return number < 100 || number >= 300;
          }});
    const BakupItem job = make_job(kBakNative, kBakRemovable, 1, noon(), noon() + 39 * kSecond);
    ASSERT_TRUE(eventually([&] { return !read_recorded(u"recorded", 0, noon(), to()).empty(); }));
    const utime left = noon() + 5 * kSecond;
    console_->process.after_first_picture = [&] {
        BDBTimelineSlot timeline(recorder_.storage(), 0);
        EXPECT_TRUE(timeline.Load());
        timeline.CutAll(left, false);
        EXPECT_TRUE(timeline.Save());
    };
    EXPECT_EQ(console_->Run(job), "done");
    EXPECT_EQ(console_->process.GetEnd()->whole_from, 0);
    // The next copy comes too late for them.
    EXPECT_EQ(console_->Run(make_job(kBakNative, kBakRemovable, 1, noon(), job.end)), "done");
    EXPECT_EQ(console_->process.GetEnd()->whole_from, left);
}

TEST_P(FromRecorder, APictureThatCannotBeDecodedIsAFailure) {
    Open({.cameras = 1, .seconds = 3, .damage = [](int number, std::span<uint8_t> coded) {
              if (number == 25) std::ranges::fill(coded, 0);
          }});
    EXPECT_EQ(console_->Run(make_job(kBakAvi, kBakRemovable, 1, from(), noon() + 2000)), "done");
    EXPECT_EQ(console_->Run(Job(kBakAvi, kBakRemovable)), "failed");
}

TEST(FromBackup, ACopyIsWholeUnlessTheBackupIsDamaged) {
    const RealRecorder recorder({.cameras = 0, .on_this_pc = true});
    const TestDrive stick(u'E');
    Recordings{.cameras = 2, .seconds = 10}.write();
    const auto back_up = [&](uint64_t cameras, utime end) {
        return BackupConsole(recorder.storage())
            .Run(make_job(kBakNative, kBakRemovable, cameras, from(), noon() + end));
    };
    EXPECT_EQ(back_up(0b11, kHour), "done");
    std::filesystem::remove(recorder.root() + "/d/ZNB/02/01010001.tbl");
    EXPECT_EQ(back_up(0b01, 5 * kSecond), "done");
    EXPECT_EQ(back_up(0b11, 5 * kSecond), "failed");
    EXPECT_EQ(back_up(0b11, kHour), "failed");
}

TEST_P(FromRecorder, AReallocationMeanwhileDisturbsNone) {
    Open(noise());
    const BakupItem job = make_job(kBakNative, kBakRemovable, 1, from(), noon() + kHour);
    const TestDrive second(u'G', DriveKind::kFixed, 2000 << 20);
    console_->process.after_first_picture = [&] {
        PKB_GET_STG_RSP storage;
        ASSERT_TRUE(console_->session.GetSyncStgInfo(&storage));
        for (DB_ALLOC_ITEM& drive : storage.drives) drive.in_use |= drive.letter == u'G';
        EXPECT_TRUE(console_->session.SetSyncStgInfo(
            storage.drives.data(), storage.drives.size() * sizeof(DB_ALLOC_ITEM)));
    };
    EXPECT_EQ(console_->Run(job), "done");
}

// The job counts as interrupted and not as failed, because the backup console tries it again.
TEST_P(FromRecorder, WhatCameFromAKilledRecorderStillOpens) {
    Open(noise());
    const BakupItem job = make_job(kBakNative, kBakRemovable, 1, from(), noon() + kHour);
    console_->process.GetSrc()->SetMaxStreamCount(1);
    console_->process.after_first_picture = [&] { recorder_.Kill(); };
    EXPECT_EQ(console_->Run(job), "interrupted");
    EXPECT_THAT(frames_of(play_folder(job.path.str()), kStrmVideo),
                testing::Not(testing::IsEmpty()));
}

INSTANTIATE_TEST_SUITE_P(, FromRecorder, testing::Values(kMediaLocal, kMediaRemote),
                         [](const auto& info) {
                             return info.param == kMediaLocal ? "SharedMemory" : "Socket";
                         });

}  // namespace
}  // namespace zntest
