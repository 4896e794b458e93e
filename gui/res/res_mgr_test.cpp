#include "gui/res/res_mgr.h"

#include <gmock/gmock.h>

#include <set>

#include "common/files/fs.h"
#include "gui/res/vocabulary.h"

namespace zn {
namespace {

using testing::ElementsAre;
using Text = std::u16string;

Text text(const char16_t* text) { return text ? text : u"(null)"; }

class Skin : public testing::Test {
 protected:
    Skin() {
        fs_del_dir(u"skin");
        fs_mak_dir(u"skin\\lang");
        put(u"profile.xml",
            uR"(<profile>
            <oem><desc file="oem.xml"/></oem>
            <res_path><img path="img"/><lng path="lang"/></res_path>
            <language><desc file="languages.xml"/></language>
            <res_base><item file="base.xml"/></res_base>
            <res_file><item file="main.xml"/></res_file></profile>)");
        put(u"oem.xml", uR"(<oem name="kro"><param a="1" b="2"/><param a="3"/></oem>)");
        put(u"languages.xml",
            uR"(<language primary="English"><item name="German" file="de.xml"/>
            <item name="English" file="en.xml"/><item name="Lost" file="lost.xml"/></language>)");
        put(u"lang\\en.xml",
            uR"(<string_table id="A" lang="english"><string id="IDS_A" value="no"/></string_table>
            <string_table id="B" lang="English"><string id="IDS_A" value="one\r\ntwo"/></string_table>)");
        put(u"lang\\de.xml",
            uR"(<string_table id="C" lang="German"><string id="IDS_A" value="eins"/></string_table>)");
        put(u"base.xml", u"");
        put(u"main.xml", u"");
    }

    static void put(const Text& name, const Text& content, const Text& end = u"</znres>") {
        const Text file =
            u"\xFEFF<?xml version=\"1.0\" encoding=\"UNICODE\"?><znres>" + content + end;
        ASSERT_TRUE(fs_replace_file((u"skin\\" + name).c_str(), file.data(), file.size() * 2));
    }

    int load() { return skin_.Load(u"skin\\profile.xml"); }

    ResMgr skin_;
};

TEST_F(Skin, ReadsElementsAndFindsThemWhateverTheirCase) {
    const tagRES_ID types[] = {{u"button", 7}, {}};
    const tagRES_CTRL_STYLE styles[] = {{u"push", 7, 1}, {u"sort", 8, 2}, {u"border", 0, 4}, {}};
    AddCtrlTypeMapping(types);
    AddCtrlStyleMapping(styles);
    put(u"main.xml",
        uR"(
        <frame_table id="F"><frame id="IDFRM_A">
          <dock_split id="S"><dock id="D" side="left|workspace" size="250, 100"/></dock_split>
          <panel id="IDP_A"><control id="IDC_TWICE"/>
            <panel id="IDP_INNER"><control id="IDC_DEEP"/></panel></panel></frame></frame_table>
        <panel_table id="P"><panel id="IDP_B"><panel id="IDP_C">
          <control id="IDC_TWICE" type="button" push="TRUE" sort="true" border="true" visible="false">
            <polygon rgn="0,0 10,0 10"/></control></panel></panel></panel_table>
        <image_table id="I"><rszimage id="IDB_A" path="a.png" horz="4, 8"/></image_table>
        <grad_table id="G"><grad id="IDG_A" color="#FF0000 #0000FF" direct="ltdiag"/></grad_table>)");
    ASSERT_EQ(load(), 1);

    const ResDock* dock =
        skin_.GetFrame(u"idfrm_a")->GetChildDockSplitList()[0]->GetChildDockList()[0];
    EXPECT_EQ(dock->GetSide(), 0x10000001u);
    EXPECT_EQ(dock->GetPanelSize().height.value, 250);
    EXPECT_TRUE(skin_.GetPanel(u"IDP_INNER"));
    EXPECT_FALSE(skin_.GetControl(u"IDC_DEEP"));
    EXPECT_FALSE(skin_.GetPanel(u"IDC_TWICE"));
    const ResControl* button = skin_.GetControl(u"IDC_TWICE");
    EXPECT_EQ(button->GetStyle(), 0x40000005u);
    EXPECT_THAT(button->GetPolygonList()[0]->GetRgnPoint(),
                ElementsAre(POINT{0, 0}, POINT{10, 0}, POINT{10, 0}));
    const ResImage* image = skin_.GetImage(u"IDB_A");
    EXPECT_TRUE(image->IsRszImg());
    EXPECT_EQ(text(image->GetFilePath()), u"C:\\zorvane\\skin\\img\\a.png");
    EXPECT_THAT(image->GetHorzPoint(), ElementsAre(4, 8, 0, 0));
    EXPECT_THAT(skin_.GetGradation(u"IDG_A")->GetColor(), ElementsAre(0xFF, 0xFF0000));
    EXPECT_EQ(text(skin_.GetParam(u"a")) + text(skin_.GetParam(u"b")), u"32");
}

TEST_F(Skin, ElementsInheritWhatTheyLack) {
    put(u"base.xml",
        uR"(<panel_table id="B">
        <panel id="ROOT" font="root" drid="root">
          <control id="BUTTON" font="bold"/><control id="ONE" base="BUTTON"/><control id="GONE"/><control/></panel>
        <panel id="MIDDLE" base="root" drid="middle"/>
        <panel id="HEN" base="EGG"/><panel id="EGG" base="HEN" font="egg"/></panel_table>)");
    put(u"main.xml",
        uR"(<panel_table id="P">
        <panel id="IDP_A" base="MIDDLE" font=""><control id="OWN"/><control id="gone" unused="TRUE"/></panel>
        <panel id="IDP_B"><control id="IDC_B" base="ONE"/><control id="IDC_C" base="NOTHING"/></panel>
        <panel id="IDP_C" base="HEN"/></panel_table>)");
    ASSERT_EQ(load(), 1);

    const ResPanel* panel = skin_.GetPanel(u"IDP_A");
    EXPECT_EQ(text(panel->GetFontId()) + text(panel->GetDrId()), u"rootmiddle");
    std::vector<Text> ids;
    for (const ResControl* control : panel->GetChildCtrlList()) ids.push_back(control->GetId());
    EXPECT_THAT(ids, ElementsAre(u"OWN", u"BUTTON", u"ONE"));
    EXPECT_EQ(text(skin_.GetControl(u"IDC_B")->GetFontId()), u"bold");
    EXPECT_EQ(text(skin_.GetPanel(u"IDP_C")->GetFontId()), u"egg");
    EXPECT_THAT(skin_.unknown_bases(), ElementsAre(u"NOTHING"));
}

TEST_F(Skin, TheLanguageChangesAndIsRemembered) {
    ASSERT_EQ(load(), 1);
    EXPECT_EQ(text(skin_.GetString(u"IDS_A")->GetValue()), u"one\ntwo");
    EXPECT_EQ(text(skin_.GetLangName(0)), u"English");
    for (const char16_t* refused : {u"English", u"Lost", u"Klingon"})
        EXPECT_EQ(skin_.ChangeResLang(refused), 0);
    EXPECT_TRUE(skin_.GetString(u"IDS_A"));

    ASSERT_EQ(skin_.ChangeResLang(u"German"), 1);
    EXPECT_EQ(text(skin_.GetString(u"IDS_A")->GetValue()), u"eins");
    const char16_t* name;
    const ResWrap* element;
    ASSERT_TRUE(StrId(Id(u"IDS_A"), name, element));
    EXPECT_EQ(element, nullptr);  // the English element has ended
    ResMgr next;
    next.Load(u"skin\\profile.xml");
    EXPECT_EQ(text(next.GetCurLang()), u"German");
    next.ChangeResLang(u"English");
}

TEST_F(Skin, TellsWhichFilesItCouldNotRead) {
    EXPECT_EQ(skin_.Load(u"skin\\main.xml"), 0);
    EXPECT_EQ(skin_.Load(u"skin\\main.xml"), 0);
    put(u"main.xml", u"<panel_table id=\"P\">", u"");
    fs_del_file(u"skin\\oem.xml");
    EXPECT_EQ(load(), 1);
    EXPECT_THAT(skin_.unread_files(),
                ElementsAre(u"C:\\zorvane\\skin\\oem.xml", u"C:\\zorvane\\skin\\main.xml"));
}

TEST(Rules, ReadAsFarAsTheyUnderstand) {
    const struct {
        const char16_t* text;
        int result;
        ResRcRule rule;
    } cases[] = {
        {nullptr, 1, {}},
        {u"10 * 200! 20", 1, {1, {0, 10}, {kResCentre, 0}, {kResFixed, 200}, {0, 20}}},
        {u"!10@',20#,5%,7/",
         1,
         {1,
          {kResOpposite | kResSnap, 10},
          {kResMargin, 20},
          {kResRatio, 5},
          {kResExtentRatio, 7}}},
        {u"1,-2", 0, {0, {0, 1}, {}, {}, {}}},
        {u"99999999999 2 3 4 5", 0, {0, {0, 0xFFFFF}, {0, 2}, {0, 3}, {0, 4}}},
    };
    for (const auto& [text, result, wanted] : cases) {
        ResRcRule rule;
        EXPECT_EQ(Str2ResRcRule(text, &rule), result);
        EXPECT_EQ(rule, wanted);
    }
    ResSzRule size;
    EXPECT_EQ(Str2ResSzRule(u"%20%;30", &size), 0);
    EXPECT_EQ(size, (ResSzRule{{kResRatio, 20}, {}}));
}

TEST(Ids, NumbersThatAreGivenBackComeAgainButNeverAName) {
    const uint32_t named = Id(u"IDC_NAMED");
    EXPECT_NE(Id(u"idc_named"), named);
    FreeGenId(named);
    std::set<uint32_t> seen;
    for (int i = 0; i < 100000; ++i) FreeGenId(*seen.insert(GetGenId()).first);
    EXPECT_LT(seen.size(), 1000u);
    EXPECT_FALSE(seen.contains(named));
}

}  // namespace
}  // namespace zn
