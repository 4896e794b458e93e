#include "server/engine/recording/lost_pictures.h"

#include <gmock/gmock.h>

#include "common/time/utime.h"
#include "config/records/cameras.h"
#include "platform/text/utf.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/recording/life_sign.h"

namespace zn {
namespace {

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

    DvrSvrCtx context_;
    std::vector<std::string> logged_;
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
    lost.Look();  // it is told a minute later
    EXPECT_THAT(logged_,
                ElementsAre("7 captured picture(s) were not recorded. The disk is too slow. "
                            "(Camera 1, Camera 16 (Door))"));
    lost.Tell();
    EXPECT_THAT(logged_.back(), HasSubstr("This PC's processor is too busy. (Camera 2)"));
}

TEST_F(RecordingNews, ARunThatDidNotEndInOrderIsTold) {
    for (int run = 0; run < 2; run++) LifeSign(context_.log()).Give();
    EXPECT_THAT(logged_, ElementsAre());
    {
        FileIO file;
        utime then = 0;
        getcurutime(&then);
        then -= 2 * kHour + 90 * kSecond;
        file.Open(u"running.dat", kFileWrite | kFileCreateAlways);
        file.WriteAt(0, &then, sizeof then);
    }
    LifeSign(context_.log()).Give();
    EXPECT_THAT(logged_, ElementsAre(HasSubstr("was away for 2 h 1 min")));
}

}  // namespace
}  // namespace zn
