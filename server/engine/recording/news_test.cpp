#include "server/engine/recording/lost_pictures.h"

#include <gmock/gmock.h>

#include <future>

#include "common/time/utime.h"
#include "config/records/cameras.h"
#include "config/records/network.h"
#include "platform/text/utf.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/recording/life_sign.h"
#include "server/engine/recording/store_news.h"
#include "server/engine/workers/server_workers.h"

namespace zn {
namespace {

using testing::_;
using testing::ElementsAre;
using testing::HasSubstr;

class RecordingNews : public testing::Test {
 protected:
    RecordingNews() {
        context_.log().events().SetDir(u"C:\\Log");
        context_.log().AddListener([this](LogLevel, LogType, const std::u16string& text) {
            logged_.push_back(platform::to_utf8(text));
        });
    }

    std::vector<std::string> logged_;  // before context_, which may log until it has ended
    DvrSvrCtx context_;
};

TEST_F(RecordingNews, OneLineTellsOfAllCamerasAndWhatIsTooSlow) {
    Recordings recordings(context_);
    context_.settings().Update<cfgSET_CAMERA>(
        [](cfgSET_CAMERA& cameras) { cameras.items[15].szName = u"Door"; });
    LostPictures lost(context_, recordings);
    recordings.CountLost(0, 5, Recordings::kRecordThread);
    recordings.CountLost(15, 2, Recordings::kRecordThread);
    lost.Look();
    recordings.CountLost(1, 1, Recordings::kCaptureThread);
    lost.Look();  // the log gets this loss a minute later
    EXPECT_THAT(logged_,
                ElementsAre("7 captured picture(s) were not recorded. The disk is too slow. "
                            "(Camera 1, Camera 16 (Door))"));
    lost.Tell();
    EXPECT_THAT(logged_.back(), HasSubstr("This PC's processor is too busy. (Camera 2)"));
}

TEST_F(RecordingNews, TellsOnceWhatPreventsRecordingAndWhenThatIsOver) {
    const struct {
        StoreFacts drives;
        const char* told;
    } cases[] = {
        {{.working = u"DE"}, ""},
        {{.working = u"E", .failing = u"D"},
         "Drive D: is gone or cannot be written. Recording goes on on drive E:."},
        {{.failing = u"DE"}, "Drives D:, E: cannot be written. Nothing is recorded."},
        {{.taken = u"D"}, "Another recorder uses drive D:. Nothing is recorded."},
        {{.working = u"D", .stopped = true}, "The drives are full. Nothing is recorded."},
        {{.working = u"D", .system_full = true},
         "Drive C: is full. Make room: no settings can be saved."},
        {{.working = u"D", .clock_jump = 2 * kHour - 1},
         "The clock jumped ahead by 2 h. If it is wrong, set it within 5 minutes."},
        {{.working = u"D", .clock_lag = kDay},
         "The clock is behind the recordings. New ones get wrong times: set it in Setup."},
        {{.working = u"D", .clock_lag = kHour}, "The recorder is in order again."},
    };
    Recordings recordings(context_);
    StoreNews news(context_, recordings);
    for (const auto& [drives, told] : cases) {
        logged_.clear();
        news.Note(drives);
        news.Look();
        news.Look();
        EXPECT_EQ(logged_, *told ? std::vector<std::string>{told} : std::vector<std::string>{});
    }

    news.Note({.working = u"D", .waits_for_clock = true});
    logged_.clear();
    for (int second = 0; second < 9; second++) news.Look();
    EXPECT_THAT(logged_, ElementsAre(HasSubstr("Nothing is recorded until it has caught up.")));

    const auto lose = [&](int seconds) {
        for (; seconds > 0; seconds--) {
            recordings.CountLost(0, 1, Recordings::kRecordThread);
            news.Look();
        }
    };
    // Pictures get lost while the drive is away. When it is back, these losses are not reported as
    // its failure, even if no new picture comes that it could record.
    news.Note({.failing = u"D"});
    lose(9);
    news.Note({.working = u"D"});
    for (int second = 0; second < 9; second++) news.Look();
    EXPECT_EQ(logged_.back(), "The recorder is in order again.");
    logged_.clear();

    // Pictures get lost though the drive is there, as when it hangs.
    lose(9);
    EXPECT_THAT(logged_, ElementsAre(HasSubstr("take no pictures. Nothing is recorded.")));
}

TEST_F(RecordingNews, ADriveThatIsMountedLateMakesNoMail) {
    context_.settings().Set(cfgSET_EMAIL{
        .items = {
            {.szRecvIds = u"bo@x", .szSenderEmail = u"dvr@shop", .szSenderServer = u"127.0.0.1"}}});
    context_.workers().mail.UpdateThrMailNoti();
    std::promise<std::u16string> mailed;  // the log line on the mail, sent or not
    const int listener =
        context_.log().AddListener([&](LogLevel, LogType, const std::u16string& text) {
            if (text.starts_with(u"e-mail")) mailed.set_value(text);
        });
    Recordings recordings(context_);
    StoreNews news(context_, recordings);
    const auto stands = [&](const StoreFacts& drives, int seconds) {
        news.Note(drives);
        while (seconds-- > 0) news.Look();
    };
    stands({.working = u"E", .failing = u"D"}, 50);
    stands({.working = u"DE"}, 50);
    stands({.working = u"D", .failing = u"E"}, 60);
    EXPECT_THAT(platform::to_utf8(mailed.get_future().get()), HasSubstr("Drive E: is gone"));
    context_.log().RemoveListener(listener);
}

TEST_F(RecordingNews, ARunThatDidNotEndInOrderIsTold) {
    for (int run = 0; run < 2; run++) LifeSign(context_.log(), 0).Give();
    EXPECT_THAT(logged_, ElementsAre());
    const utime now = getcurutime();
    const auto killed = [&] {
        const utime then = now - 2 * kHour - 90 * kSecond;
        FileIO file;
        file.Open(u"running.dat", kFileWrite | kFileCreateAlways);
        file.WriteAt(0, &then, sizeof then);
    };
    killed();
    LifeSign(context_.log(), now - kDay).Give();
    killed();
    LifeSign(context_.log(), now - 61 * kMinute).Give();
    EXPECT_THAT(logged_, ElementsAre(HasSubstr("was away for 2 h 1 min"),
                                     HasSubstr("was away for 1 h 1 min")));
}

}  // namespace
}  // namespace zn
