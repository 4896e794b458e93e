/*
 * Drives the display through its public calls and checks it from outside, by the events it sends
 * to a window and the colours that end up on the screen. The fixture turns each event into a short
 * text such as "17:0,3" and gathers these in one string. Reading the string empties it, so an
 * expectation covers just what happened since the last reading. Each test starts with one page,
 * divided into 4 positions, in overlay mode.
 */
#include "client/media/display/display.h"

#include <gtest/gtest.h>

#include "media/base/video_formats.h"
#include "platform/desktop/tree/watched_window.h"
#include "platform/text/format.h"

namespace zn {
namespace {

using namespace platform;

constexpr uint32_t kFirstMessage = 0x8000;
constexpr int32_t kProcess = 7;
constexpr VIDDATFMT kSmall{0x1112, kDecodedYvu}, kFull{0x1114, kDecodedYvu};
constexpr COLORREF kBlack = 0, kWhite = 0xFFFFFF, kWall = 0x123456, kEmpty = look::kVideo;

// Writes the cameras of kProcess as hexadecimal bits, with camera n as bit n: cameras 0 and 1 give
// "3", cameras 4 and 5 give "30".
std::string text_of(const MdsMap& cameras) {
    return format("%x",
                  cameras.contains(kProcess) ? static_cast<uint32_t>(cameras.at(kProcess)) : 0u);
}

// A display whose status images are plain: the colour of each is the number of its type.
class Display : public testing::Test, public MdDisp {
 protected:
    Display() {
        window_.colour = kWall;
        window_.handler = [this](uint32_t message, Param first, Param second) {
            if (message > kFirstMessage && message <= kFirstMessage + kEvtAllPagesRemoved)
                note(message - kFirstMessage, first, second);
            return std::optional<Param>();
        };
        // The window handles what is waiting before the display is told of it, so these messages
        // cannot mix with the display's events.
        run_pending_messages();
        for (int kind = kEvtMode; kind <= kEvtAllPagesRemoved; ++kind)
            SetEvt(kind, kFirstMessage + kind);
        SetEvtWnd(window_.m_hWnd);
        SetDispWnd(window_.m_hWnd);
        SetDispRect({110, 60, 907, 659});  // with odd sides, and a rim of the window around it
        for (uint8_t type = kImgNotInUse; type <= kImgAllCovert; ++type) {
            // Red is the third byte of a pixel but the lowest of a COLORREF, so the colour read
            // back equals `type`.
            const uint8_t pixel[4] = {0, 0, type};
            const HIMG image = LoadImg(pixel, 1, 1);
            SetImgType(type, image);
            DestroyImg(image);
        }
        Create(kModeOverlay);
        SetCurPage(AddPage(u"First", 11));
        SetCurPageDiv(4);
        // Drops the events of the set-up, so that a test sees its own alone.
        events();
    }

    // For some kinds `first` is the address of a record. It is read here at once, while the
    // message is being handled, and the pointer is not kept.
    void note(int kind, Param first, Param second) {
        events_ += format(events_.empty() ? "%d:" : " %d:", kind);
        if (kind == kEvtShownCameras) {
            const auto* change = reinterpret_cast<const MdsPair*>(first);
            events_ += "-" + text_of(change->hidden) + "+" + text_of(change->shown);
        } else if (kind == kEvtAssigned || kind == kEvtRemoved) {
            const auto* info = reinterpret_cast<const PosCamInfo*>(first);
            events_ += format("%d,%d,%d", info->position, info->index, info->camera.camera);
        } else if (kind == kEvtSelection) {
            const auto* change = reinterpret_cast<const SelChgInfo*>(first);
            // Both sets need an entry here; no selection is logged as -1.
            events_ += format("%d,%d", *change->before.begin(), *change->now.begin());
        } else if (kind == kEvtFormat) {
            // The camera comes as an object of its own that the receiver must free, hence the
            // unique_ptr.
            events_ += format("%x,%d", int(first),
                              std::unique_ptr<UCAMID>(reinterpret_cast<UCAMID*>(second))->camera);
        } else {
            events_ += format("%d,%d", int(first), int(second));
        }
    }

    std::string events() { return std::exchange(events_, {}); }

    // Places a camera by its index in the page, which stays the same whichever sub-page is on the
    // screen.
    int assign(int camera, int index, int page = 0) {
        const AssignInfo record{.page = page, .camera = {kProcess, camera}, .index = index};
        return AssignCam(&record, 1);
    }

    // A white picture, whose left half is black if that is asked for.
    static std::vector<uint8_t> picture(VIDDATFMT format, bool half_black = false) {
        const SIZE size = frame_size(format.resolution);
        // 128 is neutral for the chroma planes, so the luma written below gives pure black or
        // white.
        std::vector<uint8_t> bytes(vdf_calc_size(format), 128);
        for (int i = 0; i < size.cx * size.cy; ++i)
            bytes[i] = half_black && i % size.cx < size.cx / 2 ? 0 : 255;
        return bytes;
    }

    int show(int camera, utime time = 1) {
        // The bytes live only until this call returns, so the display cannot rely on the pointer
        // afterwards.
        return onDispFrame({kProcess, camera},
                           {.data = picture(kSmall).data(), .format = kSmall, .time = time});
    }

    // Takes a point of the screen and makes it relative to the window's corner: {906, 658} becomes
    // {806, 608}.
    COLORREF on_screen(POINT point) { return colour_at(window_.m_hWnd, point - POINT{100, 50}); }

    std::vector<COLORREF> middles() {
        std::vector<COLORREF> colours;
        // The number of colours so far is also the next position to ask for. The loop ends at the
        // first position that has no rectangle.
        for (CRect cell; GetPosRect(colours.size(), cell);)
            colours.push_back(on_screen(cell.CenterPoint()));
        return colours;
    }
    using Colours = std::vector<COLORREF>;

    // Stands before `window_` so that it is destroyed after it, since the window's handler writes
    // into it.
    std::string events_;
    WatchedWindow window_{{100, 50, 920, 670}};
};

TEST_F(Display, OnlyTheModesWithoutAVideoPortCanBeMade) {
    EXPECT_TRUE(ChangeDispMode(kModeBlit) && ChangeDispMode(kModeBlit));
    EXPECT_FALSE(ChangeDispMode(kModeVideoPort));
    Destroy();
    EXPECT_FALSE(Create(kModeVideoPort));
    // There is one "4:2,0" for two changes to kModeBlit: the second finds the mode already set and
    // succeeds without an event.
    EXPECT_EQ(events(), "4:0,0 4:2,0 4:0,0");
    SetLocalProcId(kProcess);
    EXPECT_FALSE(Create(kModeVideoPort));
    EXPECT_LT(GetLastError(), 0);
    // The refused kModeVideoPort was not remembered, so kModeLast still means kModeBlit.
    EXPECT_TRUE(Create(kModeLast) && IsDispMode(kModeBlit));
    EXPECT_TRUE(ChangeDispMode(kModeNoDrawing) && IsCreated() && GetDispMode() == 0);
}

TEST_F(Display, PagesComeAndGoWithTheirCameras) {
    // Names are compared without regard to case, so "FIRST" clashes with "First". The empty name
    // used below may occur several times.
    EXPECT_EQ(AddPage(u"FIRST", 0), -1);
    EXPECT_EQ(InsertPage(1, u"Second", 0), -1);
    for (const int data : {12, 13, 14}) AddPage(u"", data);
    assign(0, 0), assign(1, 1), assign(1, 0, 1), assign(2, 9, 1);
    events();
    PrevPage(), NextPage(), NextPage();
    // Stepping back from page 0 wraps to page 3, and stepping on returns to 0. Page 1 then hides
    // camera 0 and shows camera 2; camera 1 is on both pages and is not mentioned.
    EXPECT_EQ(events(), "11:-3+0 17:0,3 11:-0+3 17:3,0 11:-1+4 17:0,1");
    RemPage(1);
    // The following page moves up to index 1 and becomes the current one, so the page event goes
    // from -1 to 1.
    EXPECT_EQ(events(), "11:-6+0 19:1,12 17:-1,1");
    EXPECT_EQ(GetCamCount({kProcess, 1}), 1);
    RemAllPage();
    // The pages are reported with the indices they had before the removal, and with their data.
    EXPECT_EQ(events(), "19:0,11 19:1,13 19:2,14 20:0,0");
    EXPECT_FALSE(show(0));
}

TEST_F(Display, DivisionsAndSubPagesTellWhichStreamsAreNeeded) {
    for (int camera = 0; camera < 8; ++camera) assign(camera, camera);
    SetSelPos(2), FullView(1);
    events();
    SetCurPageDiv(6);
    // Only cameras 4 and 5 are new. Full view had not given up the streams of cameras 0, 2 and 3,
    // or they would be listed too.
    EXPECT_EQ(events(), "11:-0+30 15:1,0 12:4,6");
    SetCurPageDiv(1), SetCurPageDiv(5), SetCurPageDiv(4);
    // Division 5 is refused without an event, so the last change goes from 1 to 4. The selection
    // of position 2 is lost when only one position is left.
    EXPECT_EQ(events(), "11:-3e+0 12:6,1 14:2,-1 11:-0+e 12:1,4");
    NextSubPage();
    EXPECT_EQ(events(), "11:-f+f0 13:0,1 14:-1,-1");
    EXPECT_EQ(GetSubPageCount(0), 2);
    // With one position to a sub-page, stepping passes over cameras that are off or covert: from 0
    // to 2, back to 0, then round to 6, leaving out 1 and 7.
    SetCurPageDiv(1), SetCamState({kProcess, 1}, kCameraOff),
        SetCamState({kProcess, 7}, kCameraCovert);
    NextSubPage();
    EXPECT_EQ(GetCurSubPage(), 2);
    PrevSubPage(), PrevSubPage();
    EXPECT_EQ(GetCurSubPage(), 6);
    SetCurPageDiv(4), SetCurSubPage(1), events();

    // Gives a position instead of an index. On sub-page 1 of division 4, position 3 is index 4 + 3
    // = 7, where camera 7 makes way for camera 2. Assigning the same again fails.
    const AssignInfo record{.page = 0, .camera = {kProcess, 2}, .position = 3};
    EXPECT_TRUE(AssignCam(&record, 1));
    EXPECT_FALSE(AssignCam(&record, 1));
    EXPECT_EQ(events(), "11:-80+4 8:3,7,2");
    EXPECT_EQ(GetCamCount({kProcess, 2}), 2);
    SetPos(0, 3);
    // The two positions exchange their cameras, with an event for each.
    EXPECT_EQ(events(), "8:0,4,2 8:3,7,4");
    RemCam(UCAMBIT{kProcess, 0b101});
    // The bits 0b101 name cameras 0 and 2. Slots outside the current sub-page are reported with
    // position -1, and only camera 2 was on the screen to be hidden.
    EXPECT_EQ(events(), "11:-4+0 9:-1,0,0 9:-1,2,2 9:0,4,2");
    EXPECT_FALSE(SetCamType({kProcess, 2}, kCameraIp));
    SetMaxDiv(16);
    EXPECT_FALSE(assign(9, 20));
}

TEST_F(Display, APositionShowsItsPictureOrWhyThereIsNone) {
    assign(0, 0), assign(0, 3), assign(1, 2);
    // An assigned position without a picture stays empty, while position 1, which has no camera,
    // shows the logo.
    EXPECT_EQ(middles(), (Colours{kEmpty, kImgLogo, kEmpty, kEmpty}));
    EXPECT_TRUE(show(0) && show(1) && !show(2));
    EXPECT_EQ(middles(), (Colours{kWhite, kImgLogo, kWhite, kWhite}));
    // The right and bottom sides are exclusive: {906, 658} is the last point inside, and one step
    // further lies the window's own colour.
    EXPECT_EQ((Colours{on_screen({906, 658}), on_screen({907, 658}), on_screen({906, 659}),
                       on_screen({510, 300})}),
              (Colours{kEmpty, kWall, kWall, kImgLogo}));

    SetCovertCam({kProcess, 0}, 1), show(0);
    onDispFrame({kProcess, 1}, {.format = kSmall, .no_signal = true});
    EXPECT_EQ(middles(), (Colours{kImgCovert, kImgLogo, kImgNoSignal, kImgCovert}));
    show(1), SetCovertCam({kProcess, 0}, 0), show(0), SetLinkLost({kProcess, 1});
    EXPECT_EQ(middles(), (Colours{kWhite, kImgLogo, kImgNotConnected, kWhite}));
    // A new picture ends the lost link without a further call.
    show(1);
    EXPECT_EQ(middles(), (Colours{kWhite, kImgLogo, kWhite, kWhite}));
    SetAllLogo(1), show(0);
    EXPECT_EQ(middles(), Colours(4, kImgLogo));
    EXPECT_EQ(GetPos(POINT{200, 200}), -1);

    // Suppression is counted: two calls with 1 need two with 0, so the logos stay on the screen
    // after the first.
    SetRedraw(1), SetRedraw(1), SetRedraw(0), SetAllLogo(0);
    EXPECT_EQ(middles(), Colours(4, kImgLogo));
    // The display must have kept copies of the pictures, because show() has freed its own.
    SetRedraw(0), RedrawAllView();
    EXPECT_EQ(middles(), (Colours{kWhite, kImgLogo, kWhite, kWhite}));
    SetSelPos(GetPos(POINT{600, 500}));
    EXPECT_EQ(on_screen({905, 500}), RGB(40, 255, 0));
    SetAllCovert(1), show(0);
    EXPECT_EQ(middles(), Colours(4, kImgAllCovert));
}

TEST_F(Display, ZoomKeepsItsPartOfTheSceneWhenThePictureGrows) {
    assign(0, 0), assign(1, 1), FullView(0);
    events();
    for (const VIDDATFMT format : {kSmall, kFull}) {
        onDispFrame({kProcess, 0}, {.kept = share_bytes(picture(format, true)), .format = format});
        // The zoom is set once, for the small picture, and must still fit when the larger one
        // arrives.
        if (format == kSmall) SetScaleView(0, 4, 4, {754, 0}, {400, 2000});
        show(1);
        RECT rect;
        ASSERT_TRUE(GetScaleViewRect(rect));
        // The width of 400 is centred in 797, which starts it at 110 + 198 = 308. The height of
        // 2000 is cut to the display's 599.
        EXPECT_EQ(rect, (RECT{308, 60, 708, 659}));
        EXPECT_EQ((Colours{on_screen({395, 400}), on_screen({420, 400}), on_screen({707, 400}),
                           on_screen({708, 400})}),
                  (Colours{kBlack, kWhite, kWhite, kEmpty}));
    }
    SetScaleView(0, 1, 1, {5000, -3}, {400, 400});
    // The format events wait in the message queue until this call. They come when a camera's
    // format changes, so the second frame of camera 1 adds none.
    run_pending_messages();
    EXPECT_EQ(events(), "7:1112,0 7:1112,1 7:1114,0");
}

TEST_F(Display, APictureThatWasHandedOutOutlivesTheNextFrame) {
    assign(0, 0);
    onDispFrame({kProcess, 0}, {.kept = share_bytes(picture(kSmall)), .format = kSmall});
    const uint8_t* bytes = nullptr;
    ASSERT_TRUE(GetViewImg(0, bytes));
    onDispFrame({kProcess, 0}, {.kept = share_bytes({1, 2, 3}), .format = kSmall});  // too short
    EXPECT_EQ(bytes[0], 255);
    // A camera without a usable picture gives success and null, whereas a position without a
    // camera gives failure.
    EXPECT_TRUE(GetViewImg(0, bytes) && !bytes);
    EXPECT_FALSE(GetViewImg(1, bytes));
}

TEST_F(Display, ASequenceFillsOnePositionAfterTheOther) {
    SetDispType(kTypeSequence);
    for (int index = 0; index < 4; ++index) assign(0, index);
    // A frame with the time of the one before is refused and does not use up a position.
    EXPECT_TRUE(show(0, 10) && !show(0, 10) && show(0, 20));
    EXPECT_EQ(middles(), (Colours{kWhite, kWhite, kEmpty, kEmpty}));
    show(0, 30), show(0, 40), show(0, 50);
    const uint8_t* bytes;
    utime first, last;
    GetViewImg(0, bytes, nullptr, &first), GetViewImg(3, bytes, nullptr, &last);
    // Times 10 to 40 fill positions 0 to 3, and 50 wraps round to position 0.
    EXPECT_EQ(std::pair(first, last), std::pair(utime{50}, utime{40}));
}

}  // namespace
}  // namespace zn
