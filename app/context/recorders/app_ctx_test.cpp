#include "app/context/recorders/app_ctx.h"

#include <gtest/gtest.h>

#include "app/context/consoles/logins.h"
#include "app/context/recorders/pending_recorder.h"
#include "common/sync/threads.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

PKB_SVR_INFO_RSP info_with(size_t cameras) {
    PKB_SVR_INFO_RSP info;
    info.cameras.resize(cameras);
    return info;
}

TEST(AppCtx, CamerasNeedTheirRightAndCovertOnesAlsoThatOfTheConsole) {
    constexpr int kNone = 0;
    constexpr struct {
        ZnApp console;
        int camera_right, covert_right;
        bool covert, hidden;
    } kCases[] = {
        {kAppWatch, PMS_CAM3, kNone, false, false},
        {kAppWatch, PMS_CAM2, PMS_WATCH_COVERT, false, true},
        {kAppWatch, PMS_CAM3, PMS_WATCH_COVERT, true, false},
        {kAppWatch, PMS_CAM3, PMS_PLB_COVERT, true, true},
        {kAppPlayback, PMS_CAM3, PMS_WATCH_COVERT, true, true},
        {kAppPlayback, PMS_CAM3, PMS_PLB_COVERT, true, false},
        {kAppEmergency, kNone, kNone, true, false},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(&c - kCases);
        SetZnAppId(kFamilyKro, kOemKro, kProjectStandard, kEditionNone, c.console);
        AppCtx context({}, {});
        context.SetSvrInfoRsp(info_with(4));
        context.SetCamState(2, kCameraVideoLoss | (c.covert ? kCameraCovert : 0u));
        Bitmask256 rights;
        rights.SetBit(c.camera_right, 1);
        rights.SetBit(c.covert_right, 1);
        context.SetUserPms(rights);
        EXPECT_EQ(context.GetCamState(2), kCameraVideoLoss | (c.hidden ? kCameraCovert : 0u));
        EXPECT_EQ(context.GetCamState(2, 0), c.hidden ? kCameraCovert : 0u);
    }
}

TEST(AppCtx, CountsAreCutAndIndexesChecked) {
    AppCtx context({}, {});
    context.SetSvrInfoRsp(info_with(70));
    EXPECT_EQ(context.GetCamCount(), 64);
    for (const int index : {-1, 64}) {
        context.SetCamName(index, u"x");
        context.SetCovertCam(index, 1);
        context.SetArmInState(index, 1);
        EXPECT_FALSE(context.GetCamName(index) || context.GetCamState(index) ||
                     context.GetArmInState(index));
    }
    EXPECT_FALSE(context.GetMdProc(0) || context.GetMdProc(5) || context.GetProcType(0));
}

TEST(AppCtx, TheGuestCountsAsLoggedInOnlyWithAPassword) {
    AppCtx context({}, {});
    ZnStringW guest = guest_login().id;
    guest.upper();
    context.SetId(guest);
    EXPECT_FALSE(is_logged_in(context));
    context.SetPwd(u"x");
    EXPECT_TRUE(is_logged_in(context));
}

// Many internet lines get another address every night.
TEST(PendingRecorder, FindsARecorderWhoseNameHasGotAnotherAddress) {
    SvrData recorder;
    recorder.address = u"localhost";
    PendingRecorder pending({0x7F000002, 1}, recorder, PendingRecorder::kForever, false);
    pending.pause();
    while (pending.key().address() != 0x7F000001) {
        pending.poll();
        thr_sleep_ms(20);
    }
}

}  // namespace
}  // namespace zn
