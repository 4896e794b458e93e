#include "client/media/display/drawing/overlay.h"

#include <gtest/gtest.h>

#include "common/time/utime.h"

namespace zn {
namespace {

class OverlayTest : public testing::Test {
 protected:
    OverlayTest() {
        view_.key = {7, 0};
        view_.name = u"Back door";
        view_.type = kCameraPtz;
        localstm_to_utime({2007, 10, 5, 5, 13, 4, 5, 123}, picture_.time, 1);
    }

    Overlay::Plan plan(int width, int division = 16) {
        return overlay_.plan(view_, picture_, {0, 0, width, 100}, division);
    }

    std::u16string texts(int width, int division = 16) {
        std::u16string all;
        for (const Overlay::Text& text : plan(width, division).texts) all += text.text + u"|";
        return all;
    }

    Overlay overlay_;
    CamView view_;
    ViewPicture picture_;
};

TEST_F(OverlayTest, TheTitleGivesWayAsTheCellNarrows) {
    EXPECT_EQ(texts(200), u"[C01] Back door|");
    EXPECT_EQ(texts(110), u"[C01]|");
    EXPECT_EQ(texts(200, 64), u"[C01]|");
    view_.live = false;
    EXPECT_EQ(texts(900), u"[C01] Back door\u200E 2007/10/05  13:04:05.123|");
    EXPECT_EQ(texts(215), u"[C01] Back door|2007/10/05  13:04:05.123|");
    EXPECT_EQ(texts(160), u"[C01] Back door| 13:04:05.123|");
    EXPECT_EQ(texts(125), u"[C01]| 13:04:05.123|");
    overlay_.set_date_format(u"DD.MM.");
    overlay_.set_time_format(u"HH:mm:ss");
    view_.osd = kOsdTime;
    EXPECT_EQ(texts(900), u"\u200E 05.10. 13:04:05.123|");
    view_.state = kCameraCovert;
    EXPECT_EQ(texts(900), u"");
}

TEST_F(OverlayTest, TheMostUrgentRecordTypeIsShown) {
    view_.osd = kOsdRecordLetter | kOsdRecordIcon;
    for (const auto& [type, text, icon] : {std::tuple{0x6, u"Rec: A|", 202},
                                           {0x12, u"Rec: I|", 206},
                                           {0x101, u"Rec: P|", 207},
                                           {0x41, u"Rec: $|", 205},
                                           {0x8, u"", 208},
                                           {0, u"", 200}}) {
        view_.record_type = type;
        EXPECT_EQ(texts(400), text);
        EXPECT_EQ(plan(400).icons.at(0).type, icon);
    }
}

TEST_F(OverlayTest, TillLinesRiseToTheTitleAndWatermarksAreShownWhenAskedFor) {
    view_.osd = kOsdWatermark;
    view_.pos_lines = {u"1", u"2", u"3", u"4", u"5", u"6"};
    picture_.watermarked = picture_.damaged = true;
    EXPECT_EQ(texts(200), u"6|5|4|");
    overlay_.show_watermarks(7, true);
    EXPECT_EQ(texts(200), u"6|5|4|Watermarked|Damaged|");
}

}  // namespace
}  // namespace zn
