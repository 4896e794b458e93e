#include "platform/files/owner/owner_file.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>

#include "platform/files/replace.h"
#include "platform/files/root.h"

namespace platform {
namespace {

using testing::HasSubstr;

// Lines such as "a: red".
OwnerLine read_colour(const std::string& line) {
    const bool has_name = line.size() > 1 && line[1] == ':';
    const bool known = line.ends_with(" red") || line.ends_with(" blue");
    return {has_name ? line.substr(0, 1) : "", has_name && known ? "" : as_shown(line)};
}

std::string refuse_two_blues(const std::string& text, const std::string& /*copy*/) {
    return text.find("blue") == text.rfind("blue") ? "" : "has two blues";
}

constexpr OwnerFile kColours = {.name = "colours",
                                .first_text = "# None.\n",
                                .read_line = read_colour,
                                .why_not = refuse_two_blues,
                                .recording_needs_it = true};

class OwnerFileTest : public testing::Test {
 protected:
    OwnerFileTest() {
        owner_file_faults();
        std::filesystem::remove_all(root_folder() + "/last-good");
        std::filesystem::remove_all(path_);
    }

    std::string holds() {
        std::string all;
        read_owner_file(kColours, [&](const auto& words) { all += words[0] + words[1] + ' '; });
        return all;
    }
    std::string faults() {  // of this file: other tests have read other ones
        std::string all;
        for (const std::string& fault : owner_file_faults()) {
            if (fault.find(path_) != fault.npos) all += fault + '\n';
        }
        return all;
    }

    const std::string path_ = root_folder() + "/colours";
};

TEST_F(OwnerFileTest, WhatWasUnderstoodHoldsWhileALineOrTheFileIsDamaged) {
    const std::string good = "# Mine.\na: red\nb: blue\n";
    const struct {
        const char* text;
        const char* holds;
        const char* told;
    } cases[] = {
        {"a: red\nb: blue\nc: red\n", "a:red b:blue c:red ", ""},
        {"b: blue\n", "b:blue ", ""},
        {"# Nothing any more.\n", "", ""},
        {"a: read\nb: red\n", "a:red b:red ", "line 1: \"a: read\" is not understood"},
        {"b: red\n\na; red\n", "b:red a;red a:red ", "line 3: \"a; red\""},
        {"a: red\nb: blue\nc: pink\n", "a:red b:blue c:pink ", "the line is ignored"},
        {"a: red\nb: blue\na: red\n", "a:red b:blue a:red ", "line 3: line 1 is about the same"},
        {"a: blue\nb: blue\n", "a:red b:blue ", "has two blues"},
        {"", "a:red b:blue ", "is empty"},
        {"\n \n", "a:red b:blue ", "is empty"},
        {"# Mi", "a:red b:blue ", "ends in the middle of line 1"},
        {"# Mine.\na: red\nb: b", "a:red b:blue ", "ends in the middle of line 3"},
        {"# Mine.\na: red", "a:red b:blue ", "ends in the middle of line 2"},
        {"# Mine.\na: red\nb: blue", "a:red b:blue ", ""},
        {"b: blue", "b:blue ", ""},
        {"# Mine.\na: red\n", "a:red b:blue ", "ends with line 2, but had more lines before"},
        {"# Mine.\na: red\n\n", "a:red ", ""},
        {"a: red\n\x01\x80\xFFwxyz\n", "a:red b:blue ", "no text"},
    };
    for (const auto& [text, holding, told] : cases) {
        SCOPED_TRACE(text);
        replace_file(path_, good);
        EXPECT_EQ(holds(), "a:red b:blue ");
        EXPECT_EQ(faults(), "");
        replace_file(path_, text);
        for (int reading = 0; reading < 2; ++reading) EXPECT_EQ(holds(), holding);
        EXPECT_THAT(faults(), HasSubstr(told));
        EXPECT_EQ(faults().empty(), !*told);
    }
    unlink(path_.c_str());
    replace_file(path_, good);
    holds();
    unlink(path_.c_str());
    EXPECT_EQ(holds(), "a:red b:blue ");
    EXPECT_THAT(faults(), HasSubstr("is missing. its last good copy is used"));
    EXPECT_NE(access(path_.c_str(), F_OK), 0) << "the owner's file stays as he left it";
}

TEST_F(OwnerFileTest, ASecondSlipKeepsWhatWasChangedSinceTheFirst) {
    replace_file(path_, "a: red\nb: blue\n");
    holds();
    replace_file(path_, "a: rde\nb: red\n");
    holds();
    replace_file(path_, "a: rde\nb: rde\n");
    EXPECT_EQ(holds(), "a:red b:red ");
}

TEST_F(OwnerFileTest, ALineThatIsTakenOutBesideOneNotUnderstoodIsGone) {
    replace_file(path_, "a: red\nb: blue\nc: red\n");
    holds();
    replace_file(path_, "a; red\nb: blue\nc: red\n");
    EXPECT_EQ(holds(), "a;red b:blue c:red a:red ");
    replace_file(path_, "a; red\nc: red\n");
    for (int reading = 0; reading < 2; ++reading) EXPECT_EQ(holds(), "a;red c:red a:red ");
    replace_file(path_, "c: red\n");
    EXPECT_EQ(holds(), "c:red ");
}

TEST_F(OwnerFileTest, EmptyLinesAtTheEndConfirmThatTheRestWasTakenOut) {
    replace_file(path_, "a: red\n\nb: blue\n");
    holds();
    replace_file(path_, "a: red\n");
    EXPECT_EQ(holds(), "a:red b:blue ");
    EXPECT_THAT(faults(), HasSubstr("add 2 empty lines"));
    replace_file(path_, "a: red\n\n\n");
    EXPECT_EQ(holds(), "a:red ");
    EXPECT_EQ(faults(), "");
}

TEST_F(OwnerFileTest, ALastLineThatWasNeverUnderstoodCanBeDeleted) {
    for (const char* rest : {"a: red\n", "a: red"}) {
        replace_file(path_, "a: red\nb: pink\n");
        holds();
        replace_file(path_, rest);
        EXPECT_EQ(holds(), "a:red ");
        EXPECT_EQ(faults(), "");
    }
}

TEST_F(OwnerFileTest, AProgramsChangeHoldsAndLeavesADamagedFileAlone) {
    const auto add = [](const std::string& text) { return text + "c: red\n"; };
    replace_file(path_, "a: red\nb: pink\n");
    holds();
    EXPECT_TRUE(edit_owner_file(kColours, add));
    EXPECT_EQ(holds(), "a:red b:pink c:red ");
    replace_file(path_, "");
    EXPECT_TRUE(edit_owner_file(kColours, [](const std::string&) { return "d: red\n"; }));
    EXPECT_EQ(holds(), "d:red ");
    EXPECT_EQ(std::filesystem::file_size(path_), 0u);
}

TEST_F(OwnerFileTest, AProgramsChangeDoesNotConfirmThatAFileEndsEarly) {
    replace_file(path_, "a: red\nb: blue\n");
    holds();
    replace_file(path_, "a: red\n");
    EXPECT_TRUE(edit_owner_file(
        kColours, [](const std::string& text) { return "a: dark" + text.substr(2); }));
    EXPECT_EQ(holds(), "a:dark b:blue ");
    EXPECT_THAT(faults(), HasSubstr("ends with line 1, but had more lines before"));
}

TEST_F(OwnerFileTest, WithoutACopyADamagedFileSaysNothing) {
    replace_file(path_, " ");
    EXPECT_FALSE(read_owner_file(kColours));
    EXPECT_THAT(faults(), HasSubstr("delete it"));
    unlink(path_.c_str());
    EXPECT_EQ(read_owner_file(kColours), "# None.\n");
}

}  // namespace
}  // namespace platform
