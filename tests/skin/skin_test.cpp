// These tests find all profiles and programs by themselves, so new ones are covered, too.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "common/files/fs.h"
#include "gui/engine/vocabulary/skin_vocabulary.h"
#include "gui/res/profile.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"
#include "tests/skin/references.h"

namespace zntest {
namespace {

namespace fs = std::filesystem;
using Names = std::set<std::string>;

// The code does without these where a skin has none.
const Names kOptional = {
    "IDFRT_FONT_RES",  // font files of a skin's own; ours uses those of the system
    "IDIL_LOGO",       // the frames of a logo that moves; ours stands still
};

// Ids that begin like this are words with a fixed meaning in skin files. The code names all of
// them, and a skin need not use each.
constexpr std::string_view kVocabulary[] = {"IDDRI_", "IDCDR_", "IDFTI_"};

const fs::path kSource = SOURCE_FOLDER;

std::u16string in_res(const fs::path& name) {
    return platform::full_path(u"res\\" + name.u16string());
}

Names profiles() {
    Names found;
    for (const auto& file : fs::directory_iterator(platform::native_path(in_res("")))) {
        std::vector<std::u16string> unread;
        const fs::path name = file.path().filename();
        if (name.extension() == ".xml" && zn::res::read_profile(in_res(name), unread))
            found.insert(name);
    }
    return found;
}

std::string content_of(const fs::path& file) {
    return (std::stringstream() << std::ifstream(file).rdbuf()).str();
}

// What stands between `opening` and the next quote.
Names quoted_in(const std::string& text, const std::string& opening) {
    Names found;
    for (size_t at = 0; (at = text.find(opening, at)) != text.npos;) {
        at += opening.size();
        found.insert(text.substr(at, text.find('"', at) - at));
    }
    return found;
}

// The wide literals in the code below a folder, without its tests and comments.
Names literals_below(const fs::path& folder) {
    Names found;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        const std::string file = entry.path().lexically_relative(kSource);
        const bool is_code = file.ends_with(".cpp") || file.ends_with(".h");
        if (!is_code || file.ends_with("_test.cpp") || file.ends_with("_bench.cpp") ||
            file.find("/testing/") != file.npos)
            continue;
        std::ifstream code(entry.path());
        for (std::string line; std::getline(code, line);)
            found.merge(quoted_in(line.substr(0, line.find("//")), "u\""));
    }
    return found;
}

bool is_skin_id(const std::string& literal) {
    const size_t bar = literal.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ");
    const auto begins = [&](std::string_view prefix) { return literal.starts_with(prefix); };
    return (begins("ID") || begins("MB_ICON")) && bar != literal.npos && literal[bar] == '_' &&
           bar + 1 < literal.size() && std::ranges::none_of(kVocabulary, begins);
}

// An id that is completed while the program runs ("IDC_CAM_%02d", "IDC_CAM_") is there if the skin
// has one that begins so.
Names missing(const Names& literals, const Names& ids) {
    Names absent;
    for (const std::string& literal : literals) {
        if (!is_skin_id(literal) || kOptional.contains(literal)) continue;
        const std::string id = literal.substr(0, literal.find_first_of(",%"));
        const bool is_beginning = id.ends_with('_') || literal[id.size()] == '%';
        const auto next = ids.lower_bound(id);
        if (next == ids.end() || !(is_beginning ? next->starts_with(id) : *next == id))
            absent.insert(literal);
    }
    return absent;
}

// The ids that any profile may use: those in the files of skin/, and in the tables that are made
// from them.
Names ids_of_the_skin() {
    Names ids;
    for (const auto& entry : fs::recursive_directory_iterator(kSource / "skin")) {
        if (entry.path().extension() == ".xml")
            ids.merge(quoted_in(content_of(entry.path()), " id=\""));
    }
    const zn::res::Node made = zn::res::read_skin_file(in_res("pictures.xml")).value();
    for (const zn::res::Node& table : made.children) {
        for (const zn::res::Node& element : table.children)
            ids.insert(platform::to_utf8(element.attributes[u"id"]));
    }
    return ids;
}

void expect_none(const Names& slips, const std::string& where) {
    for (const std::string& slip : slips) ADD_FAILURE() << where << ": " << slip;
}

class Skin : public testing::Test {
 protected:
    Skin() { zn::SkinVocabularyTables(); }
};

TEST_F(Skin, EveryReferenceOfEveryProfileLeadsSomewhere) {
    for (const std::string& profile : profiles()) {
        zn::ResMgr skin;
        ASSERT_TRUE(skin.Load(in_res(profile).c_str()));
        expect_none(find_lost_elements(in_res(profile), skin), profile);
        expect_none(find_slips(skin), profile);
        // The further languages of a test's own profile need not be complete.
        if (!fs::exists(kSource / "skin/profiles" / profile)) continue;
        const std::u16string first = skin.GetCurLang() ? skin.GetCurLang() : u"";
        for (int i = 0; i < skin.GetLangCount(); ++i) {
            const std::u16string language = skin.GetLangName(i);
            if (language == first) continue;
            EXPECT_TRUE(skin.ChangeResLang(language.c_str()));
            expect_none(find_slips(skin), profile + " in " + platform::to_utf8(language));
        }
    }
}

TEST_F(Skin, HasEveryIdThatTheCodeNames) {
    const Names ids = ids_of_the_skin();
    for (const auto& folder : fs::directory_iterator(kSource)) {
        const std::string name = folder.path().filename();
        if (fs::exists(folder.path() / "CMakeLists.txt") && name != "tests")
            expect_none(missing(literals_below(folder), ids), "not in skin/, but named in " + name);
    }
}

// Also finds a missing text whose id the code completes with a number, which the other tests can't
// check. The user would read the id in its place.
TEST_F(Skin, NoLanguageLacksATextOfAnother) {
    std::map<std::string, Names> ids;
    Names all;
    for (const auto& file : fs::directory_iterator(kSource / "skin/lang")) {
        if (file.path().filename() == "languages.xml") continue;
        Names& own = ids[file.path().filename()] = quoted_in(content_of(file), " id=\"");
        all.insert(own.begin(), own.end());
    }
    for (const auto& [file, own] : ids) {
        Names absent;
        std::ranges::set_difference(all, own, std::inserter(absent, absent.end()));
        expect_none(absent, "not in " + file);
    }
}

// A profile belongs to a program when the program's code names the profile's file.
TEST_F(Skin, EachProgramLoadsTheIdsThatItNames) {
    const Names all = profiles();
    std::error_code none_yet;
    for (const auto& program : fs::directory_iterator(kSource / "programs", none_yet)) {
        if (!program.is_directory()) continue;
        const Names literals = literals_below(program);
        Names ids;
        for (const std::string& literal : literals) {
            const std::string file = literal.substr(literal.rfind('\\') + 1);
            zn::ResMgr skin;
            if (all.contains(file) && skin.Load(in_res(file).c_str())) ids.merge(ids_of(skin));
        }
        if (!ids.empty())
            expect_none(missing(literals, ids), "not loaded by " + program.path().string());
    }
}

TEST_F(Skin, TheChecksSeeASlipOfEachKind) {
    const std::u16string file =
        uR"(<?xml version="1.0" encoding="UNICODE"?><znres>
        <profile><res_base><item file="res\styles.xml"/></res_base>
          <res_file><item file="slips.xml"/><item file="lost.xml"/></res_file></profile>
        <drawing_table id="T"><drawing id="IDDR_REPLACED"/></drawing_table>
        <drawing_table id="T"><drawing id="IDDR_A"><drawing_item id="IDDRI_NO" refid="IDL_NO"/></drawing></drawing_table>
        <image_table id="I"><image id="IDB_A" path="no.png"/></image_table>
        <panel_table id="P"><panel id="IDP_A" font="IDF_NO"><control id="IDC_A" base="NO"/>
          <control id="IDC_B" type="label" push="true" caption="IDS_NO" rsz="-1,0,1,1" drid="IDDR_A"/>
          <group id="G" refid="IDC_B,IDC_NO"/></panel></panel_table></znres>)";
    const std::u16string marked = u'\xFEFF' + file, path = platform::full_path(u"slips.xml");
    ASSERT_TRUE(zn::fs_replace_file(path.c_str(), marked.data(), 2 * marked.size()));
    zn::ResMgr skin;
    ASSERT_TRUE(skin.Load(path.c_str()));
    using testing::HasSubstr;
    EXPECT_THAT(find_slips(skin),
                testing::UnorderedElementsAre(
                    HasSubstr("lost.xml"), HasSubstr("no drawing id"), HasSubstr("IDL_NO"),
                    HasSubstr("no.png"), HasSubstr("IDF_NO"), HasSubstr("no base"),
                    HasSubstr("no known type"), HasSubstr("push"), HasSubstr("IDS_NO"),
                    HasSubstr("no rule"), HasSubstr("IDC_NO")));
    EXPECT_THAT(find_lost_elements(path, skin), testing::ElementsAre(HasSubstr("IDDR_REPLACED")));
    EXPECT_EQ(missing({"IDC_A", "IDC_%d", "IDC_C%d", "IDP_A, x", "IDP_", "IDDR_B"}, ids_of(skin)),
              (Names{"IDC_C%d", "IDDR_B"}));
}

}  // namespace
}  // namespace zntest
