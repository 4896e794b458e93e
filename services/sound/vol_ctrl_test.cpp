#include "services/sound/vol_ctrl.h"

#include <gtest/gtest.h>

#include "platform/text/format.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

TEST(VolCtrl, FollowsWhatOthersDoToItsLine) {
    VolCtrl master, panel, wave;
    EXPECT_FALSE(wave.SetVolType(VolType(5)));
    EXPECT_EQ(wave.GetMaxVol(), 0u);
    ASSERT_TRUE(master.SetVolType(VT_MASTER_OUT) && panel.SetVolType(VT_MASTER_OUT) &&
                wave.SetVolType(VT_WAVE_OUT));
    panel.SetCurVol(UINT32_MAX);
    EXPECT_EQ(master.GetCurVol(), master.GetMaxVol());

    // The callback sets the volume that it is told. It must not be called again for that.
    static std::string told;
    master.SetCbFunc(
        [](uint32_t volume, int mute, Param self) {
            told += platform::format("%u/%d ", volume, mute);
            reinterpret_cast<VolCtrl*>(self)->SetCurVol(volume);
        },
        reinterpret_cast<Param>(&master));
    const auto news = [] {
        told.clear();
        for (platform::MSG message; platform::take_message(message);) dispatch_message(message);
        return told;
    };
    panel.SetCurVol(100);
    EXPECT_EQ(news(), "100/0 ");
    wave.SetCurVol(7);
    EXPECT_EQ(news(), "");
    panel.Enable(0);
    EXPECT_EQ(news(), "100/1 ");
    panel.Enable(1);
    master.SetVolType(VT_CD);  // while the message of the change is still queued
    EXPECT_EQ(news(), "");
}

}  // namespace
}  // namespace zn
