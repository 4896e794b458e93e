#include <gmock/gmock.h>

#include <fstream>

#include "app/context/lists/bookmarks.h"
#include "app/context/lists/disp_info.h"
#include "app/context/lists/svr_list.h"
#include "platform/files/paths.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

using testing::ElementsAre;

const std::u16string kAwkward = u"Tür, \"a\" <b> & 'c'";

std::string content(const std::u16string& file) {
    std::ifstream bytes(platform::native_path(file));
    std::string text(std::istreambuf_iterator<char>(bytes), {});
    std::erase(text, '\0');
    return text;
}

void write(const std::u16string& file, std::u16string text) {
    text = u"\xFEFF<?xml version=\"1.0\" encoding=\"UNICODE\"?>" + text;
    std::ofstream(platform::native_path(file))
        .write(reinterpret_cast<const char*>(text.data()), 2 * text.size());
}

TEST(SvrList, KeepsItsRecordersButNoPasswordInTheClear) {
    const SvrData shop{kAwkward, u"Shop.example", 12001, u"anna", u"open sesame", 1, u"7",
                       1,        u"555"};
    SvrList list, read;
    list.AddSvr({u"old", u"shop.example", 12001, {}, {}, 0, {}, 0, {}});
    list.AddSvr({u"yard", u"10.0.0.2", 12000, {}, {}, 0, {}, 0, {}});
    list.AddSvr(shop);
    ASSERT_TRUE(list.SaveToFile(u"svrdata.xml") && list.RemSvr(u"10.0.0.2", 12000));
    ASSERT_TRUE(list.SaveToFile(u"svrdata.xml") && read.LoadFromFile(u"svrdata.xml"));
    EXPECT_THAT(read.GetSvrs(), ElementsAre(shop));
    EXPECT_THAT(content(u"svrdata.xml"), testing::Not(testing::HasSubstr("sesame")));
}

TEST(Bmk, EachRecordersBookmarksStayInOrderAndFollowItsPort) {
    Bmk store, read;
    EXPECT_FALSE(store.AddBmk(u"nowhere", 1));
    store.SetCurKey(1, 12000);
    store.AddBmk(u"other", 5);
    store.SetCurKey(2, 12000);
    for (const utime time : {64'000'000'000'009, 64'000'000'000'001, 64'000'000'000'005}) {
        store.AddBmk(kAwkward.c_str(), time);
    }
    EXPECT_TRUE(store.RemBmk(1) && !store.RemBmk(2));
    store.SetPort({2, 12000}, 13000);
    ASSERT_TRUE(store.SaveToFile(u"bmklist.xml") && read.LoadFromFile(u"bmklist.xml", 1));
    read.SetCurKey(2, 13000);
    EXPECT_THAT(read.GetBmks(), ElementsAre(Bookmark{kAwkward, 64'000'000'000'001},
                                            Bookmark{kAwkward, 64'000'000'000'009}));
    read.SetCurKey(1, 12000);
    EXPECT_THAT(read.GetBmks(), ElementsAre(Bookmark{u"other", 5}));
}

TEST(Lists, EntriesOfThisPCsRecorderSurviveAChangeOfItsPort) {
    write(u"ports.xml",
          u"<proj><znbmk>"
          u"<server ip=\"127.0.0.1\" port=\"12000\"><item name=\"door\" time=\"7\"/></server>"
          u"<server ip=\"127.0.0.1\" port=\"12005\"><item name=\"till\" time=\"5\"/></server>"
          u"</znbmk></proj>");
    Bmk bookmarks;
    ASSERT_TRUE(bookmarks.LoadFromFile(u"ports.xml", 1));
    bookmarks.SetCurKey(kLocalAddress, 12010);
    EXPECT_THAT(bookmarks.GetBmks(), ElementsAre(Bookmark{u"till", 5}, Bookmark{u"door", 7}));

    write(u"views.xml",
          u"<proj><zndisp>"
          u"<svr ip=\"127.0.0.1\" port=\"12000\"><user id=\"anna\"><page div=\"4\"/></user>"
          u"<user id=\"bob\"><page div=\"9\"/></user></svr>"
          u"<svr ip=\"127.0.0.1\" port=\"12005\"><user id=\"anna\"><page div=\"1\"/></user></svr>"
          u"</zndisp></proj>");
    DispInfo views(u"views.xml");
    tagUSER_DISP_INFO anna, bob;
    anna.id = u"anna", bob.id = u"bob";
    ASSERT_TRUE(views.LoadDispInfo({kLocalAddress, 12010}, anna));
    ASSERT_TRUE(views.LoadDispInfo({kLocalAddress, 12010}, bob));
    EXPECT_EQ(anna.div, 1);
    EXPECT_EQ(bob.div, 9);
    anna.div = 16;
    ASSERT_TRUE(views.SaveDispInfo({kLocalAddress, 12010}, anna));
    ASSERT_TRUE(views.LoadDispInfo({kLocalAddress, 12020}, anna));
    EXPECT_EQ(anna.div, 16);
}

TEST(Bmk, AFileThatCannotBeReadIsKeptAside) {
    for (const std::string damaged : {"", "no XML at all", "<proj><znbmk><server ip=\"1"}) {
        const std::u16string file = platform::format(u"damaged%d.xml", damaged.size());
        std::ofstream(platform::native_path(file)) << damaged;
        Bmk store;
        store.LoadFromFile(file.c_str(), 1);
        store.SetCurKey(1, 1);
        store.AddBmk(u"new", 1);
        ASSERT_TRUE(store.SaveToFile(file.c_str()) && store.LoadFromFile(file.c_str(), 1));
        EXPECT_EQ(store.GetBmks().size(), 1u);
        EXPECT_EQ(content(file + u".bad"), damaged);
    }
}

TEST(DispInfo, KeepsOneLayoutForEachUserOfEachRecorder) {
    const struct {
        ipkey key;
        const char16_t *saved_as, *loaded_as;
    } kPlaces[] = {
        {{1, 1}, u"anna", u"ANNA"}, {{1, 1}, u"bob", u"bob"}, {{1, 2}, u"anna", u"anna"}};
    tagUSER_DISP_INFO layout;
    for (const int round : {0, 10}) {
        for (const auto& place : kPlaces) {
            layout.id = place.saved_as;
            layout.div = layout.subpage = layout.cams[63] = round + (&place - kPlaces);
            ASSERT_TRUE(DispInfo().SaveDispInfo(place.key, layout));
        }
    }
    for (const auto& place : kPlaces) {
        tagUSER_DISP_INFO read;
        read.id = place.loaded_as;
        ASSERT_TRUE(DispInfo().LoadDispInfo(place.key, read));
        EXPECT_THAT((std::vector<int>{read.div, read.subpage, read.cams[63]}),
                    testing::Each(10 + (&place - kPlaces)));
        EXPECT_EQ(read.cams[0], -1);
    }
    layout.id = u"bob";
    EXPECT_FALSE(DispInfo().LoadDispInfo({1, 2}, layout));
}

}  // namespace
}  // namespace zn
