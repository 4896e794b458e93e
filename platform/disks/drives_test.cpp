#include "platform/disks/drives.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <random>
#include <sstream>

#include "platform/disks/drive_lines.h"
#include "platform/disks/room/kept_room.h"
#include "platform/disks/room/shared_counts.h"
#include "platform/disks/room/space.h"
#include "platform/files/entries.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/shell/user_folders.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

using testing::Contains;
using testing::HasSubstr;

// On a busy machine, counting a few files may take longer than drive_space() waits by default.
constexpr std::chrono::minutes kPatience(1);

// A drive E: of 1000 bytes, in a new folder.
class SmallDrive : public testing::Test {
 protected:
    SmallDrive() {
        EXPECT_TRUE(set_drive(
            {u'E', DriveKind::kRemovable, true, false, u"Small \"one\"", folder_.path(), 1000}));
    }
    ~SmallDrive() { detach_drive(u'E'); }

    uint64_t free_bytes() {
        const auto space = drive_space(u'e', kPatience);
        return space ? space->free : 0xBAD;
    }

    zntest::TempFolder folder_;
};

TEST(Drives, FirstStartMakesWhatProgramsNeed) {
    const std::string& root = root_folder();
    const std::string programs = native_path(kProgramFolder);
    EXPECT_EQ(programs, root + "/c/zorvane");
    EXPECT_EQ(native_path(u"setup\\a.dat"), programs + "/setup/a.dat");
    EXPECT_TRUE(std::filesystem::is_directory(programs + "/setup"));
    EXPECT_FALSE(std::filesystem::is_symlink(programs + "/setup"));
    for (const char* own : {"/c", "/c/zorvane/setup", "/drives", "/counts"}) {
        struct stat info;
        ASSERT_EQ(stat((root + own).c_str(), &info), 0) << own;
        EXPECT_EQ(info.st_mode & 077, 0u) << own;
    }
}

TEST(Drives, OnlyARecordersFolderTakesThePlaceOfOtherPrograms) {
    namespace fs = std::filesystem;
    const zntest::TempFolder folder;
    const std::string pc = folder.path() + "/pc";
    const auto built = [&](const std::string& name, const std::vector<std::string>& files) {
        const std::string from = folder.path() + "/" + name;
        fs::create_directories(from + "/res");
        for (const std::string& file : files) {
            std::ofstream(from + "/" + file) << name;
            fs::permissions(from + "/" + file, fs::perms::owner_all);
        }
        link_programs(from, pc);
    };
    const auto holder = [&](const std::string& name) {
        return fs::path(fs::read_symlink(pc + "/" + name)).parent_path().filename();
    };
    fs::create_directories(pc);
    built("set", {"setup", "setup.inf"});
    EXPECT_TRUE(fs::is_empty(pc));
    built("viewer", {"znkroviewer"});
    built("first", {"znkrostdsvr", "zncswch"});
    EXPECT_EQ(holder("res"), "first");
    built("console", {"zncswch", "new"});
    EXPECT_EQ(holder("zncswch"), "first");
    EXPECT_EQ(holder("new"), "console");
    built("second", {"znkrostdsvr", "zncswch"});
    EXPECT_EQ(holder("zncswch"), "second");
    fs::remove_all(folder.path() + "/second");
    built("console", {});
    EXPECT_EQ(holder("zncswch"), "console");
    EXPECT_EQ(holder("res"), "console");

    // On an installed PC, link_programs gets the same folder twice. It must leave the link `old` as
    // it is, and not replace it by a link to itself.
    fs::rename(folder.path() + "/first", folder.path() + "/real");
    fs::create_symlink(folder.path() + "/real/zncswch", folder.path() + "/real/old");
    link_programs(folder.path() + "/real", folder.path() + "/real");
    EXPECT_EQ(holder("../real/old"), "real");
    EXPECT_EQ(fs::file_size(folder.path() + "/real/old"), 5u);
}

TEST(Drives, PathsLeadToTheirFoldersAndBack) {
    const std::string c = root_folder() + "/c";
    const struct {
        const char16_t* path;
        std::string native;
        const char16_t* full;
    } kCases[] = {
        {u"C:\\", c + "/", u"C:\\"},
        {u"c:/a\\.\\b\\\\..\\x.txt\\", c + "/a/x.txt", u"C:\\a\\x.txt"},
        {u"C:\\..\\..\\etc", c + "/etc", u"C:\\etc"},
        {u"\\a", c + "/a", u"C:\\a"},
        {u"a", c + "/zorvane/a", u"C:\\zorvane\\a"},
        {u"..\\a", c + "/a", u"C:\\a"},
        {u"Z:\\etc\\passwd", "/etc/passwd", u"Z:\\etc\\passwd"},
        {u"Z:\\", "/", u"Z:\\"},
        {u"Q:\\a", "", u"Q:\\a"},
        {u"\\\\server\\a", "", u""},
        {u"1:\\a", "", u""},
        {u"", "", u""},
    };
    EXPECT_EQ(native_path(std::u16string_view(u"a\\..\0\\b", 6)), "") << "a name that ends early";
    EXPECT_EQ(native_path(std::u16string(5000, u'a')), "") << "longer than the system knows";
    for (const auto& row : kCases) {
        EXPECT_EQ(native_path(row.path), row.native);
        EXPECT_EQ(full_path(row.path), row.full);
        EXPECT_EQ(suite_path(row.native), row.native.empty() ? u"" : row.full);
    }
}

TEST_F(SmallDrive, IsInTheTableAsItWasSet) {
    const auto drive = find_drive(u'e');
    ASSERT_TRUE(drive);
    EXPECT_EQ(drive->kind, DriveKind::kRemovable);
    EXPECT_TRUE(drive->usb);
    EXPECT_FALSE(drive->formattable);
    EXPECT_EQ(drive->label, u"Small one");
    EXPECT_EQ(drive->folder, folder_.path());
    EXPECT_EQ(suite_path(folder_.path() + "/x"), u"E:\\x");
    EXPECT_EQ(drive_of(folder_.path() + "x"), u'Z');
}

TEST(Drives, TableIsReadAgainAndBadLinesDoNoHarm) {
    const std::string table = root_folder() + "/drives";
    {
        std::ofstream file(table, std::ios::app);
        file << "F: fixed \"my f\" label=\"F f\" limit=2k format\n"
                "G: floppy g\nH: fixed h limit=many\nnonsense\nC: fixed /tmp label=System\n";
    }
    ASSERT_TRUE(zntest::eventually([] { return find_drive(u'F') != nullptr; }));
    const auto drive = find_drive(u'F');
    EXPECT_EQ(drive->folder, root_folder() + "/my f");
    EXPECT_EQ(drive->label, u"F f");
    EXPECT_EQ(drive->limit, 2048u);
    EXPECT_TRUE(drive->formattable);
    EXPECT_FALSE(find_drive(u'G') || find_drive(u'H'));
    EXPECT_EQ(find_drive(u'C')->folder, root_folder() + "/c");
    EXPECT_TRUE(drive_space(u'F')) << "its folder is made";
    EXPECT_TRUE(set_drive(*drive));
    std::stringstream text;
    text << std::ifstream(table).rdbuf();
    EXPECT_THAT(text.str(), HasSubstr("F: fixed \"my f\" label=\"F f\" limit=2K format\n"));
    EXPECT_TRUE(detach_drive(u'F'));
}

TEST(Drives, ALimitIsUnderstoodAsItsOwnerWritesIt) {
    constexpr uint64_t kGigabyte = 1 << 30;
    const struct {
        const char* text;
        uint64_t limit;
        const char* wrong;
    } cases[] = {
        {"40G", 40 * kGigabyte, ""},
        {"40GB format", 40 * kGigabyte, ""},
        {"40 GB format", 40 * kGigabyte, ""},
        {"40 g", 40 * kGigabyte, ""},
        {"2048 mb", 2 * kGigabyte, ""},
        {"2TB", 2048 * kGigabyte, ""},
        {"1073741824", kGigabyte, ""},
        {"40", 0, "\"limit=40\""},
        {"40 format", 0, "\"limit=40\""},
        {"40X", 0, "\"limit=40X\""},
        {"4o G", 0, "\"limit=4oG\""},
        {"40GBB", 0, "\"limit=40GBB\""},
        {"99999999TB", 0, "\"limit=99999999TB\""},
    };
    for (const auto& [text, limit, wrong] : cases) {
        const std::string line = std::string("F: fixed /a limit=") + text;
        EXPECT_EQ(kDriveFile.read_line(line).wrong, wrong);
        const DriveTable table = parse_drives(line);
        EXPECT_EQ(table.size() > 2 ? table[1].limit : 0, limit) << text;
    }
    // Quotes that nobody has closed.
    EXPECT_EQ(kDriveFile.read_line("\"F: fixed /a").wrong, "\"F: fixed /a\"");
    // This limit is written without a unit, because earlier versions must be able to read it, and
    // they don't know the unit "B".
    const Drive odd{u'F', DriveKind::kFixed, false, false, u"", "/a", 500'000'000'001};
    EXPECT_EQ(drive_line(odd), "F: fixed /a limit=500000000001");
}

TEST(Drives, ALineWithASlipKeepsItsDriveAndOneThatIsTakenOutDoesNot) {
    const std::string table = root_folder() + "/drives";
    const auto change = [&](const std::string& from, const std::string& to) {
        std::stringstream text;
        text << std::ifstream(table).rdbuf();
        std::string whole = text.str();
        whole.replace(whole.find(from), from.size(), to);
        std::ofstream(table) << whole;
    };
    std::ofstream(table, std::ios::app) << "Q: removable q limit=5G\n";
    const auto limit_is = [](uint64_t gigabytes) {
        return zntest::eventually([=] {
            const auto drive = find_drive(u'Q');
            return drive && drive->limit >> 30 == gigabytes;
        });
    };
    ASSERT_TRUE(limit_is(5));
    change("limit=5G", "limit=6X usb");
    std::ofstream(table, std::ios::app) << "T: removable t\n";
    ASSERT_TRUE(zntest::eventually([] { return find_drive(u'T') != nullptr; }));
    EXPECT_TRUE(limit_is(5));
    EXPECT_FALSE(find_drive(u'Q')->usb);
    change("limit=6X", "limit=6 GB");
    EXPECT_TRUE(limit_is(6));
    change("Q: removable q limit=6 GB usb\n", "");
    EXPECT_TRUE(zntest::eventually([] { return !find_drive(u'Q'); }));
    EXPECT_FALSE(has_drive_line(u'Q'));
    EXPECT_TRUE(detach_drive(u'T'));
    EXPECT_TRUE(has_drive_line(u'T'));
}

TEST(Drives, ASmallerLimitThatMayDeleteRecordingsMustBeWrittenTwice) {
    const struct {
        const char *before, *now, *holds;
    } cases[] = {
        {"limit=2T format", "limit=2G usb", "limit=2T usb"},
        {"", "limit=2G", ""},
        {"limit=2T", "limit=2G limit=2G", "limit=2G limit=2G"},
        {"limit=2G", "limit=2T", "limit=2T"},
        {"limit=2G limit=2G", "limit=2T limit=2G", "limit=2T limit=2G"},
        {"limit=2G", "", ""},
    };
    for (const auto& [before, now, holds] : cases) {
        SCOPED_TRACE(now);
        std::string doubt;
        const std::string drive = "Q: removable q ";
        const std::string line = kDriveFile.weigh(drive + now, drive + before, doubt);
        EXPECT_EQ(drive_line(parse_drives(line)[1]), drive_line(parse_drives(drive + holds)[1]));
        EXPECT_EQ(doubt.empty(), std::string_view(now) == holds);
        EXPECT_EQ(doubt.find('='), doubt.npos) << "the event log leaves it out";
    }
    // The larger of two limits counts, because an owner who raises a limit that stands there twice
    // may forget one of the two.
    EXPECT_EQ(parse_drives("F: fixed /a limit=2G limit=3G")[1].limit, uint64_t{3} << 30);
    EXPECT_EQ(parse_drives("F: fixed /a limit=3G limit=2G")[1].limit, uint64_t{3} << 30);
}

// The drive may hold more recordings than its limit allows, because somebody has put in the disk of
// another PC, or because the limit was wrong from the start.
TEST(Drives, ALimitThatWouldDeleteRecordingsCountsOnceItStandsThereTwice) {
    constexpr uint64_t kGigabyte = 1 << 30;
    const auto limit_with = [](const std::string& words) {
        edit_owner_file(kDriveFile, [&](const std::string& text) {
            return change_drive_line(text, u'Q', [&](const auto&) { return "Q: fixed q" + words; });
        });
        ++shared_counts().table_edits;
        doubt_limit(u'Q', 2 * kGigabyte);
        return find_drive(u'Q')->limit;
    };
    EXPECT_EQ(limit_with(" limit=2G"), 2 * kGigabyte);
    EXPECT_EQ(limit_with(" limit=1G"), 0u);
    EXPECT_THAT(owner_file_faults(), Contains(HasSubstr("a limit of 1G may delete recordings")));
    EXPECT_EQ(limit_with(" limit=1G limit=1G"), kGigabyte);
    detach_drive(u'Q');
}

TEST(Drives, AProgramChangesTheLineThatCounts) {
    const struct {
        const char *text, *changed;
    } cases[] = {
        {"Q: fixed /a\nQ: fixed /b\nR: fixed /c\n", "Q: fixed /b off\nR: fixed /c\n"},
        {"Q: fixed /a\nQ: is the new disk\n", "Q: fixed /a off\nQ: is the new disk\n"},
        {"Q: fxed /a\nQ: fixed /b\n", "Q: fixed /b off\n"},
    };
    for (const auto& [text, changed] : cases) {
        const auto take_off = [](const std::string& line) { return line + " off"; };
        EXPECT_EQ(change_drive_line(text, u'Q', take_off), changed);
    }
}

TEST(Drives, TheFoldersOfAUserComeAlongToAnotherOne) {
    const std::string films = "/srv/" + user_name() + "/films";
    const Drive drive{u'F', DriveKind::kRemovable, false, false, u"", films, 0};
    EXPECT_EQ(drive_line(drive), "F: removable /srv/$USER/films");
    EXPECT_EQ(parse_drives(drive_line(drive))[1].folder, films);
    EXPECT_EQ(parse_drives("F: fixed ~/films")[1].folder, home_folder() + "/films");
}

// With a slip in a drive's kind, folder or letter, its recording would end, or begin anew where
// nobody looks.
TEST(Drives, ADriveStaysWhereItsRecordingsAre) {
    const zntest::TempFolder folder, other;
    const std::string drive = "Q: fixed " + folder.path();
    const struct {
        std::string before, now;
        const char* doubt;
    } cases[] = {
        {drive, "Q: fixed /nowhere limit=5G", "\"/nowhere\" is not there"},
        {drive, "Q: removable " + folder.path(), "\"removable\" drive takes no recordings"},
        {drive, drive + " usb", "\"usb\" drive takes no recordings"},
        {drive, "Q: fixed /tmp", ""},
        {"Q: fixed /away mounted", "Q: fixed /nowhere", "is not there"},
        {drive, "Q: fixed " + other.path() + " mounted", "take the word \"mounted\" away"},
        {"Q: fixed /gone", "Q: fixed /nowhere", ""},
        {"Q: removable /a", "Q: fixed /a", ""},
    };
    for (const auto& [before, now, told] : cases) {
        SCOPED_TRACE(now);
        std::string doubt;
        EXPECT_EQ(kDriveFile.weigh(now, before, doubt), *told ? before : now);
        EXPECT_THAT(doubt, HasSubstr(told));
        EXPECT_EQ(doubt.empty(), !*told);
    }
    EXPECT_EQ(kDriveFile.why_not("Q: fixed /b\nR: fixed /c", "Q: fixed /a"), "");
    EXPECT_EQ(kDriveFile.why_not("R: fixed /a", "Q: removable /a"), "");
    EXPECT_THAT(kDriveFile.why_not("R: fixed /a", "Q: fixed /a"),
                HasSubstr("gives drive R: the folder of drive Q:"));
}

TEST(Drives, ALineThatWasWrittenAWhileAgoIsFoundAtTheFirstLook) {
    EXPECT_FALSE(find_drive(u'P'));
    std::ofstream(root_folder() + "/drives", std::ios::app) << "P: removable p\n";
    usleep(2'100'000);
    EXPECT_TRUE(find_drive(u'P'));
    EXPECT_TRUE(detach_drive(u'P'));
}

const zntest::Part adder("adds drives", [](zntest::Channel&) {
    for (const char letter : zntest::part_arguments()[0]) {
        const std::string folder = root_folder() + "/made";
        if (!set_drive(
                {static_cast<char16_t>(letter), DriveKind::kFixed, false, false, u"", folder, 0})) {
            return 1;
        }
    }
    return 0;
});

TEST(Drives, ProgramsThatChangeTheTableAtOnceKeepEachOthersLines) {
    zntest::Process one("adds drives", {"HIJK"}), two("adds drives", {"LMNO"});
    EXPECT_EQ(one.wait(), 0);
    EXPECT_EQ(two.wait(), 0);
    for (char16_t letter = 'H'; letter <= 'O'; ++letter) {
        EXPECT_TRUE(detach_drive(letter)) << static_cast<char>(letter);
    }
}

TEST_F(SmallDrive, FillsUpToItsLimitForAllPrograms) {
    std::ofstream(folder_.path() + "/old") << std::string(100, 'x');
    EXPECT_EQ(free_bytes(), 900u);
    const auto file = File::open(u"E:\\a", kFileWrite | kFileCreateAlways);
    ASSERT_TRUE(file);
    EXPECT_TRUE(file->resize(300));
    EXPECT_EQ(file->write_at(100, std::string(300, 'a').data(), 300), 300u);
    EXPECT_EQ(free_bytes(), 600u - 100);

    zntest::Process other("writes 450 bytes");
    EXPECT_EQ(other.hear(), "450");
    EXPECT_EQ(free_bytes(), 50u);
    EXPECT_EQ(file->write_at(400, std::string(51, 'a').data(), 51), 0u);
    EXPECT_FALSE(file->resize(451));
    EXPECT_EQ(file->size(), 400);
    EXPECT_TRUE(file->resize(10));
    EXPECT_EQ(free_bytes(), 440u);
    std::filesystem::remove(folder_.path() + "/b");
    EXPECT_EQ(free_bytes(), 890u) << "whoever deletes a file";
}

const zntest::Part asker("tells the free space", [](zntest::Channel& parent) {
    parent.say(std::to_string(drive_space(u'E', kPatience)->free));
    return 0;
});

const zntest::Part writer("writes 450 bytes", [](zntest::Channel& parent) {
    const auto file = File::open(u"E:\\b", kFileWrite | kFileCreateAlways);
    parent.say(file ? std::to_string(file->write_at(0, std::string(450, 'b').data(), 450))
                    : "none");
    parent.hear();
    return 0;
});

const zntest::Part changer("makes and deletes files", [](zntest::Channel&) {
    std::minstd_rand random(std::random_device{}());
    for (int round = 0; round < 1000; ++round) {
        const std::u16string path = u"E:\\" + std::u16string(1, u'a' + random() % 3);
        if (random() % 2) {
            remove_file(native_path(path));
        } else if (const auto file = File::open(path, kFileWrite | kFileCreateAlways)) {
            file->resize(random() % 100);
            file->write_at(random() % 100, "text", 4);
        }
    }
    return 0;
});

TEST_F(SmallDrive, KnowsItsRoomWhoeverMakesAndDeletesFiles) {
    EXPECT_EQ(free_bytes(), 1000u);
    zntest::Process one("makes and deletes files"), two("makes and deletes files");
    EXPECT_EQ(one.wait(), 0);
    EXPECT_EQ(two.wait(), 0);
    uint64_t used = 0;
    for (const std::string& name : names_in(folder_.path())) {
        used += std::filesystem::file_size(folder_.path() + '/' + name);
    }
    EXPECT_EQ(free_bytes(), 1000 - used);
}

// A recorder tells the length of its recordings, because to look at a million files takes minutes.
TEST_F(SmallDrive, BelievesHowMuchARecorderTells) {
    const std::string known = folder_.path() + "/known";
    ASSERT_TRUE(make_folders(known));
    std::ofstream(known + "/a") << std::string(50, 'x');
    std::ofstream(folder_.path() + "/b") << std::string(100, 'x');
    EXPECT_EQ(free_bytes(), 850u);
    tell_length(known, 300);
    drive_space(u'E', std::chrono::milliseconds(0));
    share_lengths();
    EXPECT_NE(zntest::Process("tells the free space").hear(), "700") << "it has not looked yet";
    EXPECT_EQ(free_bytes(), 600u);
    share_lengths();
    std::ofstream(folder_.path() + "/c") << std::string(40, 'x');
    EXPECT_EQ(zntest::Process("tells the free space").hear(), "600") << "it has not looked";
    EXPECT_TRUE(zntest::eventually([&] { return free_bytes() == 560; }));
    std::filesystem::remove_all(known);
    EXPECT_TRUE(zntest::eventually([&] { return free_bytes() == 860; }));
    // An owner who deletes files and lowers the limit right afterwards loses no recordings: the new
    // limit counts the files that are left.
    const auto free_below = [&](uint64_t limit) {
        set_drive({u'E', DriveKind::kFixed, false, false, u"", folder_.path(), limit});
        return free_bytes();
    };
    constexpr uint64_t kGigabyte = 1 << 30;
    EXPECT_EQ(free_below(kGigabyte), kGigabyte - 140);
    std::filesystem::remove(folder_.path() + "/c");
    EXPECT_EQ(free_below(kGigabyte - 1), kGigabyte - 101);
}

TEST_F(SmallDrive, CopiesLeaveWhatIsKeptFreeOnItsDisk) {
    constexpr uint64_t kAll = uint64_t{1} << 60;
    const zntest::TempFolder elsewhere;
    const std::string link = elsewhere.path() + "/link";
    std::filesystem::create_directory_symlink(folder_.path(), link);
    EXPECT_EQ(room_for_copies(folder_.path()), 1000u);
    EXPECT_GT(room_for_copies(elsewhere.path()), 1000u);
    keep_free(u'E', 400);
    EXPECT_EQ(room_for_copies(folder_.path()), 600u);
    keep_free(u'E', kAll);
    for (const std::string& folder : {folder_.path(), elsewhere.path(), link}) {
        EXPECT_EQ(room_for_copies(folder), 0u) << folder;
    }
    EXPECT_EQ(kept_free("/proc"), 0u) << "another disk";
    keep_free(u'E', 0);
    EXPECT_EQ(room_for_copies(folder_.path()), 1000u);
}

TEST_F(SmallDrive, CanBePulledOut) {
    const auto file = File::open(u"E:\\a", kFileRead | kFileWrite | kFileCreateAlways);
    ASSERT_TRUE(file);
    EXPECT_EQ(file->write_at(0, "abc", 3), 3u);
    ASSERT_TRUE(detach_drive(u'E'));
    EXPECT_FALSE(drive_space(u'E'));
    char text[3];
    EXPECT_EQ(file->read_at(0, text, 3), 0u);
    EXPECT_EQ(file->write_at(0, "abc", 3), 0u);
    EXPECT_FALSE(File::open(u"E:\\a", kFileRead));

    // The drive comes back with other files.
    std::ofstream(folder_.path() + "/b") << std::string(100, 'x');
    EXPECT_TRUE(set_drive({u'E', DriveKind::kFixed, false, false, u"", folder_.path(), 1000}));
    EXPECT_EQ(free_bytes(), 1000u - 103);
}

}  // namespace
}  // namespace platform
