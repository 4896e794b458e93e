#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "common/text/address_text.h"
#include "common/time/utime.h"
#include "config/records/events.h"
#include "config/records/system.h"
#include "platform/text/utf.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/scheduling/event_types.h"
#include "server/engine/workers/log_workers.h"
#include "server/engine/workers/mail_notifier.h"
#include "server/engine/workers/reboot_worker.h"
#include "services/mail/test_server.h"
#include "services/system/net_settings.h"

namespace zn {
namespace {

using testing::HasSubstr;
using testing::Not;
using zntest::MailServer;

utime at(uint16_t year, uint16_t month, uint16_t day, uint16_t hour) {
    const SYSTEMTIME date{year, month, 0, day, hour, 0, 0, 0};
    utime time = 0;
    stmtoutime(&date, nullptr, &time, 0);
    return time;
}

// The settings have one mail. It is sent for motion at camera 3 or, without `own_choice`, for the
// only emergency, alarm input 2.
class MailNotifierTest : public testing::Test {
 protected:
    void Start(const MailServer& server, bool own_choice = true) {
        settings.LoadAll();
        settings.Set(cfgSET_EMAIL_GROUPLIST{
            .items = {{.szName = u"Staff", .members = {{u"Bo", u"bo@x"}, {u"Cy", u"cy@x"}}}}});
        settings.Set(cfgSET_EMGC{.bAlmIn = 1 << 1});
        settings.Set(cfgSET_EMAIL{.items = {{.szRecvIds = u"0",
                                             .szCCIds = u"[Staff]",
                                             .szSubject = u"Shop %d",
                                             .szSenderEmail = u"dvr@shop",
                                             .szSenderServer = u"127.0.0.1",
                                             .btNotiItemType = own_choice,
                                             .cbMotion = 1 << 2}}});
        log.AddListener([this](LogLevel, LogType, const std::u16string& text) {
            if (!std::exchange(has_logged, true)) logged.set_value(text);
        });
        notifier.emplace(settings, log, server.port, 1).UpdateThrMailNoti();
    }

    ServerSettings settings;
    bool has_logged = false;
    std::promise<std::u16string> logged;
    ServerLog log;
    std::optional<MailNotifier> notifier;
};

TEST_F(MailNotifierTest, OnlyTheChosenEventIsMailedAndOnce) {
    MailServer server;
    Start(server);
    utime time;
    localutime_to_utime(at(2024, 3, 9, 7), time);
    EXPECT_EQ(notifier->AddMailEvent({kEventAlarmIn, 1, time}), 1);
    EXPECT_EQ(notifier->AddMailEvent({kEventMotion, 2, time}), 1);
    EXPECT_EQ(notifier->AddMailEvent({kEventMotion, 2, time + 1}), 0);
    const std::string heard = server.heard();
    EXPECT_THAT(heard, HasSubstr(">\r\nRCPT TO: <bo@x>\r\nRCPT TO: <cy@x>\r\nDATA"));
    EXPECT_THAT(
        heard,
        HasSubstr("Camera 3\r\nEvent Type : Motion detected\r\nDate/Time : 2024/03/09 07:00:00"));
    EXPECT_EQ(logged.get_future().get(), u"e-mail notify success - Shop %d(3)");
}

TEST_F(MailNotifierTest, AMailNamesTheAddressThatThePcHasNow) {
    uint32_t address;
    if (!GetNetAddrFromSys(address) || !address) GTEST_SKIP() << "no network";
    char16_t now[16];
    ipv4toaddr(now, std::size(now), address);
    MailServer server;
    Start(server);
    settings.Set(cfgSET_NETINFO{.uIP = 0x01020304});
    notifier->AddMailEvent({kEventMotion, 2, 1});
    EXPECT_THAT(server.heard(), HasSubstr("Server : " + platform::to_utf8(now) + '('));
}

TEST(MailPause, GrowsWhileTroubleComesBackEachMinute) {
    MailPause pause;
    std::vector<int64_t> sent;
    for (int64_t minute = 5; minute < 245; minute++) {
        if (pause.MayGo(minute * kMinute)) sent.push_back(minute);
    }
    EXPECT_THAT(sent, testing::ElementsAre(5, 6, 8, 12, 20, 36, 68, 128, 188));
    EXPECT_TRUE(pause.MayGo(400 * kMinute));
    EXPECT_TRUE(pause.MayGo(401 * kMinute));
}

TEST_F(MailNotifierTest, ACameraThatComesAndGoesMakesFewMailsAndItsLastLossIsTold) {
    constexpr int64_t kLong = kHour, kShort = 3 * kMinute;
    for (const int64_t pause : {kLong, kShort}) {
        std::optional<MailServer> server(std::in_place);
        Start(*server);
        cfgSET_EMAIL mails = *settings.Get<cfgSET_EMAIL>();
        mails.items[0].cbVloss = 1 << 2;
        settings.Set(mails);
        notifier.emplace(settings, log, server->port, 1, pause).UpdateThrMailNoti();
        notifier->AddMailEvent({kEventVideoLoss, 2, 1});
        EXPECT_THAT(server->heard(), HasSubstr("No picture"));
        const uint16_t port = server->port;
        server.reset();
        MailServer next({}, INADDR_LOOPBACK, port);
        notifier->AddMailEvent({kEventVideoLoss, 2, 2});
        if (pause == kLong) notifier->AddMailEvent({kEventMotion, 2, 3});
        EXPECT_THAT(next.heard(), HasSubstr(pause == kLong ? "Motion detected" : "No picture"));
    }
}

TEST_F(MailNotifierTest, NamesTheReceiverWhomTheServerRefuses) {
    MailServer server(zntest::Replies{{"RCPT TO: <bo@x>", "550 who?\r\n"}});
    Start(server);
    notifier->AddMailEvent({kEventMotion, 2, 1});
    EXPECT_EQ(logged.get_future().get(), u"e-mail notify failure - Shop %d(3), bo@x: 550 who? ");
}

TEST_F(MailNotifierTest, NamesTheReceiverWhoIsNotInTheAddressBook) {
    MailServer server;
    Start(server);
    cfgSET_EMAIL mails = *settings.Get<cfgSET_EMAIL>();
    mails.items[0].szCCIds = u"Anne; cy@x";
    settings.Set(mails);
    notifier->UpdateThrMailNoti();
    notifier->AddMailEvent({kEventMotion, 2, 1});
    EXPECT_THAT(server.heard(), HasSubstr(">\r\nRCPT TO: <cy@x>\r\nDATA"));
    EXPECT_EQ(logged.get_future().get(),
              u"e-mail notify failure - Shop %d(3), no mail address, and nobody in the address "
              u"book: Anne");
}

TEST_F(MailNotifierTest, AReceiverWhomTheServerPutsOffGetsTheMailLaterAndNobodyGetsItTwice) {
    std::optional<MailServer> server(zntest::Replies{{"RCPT TO: <bo@x>", "450 later\r\n"}});
    Start(*server);
    notifier->AddMailEvent({kEventMotion, 2, 1});
    EXPECT_THAT(server->heard(), HasSubstr("RCPT TO: <cy@x>\r\nDATA"));
    const uint16_t port = server->port;
    server.reset();
    MailServer later({}, INADDR_LOOPBACK, port);
    const std::string heard = later.heard();
    EXPECT_THAT(heard, HasSubstr(">\r\nRCPT TO: <bo@x>\r\nDATA"));
    EXPECT_THAT(heard, HasSubstr("<cy@x>\r\n"));  // in the header
}

TEST_F(MailNotifierTest, ARefusalForGoodIsNotRepeated) {
    MailServer server(zntest::Replies{{"MAIL", "535 wrong password\r\n"}});
    Start(server);
    notifier->AddMailEvent({kEventMotion, 2, 1});
    EXPECT_EQ(logged.get_future().get(),
              u"e-mail notify failure - Shop %d(3), 535 wrong password ");
}

TEST_F(MailNotifierTest, AServerThatIsAwayGetsItsMailLaterAndHoldsUpNoOther) {
    MailServer server;
    Start(server);
    const uint32_t away = 0x7F400000 + getpid();  // a loopback address of this process
    cfgSET_EMAIL mails = *settings.Get<cfgSET_EMAIL>();
    mails.items.push_back(mails.items[0]);
    mails.items[0].szSenderServer = platform::to_utf16(inet_ntoa({htonl(away)}));
    settings.Set(mails);
    notifier->UpdateThrMailNoti();
    notifier->AddMailEvent({kEventMotion, 2, 1});
    EXPECT_THAT(server.heard(), HasSubstr("Camera 3"));
    EXPECT_EQ(logged.get_future().get(),
              u"e-mail notify delayed - Shop %d(3), Unable to connect to server");
    MailServer back({}, away, server.port);
    EXPECT_THAT(back.heard(), HasSubstr("Camera 3"));
}

TEST_F(MailNotifierTest, WithoutAChoiceEmergenciesAreMailed) {
    MailServer server;
    Start(server, false);
    notifier->AddMailEvent({kEventMotion, 2, 1});
    notifier->AddMailEvent({kEventAlarmIn, 1, 1});
    EXPECT_THAT(server.heard(), HasSubstr("Alarm input 2\r\nEvent Type : Alarm input on"));
}

TEST_F(MailNotifierTest, AFullStoreIsMailedToEverybody) {
    MailServer server;
    Start(server);
    notifier->AddMailEvent({kEventStorage, 100, 1});
    EXPECT_THAT(server.heard(), HasSubstr("Subject: HDD is full.\r\n"));
    EXPECT_EQ(logged.get_future().get(), u"e-mail notify success - HDD is full.(100%)");
}

TEST_F(MailNotifierTest, AServerThatHangsHoldsUpNobody) {
    MailServer server(zntest::Replies{{"DATA", MailServer::kSilence}});
    Start(server);
    notifier->AddMailEvent({kEventStorage, 95, 1});
    server.fell_silent.get_future().wait();
    int taken = 0;
    for (int i = 0; i < 100; i++) taken += notifier->AddMailEvent({kEventStorage, i, 1});
    EXPECT_EQ(taken, 51);
    notifier.reset();
    EXPECT_THAT(server.heard(), Not(HasSubstr("Subject")));
}

TEST(LogCleaner, KeepsTodayAndSoManyDaysBefore) {
    const std::u16string folder = u"C:\\old logs";
    const auto path = [&](const char16_t* name) { return folder + u"\\" + name; };
    const char16_t *old = u"znsvr_2024_03_06.log", *kept = u"znsvr_2024_03_07.log",
                   *other = u"notes.log";
    fs_mak_dir(folder.c_str());
    for (const char16_t* name : {old, kept, other}) fs_replace_file(path(name).c_str(), "x", 1);
    utime now;
    localutime_to_utime(at(2024, 3, 10, 23), now);
    delete_old_logs(folder, 1, now);
    EXPECT_TRUE(fs_is_exist(path(old).c_str()));
    delete_old_logs(folder, 3, now);
    for (const char16_t* name : {old, kept, other})
        EXPECT_EQ(fs_is_exist(path(name).c_str()), name != old);
}

TEST(RebootWorker, TheNextRestart) {
    const struct {
        uint16_t days;
        utime now, due;
    } cases[] = {{1, at(2024, 4, 30, 2), at(2024, 4, 30, 3)},
                 {1, at(2024, 12, 31, 3), at(2025, 1, 1, 3)},
                 {0, at(2024, 4, 30, 4), at(2024, 5, 1, 3)},
                 {3, at(2024, 4, 30, 2), at(2024, 5, 3, 3)},
                 {60, at(2024, 1, 15, 9), at(2024, 3, 15, 3)}};
    for (const auto& [days, now, due] : cases) {
        EXPECT_EQ(next_restart(
                      {.bUseRestart = 1, .uRestartCycle = days, .utRestartTime = 3 * kHour}, now),
                  due);
    }
    EXPECT_EQ(next_restart({.uRestartCycle = 1}, at(2024, 1, 1, 0)), 0);
}

}  // namespace
}  // namespace zn
