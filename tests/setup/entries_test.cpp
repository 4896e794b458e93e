// The pages with a list of entries: monitors, mails, tills, receipt formats.
#include <gmock/gmock.h>

#include "common/time/utime.h"
#include "config/records/devices.h"
#include "config/records/network.h"
#include "config/rules.h"
#include "programs/setup/events/mail_grp_mng_panel.h"
#include "programs/setup/events/mail_recv_mng_panel.h"
#include "tests/setup/attendant.h"
#include "tests/setup/page_aid.h"

namespace zn {
namespace {

void type(PageHost& host, const std::string& edit, const std::string& text) {
    host.user.click(edit);
    host.user.key("Ctrl+A");
    host.user.type(text);
}

void click_row(PageHost& host, const std::string& list, int row) {
    host.user.click(list, platform::POINT{60, 36 + 24 * row});
}

cfgSET_EMG_MONITOR three_monitors() {
    cfgSET_EMG_MONITOR monitors;
    for (const char16_t* const name : {u" Guard; \"A|B\" &#34; &\u00FC ", u"MONITOR1", u"Office"}) {
        cfgSET_EMG_MONITOR_ITEM monitor;
        monitor.szItemName = name;
        monitor.szEmgcAddr = u"192.168.100.200";
        monitor.uEmgcPort = 12005;
        monitor.uDwellTime = 90;
        monitor.btNotiItemType = 1;
        monitor.cbMotion = 0b100;
        monitors.items.push_back(monitor);
    }
    return monitors;
}

constexpr char kMonitors[] = "IDC_EMGCMON_LIST_LISTCTRL", kMonitorName[] = "IDC_EMGCMON_NAME_EDIT";

TEST(EntryPages, WhatWasTypedCountsWithoutAButtonAndWhatIsWrongKeepsThePage) {
    PageHost host(u"IDP_NET_EMGMON");
    host.give(three_monitors());
    for (const int row : {1, 2, 0}) click_row(host, kMonitors, row);
    keep_picture(host, "emergency-monitors.png");
    EXPECT_EQ(host.leave(), 1) << "after a mere look";

    type(host, kMonitorName, "Monitor1");
    host.page().OnCameraUse();
    EXPECT_EQ(host.leave(), 0);
    EXPECT_EQ(host.told(), "This name is taken.\n");
    {
        const Attendant refused(host.user, "IDP_MSGBOX", [&] { host.user.key("Enter"); });
        click_row(host, kMonitors, 2);
    }
    EXPECT_EQ(host.user.text(kMonitorName), "Monitor1") << "it stays in sight";
    type(host, kMonitorName, "Night guard");
    click_row(host, kMonitors, 2);
    EXPECT_EQ(host.user.text(kMonitorName), "Office");

    type(host, "IDC_EMGCMON_PORT_EDIT", "70000");
    EXPECT_EQ(host.leave(), 0);
    EXPECT_EQ(host.told(), "Type a port from 1 to 65535.\n");
    type(host, "IDC_EMGCMON_PORT_EDIT", "4464");
    EXPECT_EQ(host.leave(IDYES), 1);
    const auto saved = host.saved<cfgSET_EMG_MONITOR>();
    EXPECT_EQ(saved.items[0].szItemName, u"Night guard");
    EXPECT_EQ(saved.items[2].uEmgcPort, 4464u);
}

TEST(EntryPages, AddsBesideASelectedEntryAndSelectsWhatFollowsADeletedOne) {
    PageHost host(u"IDP_NET_EMGMON");
    host.give(three_monitors());
    click_row(host, kMonitors, 1);
    type(host, kMonitorName, "Night guard");
    host.user.click("IDC_EMGCMON_ADD_BTN");
    click_row(host, kMonitors, 1);
    EXPECT_EQ(host.user.text(kMonitorName), "MONITOR1");
    const zntest::Meanwhile meanwhile([&] { host.user.click("IDC_MSGBOX_1"); });
    host.page().SendMsg(WM_COMMAND, Id(u"IDC_EMGCMON_DEL_BTN"), 0);
    EXPECT_EQ(host.user.text(kMonitorName), "Office");
    EXPECT_EQ(host.leave(IDYES), 1);
    const auto saved = host.saved<cfgSET_EMG_MONITOR>();
    ASSERT_EQ(saved.items.size(), 3);
    EXPECT_EQ(saved.items[1].szItemName, u"Office");
    EXPECT_EQ(saved.items[2].szItemName, u"Night guard");
}

cfgSET_EMAIL_GROUPLIST some_groups() {
    cfgSET_EMAIL_GROUP staff;
    staff.szName = u"Staff";
    staff.members = {{.szName = u"Ann", .szAddr = u"ann@shop.example"}};
    return {.uVer = 0, .items = {staff}};
}
cfgSET_EMAIL_USERLIST some_users() {
    return {.uVer = 0,
            .items = {{.szName = u"Ann", .szAddr = u"ann@shop.example"},
                      {.szName = u"Ben", .szAddr = u"ben@shop.example"}}};
}

TEST(MailPage, NeedsWhatAMailNeeds) {
    PageHost host(u"IDP_NET_NTF");
    host.give(cfgSET_EMAIL{});
    host.give(some_groups());
    EXPECT_FALSE(host.user.enabled("IDC_EVTMAIL_GROUPMNG")) << "before the address book is there";
    host.give(some_users());
    type(host, "IDC_EVTMAIL_SUBJECT_EDIT", "Somebody");
    EXPECT_EQ(host.leave(IDNO), 0) << "its owner would believe that he gets mails";
    EXPECT_THAT(host.told(), testing::HasSubstr("Type the name that stands in the list."));
    type(host, "IDC_EVTMAIL_LISTNAME_EDIT", "Back door");
    EXPECT_EQ(host.leave(IDNO), 0);
    EXPECT_THAT(host.told(), testing::HasSubstr("Choose who gets the mail."));
    type(host, "IDC_EVTMAIL_TO_EDIT", "[Staff], Ben");
    type(host, "IDC_EVTMAIL_SUBJECT_EDIT", "Somebody is there");
    type(host, "IDC_EVTMAIL_NAME_EDIT", "Shop recorder");
    type(host, "IDC_EVTMAIL_ADDR_EDIT", "recorder@shop.example");
    type(host, "IDC_EVTMAIL_SERVER_EDIT", "mail.shop.example");
    host.user.click("IDC_EVTMAIL_EVENT_RADIO");
    host.user.click("IDC_EVTMAIL_MDCAM_CAMSEL", platform::POINT{10, 18});
    type(host, "IDC_EVTMAIL_CC_EDIT", "ann@shop.example ben@shop.example");
    EXPECT_EQ(host.leave(IDNO), 0);
    EXPECT_THAT(host.told(), testing::HasSubstr("no mail address"));
    type(host, "IDC_EVTMAIL_CC_EDIT", "Anne; boss@shop.example");
    EXPECT_EQ(host.leave(IDNO), 0);
    EXPECT_THAT(host.told(), testing::HasSubstr("nobody in the address book: Anne"));
    host.user.key("Ctrl+A");
    host.user.key("Delete");

    const zntest::Meanwhile renaming([&] {
        click_row(host, "IDC_MAILGRP_USER_LIST", 1);
        type(host, "IDC_MAILGRP_NAME_EDIT", "Benny");
        host.user.click("IDC_MAILGRP_USER_EDT_BTN");
        host.user.click("IDC_OK");
    });
    host.page().SendMsg(WM_COMMAND, Id(u"IDC_EVTMAIL_GROUPMNG"), 0);
    EXPECT_EQ(host.user.text("IDC_EVTMAIL_TO_EDIT"), "[Staff], Benny");
    keep_picture(host, "e-mail.png");
    EXPECT_EQ(host.leave(IDYES), 1);
    const auto saved = host.saved<cfgSET_EMAIL>();
    ASSERT_EQ(saved.items.size(), 1);
    EXPECT_EQ(saved.items[0].btNotiItemType, 1);
    EXPECT_EQ(saved.items[0].cbMotion, 1u);
    EXPECT_EQ(mail_receivers(saved.items[0].szRecvIds.c_str(), some_groups(),
                             host.saved<cfgSET_EMAIL_USERLIST>())
                  .size(),
              2u);

    BoxReader box(host);
    const zntest::Meanwhile deleting([&] {
        click_row(host, "IDC_MAILGRP_USER_LIST", 1);
        host.user.click("IDC_MAILGRP_USER_DEL_BTN");
        host.user.click("IDC_OK");
    });
    host.page().SendMsg(WM_COMMAND, Id(u"IDC_EVTMAIL_GROUPMNG"), 0);
    EXPECT_THAT(box.told(), testing::HasSubstr("nobody in the address book: Benny"));
}

// A user who has pressed Add for the first entry may forget to press it for the second, or may
// correct the first entry.
TEST(EntryPages, WhatIsTypedOverAnAddedEntryIsTheNextOneOrACorrection) {
    PageHost host(u"IDP_NET_EMGMON");
    host.give(cfgSET_EMG_MONITOR{});
    type(host, "IDC_EMGCMON_ADDR_EDIT", "192.168.0.9");
    choose_item(host, "IDC_EMGCMON_TRSTIMES_COMBO", "Down");
    type(host, kMonitorName, "Guard");
    host.user.click("IDC_EMGCMON_ADD_BTN");
    type(host, kMonitorName, "Office");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saved<cfgSET_EMG_MONITOR>().items.size(), 2);

    type(host, kMonitorName, "Bcak door");
    host.user.click("IDC_EMGCMON_ADD_BTN");
    type(host, kMonitorName, "Back door");
    {
        const Attendant asked(host.user, "IDP_MSGBOX", [&] { host.user.click("IDC_MSGBOX_2"); });
        click_row(host, kMonitors, 0);
    }
    EXPECT_EQ(host.leave(IDYES), 1);
    const auto saved = host.saved<cfgSET_EMG_MONITOR>();
    ASSERT_EQ(saved.items.size(), 3);
    EXPECT_EQ(saved.items[2].szItemName, u"Back door");
}

TEST(MailPopups, ChooseReceiversAndKeepTheAddressBook) {
    PageHost host(u"IDP_NET_NTF");
    MailRecvMngPanel receivers(some_groups(), some_users(), u"boss@shop.example", u"");
    const zntest::Meanwhile choosing([&] {
        click_row(host, "IDC_MAILRECV_BOOK_LIST", 0);
        host.user.click("IDC_MAILRECV_TO_ADD_BTN");
        click_row(host, "IDC_MAILRECV_BOOK_LIST", 2);
        host.user.click("IDC_MAILRECV_CC_ADD_BTN");
        keep_picture(host, "mail-receivers.png");
        host.user.click("IDC_OK");
    });
    EXPECT_EQ(receivers.DoModal(), IDOK);
    EXPECT_EQ(receivers.receivers(), u"boss@shop.example, [Staff]");
    EXPECT_EQ(receivers.copies(), u"Ben");

    MailGrpMngPanel book(some_groups(), some_users());
    const zntest::Meanwhile keeping([&] {
        click_row(host, "IDC_MAILGRP_USER_LIST", 1);
        host.user.click("IDC_MAILGRP_MEMBER_ADD_BTN");
        keep_picture(host, "address-book.png");
        type(host, "IDC_MAILGRP_ADDR_EDIT", "ben@home.example");
        host.user.click("IDC_MAILGRP_USER_EDT_BTN");
        type(host, "IDC_MAILGRP_NAME_EDIT", "Dr. Bob, jr.");
        const zntest::Meanwhile refused([&] {
            EXPECT_EQ(host.user.describe("IDP_MSGBOX"),
                      "A name cannot hold a comma, a bracket or an @: Dr. Bob, jr.");
            host.user.click("IDC_MSGBOX_1");
        });
        book.SendMsg(WM_COMMAND, Id(u"IDC_MAILGRP_USER_ADD_BTN"), 0);
        type(host, "IDC_MAILGRP_GROUP_EDIT", "Night");
        host.user.click("IDC_MAILGRP_GROUP_ADD_BTN");
        type(host, "IDC_MAILGRP_NAME_EDIT", "Benny");  // taken over without a button
        host.user.key("Enter");
    });
    EXPECT_EQ(book.DoModal(), IDOK);
    ASSERT_EQ(book.groups().items[0].members.size(), 2);
    EXPECT_EQ(book.groups().items[0].members[1].szAddr, u"ben@home.example");
    EXPECT_EQ(book.groups().items[0].members[1].szName, u"Benny");
    EXPECT_EQ(book.users().items.size(), 2);
}

TEST(ReceiptFormatsPage, KeepsTheOrderOfTheDateWithAnotherSign) {
    PageHost host(u"IDP_ADD_POSTLK");
    cfgSET_POS_FORMAT_ITEM format;
    format.szPosFormatModel = u"Main receipt";
    format.szKey_STrans = u"WELCOME", format.szKey_ETrans = u"THANK YOU";
    format.szDate = u"MM/DD/YYYY", format.szTime = u"hh:mm:ss";
    host.give(cfgSET_POS_FORMAT_LIST{.uVer = 0, .items = {format}});
    host.give(
        cfgSET_POS_SETTING_LIST{.uVer = 0, .uDBAlloc = 0, .items = {{.szPosFormat = u"BAKERY"}}});
    EXPECT_EQ(host.user.text("IDC_POSTLK_TIME_COMBO"), "hh:mm:ss");
    keep_picture(host, "receipt-formats.png");
    EXPECT_EQ(host.leave(), 1);
    host.user.click("IDC_POSDATE_DELIMIT_CMB");
    for (int i = 0; i < 2; ++i) host.user.key("Down");
    host.user.key("Enter");
    EXPECT_EQ(host.user.text("IDC_POSTLK_DATE_COMBO"), "MM-DD-YYYY");
    type(host, "IDC_POSTLK_DEVICE_EDT", "Bakery");
    host.press("IDC_POSTLK_APPLY_BTN");
    EXPECT_EQ(host.told(), "A format keeps its name, because tills refer to it.\n");
    EXPECT_EQ(host.leave(IDYES), 1) << "another name is another format";
    host.press("IDC_POSTLK_DEL_BTN");
    EXPECT_THAT(host.told(), testing::HasSubstr("A till uses this format."));
    const auto saved = host.saved<cfgSET_POS_FORMAT_LIST>();
    ASSERT_EQ(saved.items.size(), 2);
    EXPECT_EQ(saved.items[0].szPosFormatModel, u"Main receipt");
    EXPECT_EQ(saved.items[1].szDate, u"MM-DD-YYYY");
}

TEST(TillsPage, KeepsAPortThatIsUnpluggedAndAddsNoneWithoutOne) {
    PageHost host(u"IDP_ADD_POS");
    cfgSET_POS_SETTING till;
    till.szPosModel = u"Till at the door";
    till.szPosFormat = u"Main receipt";
    till.uPort = 7, till.uBaudRate = 115200, till.uDatabit = 8;
    till.bUse = 1, till.uDispTime = 3, till.uWaitTime = 5, till.cbDispCam = 0b11;
    host.give(cfgSET_POS_SETTING_LIST{.uVer = 0, .uDBAlloc = 0, .items = {till}});
    host.give_the_rest();
    keep_picture(host, "tills.png");
    EXPECT_FALSE(host.user.enabled("IDC_POS_ADD_BTN"));
    EXPECT_EQ(host.leave(), 1);
    host.user.click("IDC_POS_LINKCAM_COMBO");
    for (const char* const key : {"Escape", "Down", "Escape"}) host.user.key(key);
    EXPECT_EQ(host.leave(), 1) << "no camera was chosen";
    host.user.click("IDC_POS_LINKCAM_COMBO");
    host.user.key("Down");
    host.user.key("Enter");
    EXPECT_EQ(host.user.describe("IDC_POS_OSD_CAM"), "2");
    EXPECT_EQ(host.leave(IDYES), 1);
    const auto saved = host.saved<cfgSET_POS_SETTING_LIST>().items[0];
    EXPECT_EQ(std::tuple(saved.uPort, saved.uBaudRate, saved.uLinkCam), std::tuple(7, 115200u, 1));
    EXPECT_EQ(saved.szPosFormat, u"Main receipt");

    host.user.click("IDC_POS_AVAIL_LIST", platform::POINT{60, 120});  // below the last till
    type(host, "IDC_POS_DEVICE", "Till in the yard");
    const size_t saves = host.saves.size();
    EXPECT_EQ(host.leave(IDYES), 1) << "without it";
    EXPECT_THAT(host.told(), testing::HasSubstr("A till needs a serial port"));
    EXPECT_EQ(host.saves.size(), saves);
}

}  // namespace
}  // namespace zn
