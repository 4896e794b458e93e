#include "config/records/join.h"

#include <gmock/gmock.h>

#include "config/records/cameras.h"
#include "config/records/network.h"
#include "config/records/schedules.h"

namespace zn {
namespace {

using testing::ElementsAre;

TEST(JoinedRecords, KeepWhatBothHaveChanged) {
    const cfgSET_CAMERA before = {.items = {{.szName = u"Door"}, {.szName = u"Till"}, {}}};
    cfgSET_CAMERA mine = before, theirs = before;
    mine.items[0].szName = u"Front door";
    mine.items[1].szName = u"Mine";
    theirs.items[0].bCovert = 1;
    theirs.items[1].szName = u"Theirs";
    theirs.items[2].szName = u"Yard";
    const cfgSET_CAMERA all = joined(before, mine, theirs);
    EXPECT_EQ(all.items[0].szName, u"Front door");
    EXPECT_TRUE(all.items[0].bCovert);
    EXPECT_EQ(all.items[1].szName, u"Mine");
    EXPECT_EQ(all.items[2].szName, u"Yard");
    EXPECT_TRUE(joined(before, before, theirs) == theirs);
    EXPECT_TRUE(joined(before, mine, before) == mine);
}

TEST(JoinedRecords, KeepEachHourOfASchedule) {
    const cfgSET_CAMSCHD before = {.items = {{}, {}}};
    cfgSET_CAMSCHD mine = before, theirs = before;
    mine.items[1].uIdx[6] = kRecordMotion;
    theirs.items[1].uIdx[7] = kRecordAlarm;
    const cfgSET_CAMSCHD all = joined(before, mine, theirs);
    EXPECT_EQ(all.items[1].uIdx[6], kRecordMotion);
    EXPECT_EQ(all.items[1].uIdx[7], kRecordAlarm);
}

TEST(JoinedRecords, KeepWhatBothHaveAddedAndLackWhatEitherHasTakenOut) {
    const auto list = [](std::initializer_list<const char16_t*> names) {
        cfgSET_EMAIL_USERLIST users;
        for (const char16_t* const name : names) users.items.push_back({.szName = name});
        return users;
    };
    const auto names = [](const cfgSET_EMAIL_USERLIST& users) {
        std::vector<std::u16string> names;
        for (const cfgSET_EMAIL_USER& user : users.items) names.push_back(user.szName.c_str());
        return names;
    };
    const cfgSET_EMAIL_USERLIST before = list({u"Ann", u"Ben", u"Cid"});
    EXPECT_THAT(names(joined(before, list({u"Ann", u"Ben", u"Cid", u"Mine"}),
                             list({u"Ann", u"Cid", u"Theirs"}))),
                ElementsAre(u"Ann", u"Cid", u"Mine", u"Theirs"));
    EXPECT_THAT(names(joined(before, list({}), list({u"Ann", u"Ben", u"Cid", u"Theirs"}))),
                ElementsAre(u"Theirs"));
}

TEST(JoinedRecords, KeepEntriesApartThatHaveMovedUp) {
    const auto entry = [](const char16_t* name, utime start) {
        return cfgSET_BACKSCHD_ITEM{.szBackListName = name, .utStartTime = start};
    };
    const cfgSET_BACKSCHD before = {.items = {entry(u"Door", 1), entry(u"Till", 1)}};
    const cfgSET_BACKSCHD replaced = {.items = {entry(u"Till", 1), entry(u"Yard", 1)}};
    const cfgSET_BACKSCHD moved = {.items = {entry(u"Door", 5), entry(u"Till", 1)}};
    EXPECT_TRUE(joined(before, replaced, moved).items ==
                SetupList({entry(u"Till", 1), entry(u"Yard", 1), entry(u"Door", 5)}));
    EXPECT_TRUE(joined(before, moved, replaced).items ==
                SetupList({entry(u"Door", 5), entry(u"Till", 1), entry(u"Yard", 1)}));
}

}  // namespace
}  // namespace zn
