#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "install/common/paths.h"
#include "install/packing/set_writer.h"
#include "install/setup/copying/unpacking.h"
#include "install/setup/data/cabinet.h"
#include "install/setup/data/data_reader.h"
#include "install/setup/data/install_script.h"
#include "platform/files/paths.h"
#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

namespace fs = std::filesystem;

std::string suite_path(const std::string& native) {
    return platform::to_utf8(platform::suite_path(native));
}

std::string read_file(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(InstallScript, RecordsStandInTheirOrderAndNoneMayBeMissing) {
    const zntest::TempFolder folder;
    const std::string file = folder.path() + "/setup.inf";
    ScriptPart script;
    script.registry.resize(2);
    script.shortcuts.resize(3);
    script.programs.resize(1);
    put_text(script.shortcuts[0].name, "first link");
    put_text(script.programs[0].command, "program");
    ASSERT_TRUE(WriteScript(file, script));
    const std::string bytes = read_file(file);
    EXPECT_EQ(bytes.size(), 10396u);
    EXPECT_EQ(bytes.substr(6732 + 4, 10), "first link");
    EXPECT_EQ(bytes.substr(9864 + 392, 7), "program");

    InstallScript loaded;
    ASSERT_EQ(loaded.Load(InstallScript::kSetup, suite_path(folder.path())), 1);
    EXPECT_EQ(text_of(loaded.parts()[0].programs.at(0).command), "program");
    fs::resize_file(file, bytes.size() - 1);
    EXPECT_EQ(loaded.Load(InstallScript::kSetup, suite_path(folder.path())), 0);
    EXPECT_TRUE(loaded.parts()[0].registry.empty());
}

// A main set of three files that do not compress, in volumes of 6000 bytes.
class SplitSet : public testing::Test {
 protected:
    SplitSet() {
        std::mt19937 random;
        DataSet set;
        for (const char* name : {"a", "b", "c"}) {
            std::string content(5000, 0);
            for (char& c : content) c = random();
            contents_.push_back(content);
            std::ofstream(path(name), std::ios::binary) << content;
            set.files.push_back({path(name), name});
        }
        set.volume_size = 6000;
        fs::create_directory(path("set"));
        EXPECT_TRUE(WriteDataSet(path("set"), set));
    }
    std::string path(const std::string& name) { return folder_.path() + "/" + name; }

    // How many files come out as they went in.
    size_t read_files(DataReader::Prompt prompt = {}) {
        DataReader reader(suite_path(path("set")), prompt);
        std::string version;
        if (!reader.OpenSet(reader.LocateMainSet(), version)) return 0;
        FileRecord record;
        for (size_t i = 0; i < contents_.size(); ++i) {
            if (!reader.ReadRecord(record) || record.index != i ||
                !reader.CopyPacked(record, path("cab")) ||
                !UnpackCabinet(path("cab"), path("out"), record.file_size) ||
                read_file(path("out")) != contents_[i]) {
                return i;
            }
        }
        return contents_.size();
    }

    zntest::TempFolder folder_;
    std::vector<std::string> contents_;
};

TEST_F(SplitSet, GoesOnInFurtherVolumesWhereverTheyLie) {
    EXPECT_EQ(read_files(), 3u);
    fs::create_directory(path("Data2"));
    fs::rename(path("set/Data2.dat"), path("Data2/Data2.dat"));
    fs::rename(path("set/Data3.dat"), path("third.dat"));
    std::string asked;
    const auto answer = [&](const std::string& name, const std::string&) {
        asked += VolumeLabel(name) + ' ';
        return asked.size() < 10 ? "C:\\nothing" : suite_path(path("third.dat"));
    };
    EXPECT_EQ(read_files(answer), 3u);
    EXPECT_EQ(asked, "Data3 Data3 ");
    EXPECT_EQ(read_files(), 2u) << "nobody is there to ask";
    fs::resize_file(path("Data2/Data2.dat"), 6001);
    EXPECT_EQ(read_files(), 1u) << "a volume of another length";
}

TEST_F(SplitSet, ADamagedCabinetIsRefused) {
    DataReader reader(suite_path(path("set")), {});
    std::string version;
    FileRecord record;
    ASSERT_TRUE(reader.OpenSet(reader.LocateMainSet(), version) && reader.ReadRecord(record) &&
                reader.CopyPacked(record, path("cab")));
    std::string bytes = read_file(path("cab"));
    bytes[bytes.size() / 2] ^= 1;
    std::ofstream(path("cab"), std::ios::binary) << bytes;
    EXPECT_FALSE(UnpackCabinet(path("cab"), path("out"), record.file_size));
}

TEST(DataSets, TellHowFarTheCopyingIs) {
    DataSetHeader set{};
    set.kind = kMainSet;
    set.file_count = 7;
    EXPECT_EQ(CopyPosition(set, 3), 385);
    put_text(set.name, "more");
    EXPECT_EQ(CopyPosition(set, 3), 278);
    set.kind = kAddedSet;
    set.file_count = 10;
    EXPECT_EQ(CopyPosition(set, 4), 750);
    EXPECT_EQ(VolumeLabel("Data.dat"), "Data1");
    EXPECT_EQ(VolumeLabel("Data-B.dat"), "Data-B");
}

}  // namespace
}  // namespace zn
