/*
 * Exercises the window functions on live windows that need no screen. Each test makes TestWindow
 * objects whose handlers see the messages, calls the functions of window.h on their numbers, and
 * compares return values or a log that the handlers fill. Messages run in the middle of the calls
 * that cause them, so the order of the log entries is itself what several tests check. Logs and
 * other captured variables are declared before the windows, because a window's destruction sends
 * messages that still use them.
 */
#include "platform/windows/window.h"

#include <gmock/gmock.h>

#include <thread>

#include "platform/windows/test_window.h"

namespace platform {
namespace {

using testing::ElementsAre;

// Notes the messages that matter for a window's end.
TestWindow::Handler note_end(std::vector<std::string>& log, const std::string& name) {
    // The log is captured by reference and has to outlive the window, while the name is copied
    // because callers pass temporaries. The answer is 0 to everything, WM_CREATE included, since
    // -1 there would prevent the window.
    return [&log, name](uint32_t message, Param, Param) {
        if (message == WM_DESTROY) log.push_back(name + " destroy");
        if (message == WM_NCDESTROY) log.push_back(name + " ncdestroy");
        return 0;
    };
}

TEST(Window, NumbersAreNeitherSmallNorUsedAgain) {
    // The temporary ends with this statement and its window with it. The second window is
    // therefore made when the first number is already free, which is the case where a number could
    // come back.
    const HWND first = TestWindow().window;
    const HWND second = TestWindow().window;
    EXPECT_GT(reinterpret_cast<uintptr_t>(first), 0xFFFFu);
    EXPECT_LE(reinterpret_cast<uintptr_t>(first), 0xFFFFFFFFu);
    EXPECT_NE(first, second);
    EXPECT_FALSE(is_window(first));
}

TEST(Window, IsDestroyedWithAllThatBelongsToIt) {
    std::vector<std::string> log;
    TestWindow top(note_end(log, "top"));
    TestWindow child(note_end(log, "child"), top.window, WS_CHILD);
    TestWindow grandchild(note_end(log, "grandchild"), child.window, WS_CHILD);
    // A popup that is opened from a child belongs to the child's top-level window.
    TestWindow popup(note_end(log, "popup"), grandchild.window, WS_POPUP);
    EXPECT_EQ(window_owner(popup.window), top.window);
    EXPECT_EQ(window_parent(popup.window), nullptr);
    // Only direct children are listed: the grandchild lies one level deeper, and the popup is
    // owned, not a child.
    EXPECT_THAT(child_windows(top.window), ElementsAre(child.window));
    add_last_hook(top.window, [&] { log.push_back("top's first hook"); });
    add_last_hook(top.window, [&] { log.push_back("top's second hook"); });

    EXPECT_TRUE(destroy_window(top.window));
    // The owned popup ends completely before top hears anything. WM_DESTROY then runs from the
    // outside in, WM_NCDESTROY from the inside out, so a parent can still reach its children in
    // its WM_DESTROY and has none left in its WM_NCDESTROY. The hooks come last, the latest one
    // first.
    EXPECT_THAT(log, ElementsAre("popup destroy", "popup ncdestroy", "top destroy", "child destroy",
                                 "grandchild destroy", "grandchild ncdestroy", "child ncdestroy",
                                 "top ncdestroy", "top's second hook", "top's first hook"));
    EXPECT_FALSE(destroy_window(top.window));
    EXPECT_FALSE(is_window(grandchild.window));
}

TEST(Window, ObjectDeletesItselfAfterItsLastMessage) {
    struct Frame {
        int value = 7;
    };
    auto* frame = new Frame;
    bool deleted = false;
    // Filled in after construction, because the handler already gets messages while the window is
    // being made. It looks at this variable for WM_USER only, which is not sent before the number
    // is known.
    HWND self = nullptr;
    const TestWindow window([&](uint32_t message, Param, Param) {
        if (message != WM_USER) return 0;
        destroy_window(self);
        // The number is dead as soon as destroy_window returns, but the hook waits because WM_USER
        // is still being handled. That is why the frame can be read once more below. The hook runs
        // when this handler has returned, and before send_message returns 7.
        EXPECT_FALSE(is_window(self));
        EXPECT_FALSE(deleted);
        return frame->value;
    });
    self = window.window;
    add_last_hook(self, [&] {
        delete frame;
        deleted = true;
    });
    EXPECT_EQ(send_message(self, WM_USER, 0, 0), 7);
    EXPECT_TRUE(deleted);
}

TEST(Window, OwnerAndOwnedMayDestroyEachOther) {
    std::vector<std::string> log;
    TestWindow owner(note_end(log, "owner"));
    TestWindow owned(
        [&](uint32_t message, Param wParam, Param lParam) {
            // The owner's destruction starts inside the owned window's WM_DESTROY. It would
            // destroy the owned window first, but that one is already dying, so the inner call
            // returns false instead of going round in circles. The owner thus ends completely
            // before "owned destroy" is noted.
            if (message == WM_DESTROY) destroy_window(owner.window);
            return note_end(log, "owned")(message, wParam, lParam);
        },
        owner.window);
    destroy_window(owned.window);
    EXPECT_THAT(
        log, ElementsAre("owner destroy", "owner ncdestroy", "owned destroy", "owned ncdestroy"));
}

TEST(Window, IsNotMadeWithoutClassOrParentOrWhenItRefuses) {
    const auto refuse = [](uint32_t message, Param, Param) {
        return message == WM_CREATE ? -1 : 0;
    };
    EXPECT_EQ(TestWindow(refuse).window, nullptr);
    TestWindow parent;
    const HWND dead = TestWindow().window;
    const auto make = [](const char16_t* class_name, HWND parent, uint32_t style) {
        return create_window({class_name, u"", style, 0, {}, parent, 0, nullptr});
    };
    EXPECT_EQ(make(u"no class", nullptr, 0), nullptr);
    EXPECT_EQ(make(u"test", dead, WS_CHILD), nullptr);
    EXPECT_EQ(make(u"test", nullptr, WS_CHILD), nullptr);
    // A dead window is refused as an owner too, whereas null without WS_CHILD would simply mean no
    // owner.
    EXPECT_EQ(make(u"test", dead, 0), nullptr);
    // Without WS_CHILD the parent becomes the owner. Nothing here keeps the new number, but the
    // window ends together with its owner.
    EXPECT_NE(make(u"test", parent.window, 0), nullptr);
}

TEST(Window, NewProcedureCanCallTheOldOne) {
    TestWindow window([](uint32_t, Param wParam, Param) { return wParam + 1; });
    // Static, because a lambda that is to become a plain function pointer can't capture anything.
    static WindowProc before;
    before = set_window_proc(
        window.window, {[](void*, HWND w, uint32_t message, Param wParam, Param lParam) -> Param {
                            return before(w, message, wParam, lParam) * 10;
                        },
                        nullptr});
    // The new procedure passes 4 on, the old one answers 4 + 1 = 5, and the new one returns 5 * 10
    // = 50.
    EXPECT_EQ(send_message(window.window, WM_USER, 4, 0), 50);
    set_window_proc(window.window, before);
}

TEST(Window, TellsWhatWasSetFromAnyThread) {
    TestWindow window;
    const HWND w = window.window;
    // Joined before the values are read, so the test needs no lock of its own.
    std::thread([&] {
        set_window_data(w, 5);
        set_window_property(w, u"ZN DropTarget", 6);
        set_window_id(w, 7);
    }).join();
    EXPECT_EQ(window_data(w), 5);
    EXPECT_EQ(window_property(w, u"ZN DropTarget"), 6);
    EXPECT_EQ(window_id(w), 7u);
    set_window_property(w, u"ZN DropTarget", 0);
    EXPECT_EQ(window_property(w, u"ZN DropTarget"), 0);
    EXPECT_TRUE(set_window_title(w, u"DDNS Client"));
    EXPECT_EQ(window_title(w), u"DDNS Client");
    EXPECT_EQ(find_window(u"test", u"DDNS Client"), w);
    // Null leaves the class open, but the title has to match as a whole: the beginning of "DDNS
    // Client" isn't enough.
    EXPECT_EQ(find_window(nullptr, u"DDNS"), nullptr);
    // A null text counts as an empty title.
    EXPECT_TRUE(send_message(w, WM_SETTEXT, 0, 0));
    EXPECT_EQ(window_title(w), u"");
}

TEST(Window, StyleIsToldAndMayBeCorrected) {
    std::vector<uint32_t> told;
    TestWindow window([&](uint32_t message, Param which, Param lParam) {
        if (message != WM_STYLECHANGING && message != WM_STYLECHANGED) return 0;
        EXPECT_EQ(which, GWL_STYLE);
        auto& change = *reinterpret_cast<STYLESTRUCT*>(lParam);
        told.push_back(change.styleNew);
        // The style asked for is 2, noted before the correction. The handler makes it 2 | 1 = 3,
        // which is what WM_STYLECHANGED then tells and the window keeps.
        if (message == WM_STYLECHANGING) change.styleNew |= 1;
        return 0;
    });
    set_window_style(window.window, 2);
    EXPECT_THAT(told, ElementsAre(2u, 3u));
    EXPECT_EQ(window_style(window.window), 3u);
}

TEST(Window, FocusMovesAndIsLostWithTheWindow) {
    std::vector<std::string> log;
    const auto note = [&log](const std::string& name) {
        return [&log, name](uint32_t message, Param, Param) {
            if (message == WM_SETFOCUS) log.push_back("to " + name);
            if (message == WM_KILLFOCUS) log.push_back("from " + name);
            return 0;
        };
    };
    TestWindow first(note("first")), second(note("second"));
    set_focus_window(first.window);
    EXPECT_EQ(set_focus_window(second.window), first.window);
    EXPECT_FALSE(enable_window(second.window, false));
    EXPECT_EQ(focus_window(), nullptr);
    // The window is still disabled, so this call changes nothing and sends nothing: the log below
    // has no second "to second".
    set_focus_window(second.window);
    EXPECT_EQ(focus_window(), nullptr);
    // True because the window was disabled until now. Enabling it doesn't bring the focus back.
    EXPECT_TRUE(enable_window(second.window, true));
    EXPECT_THAT(log, ElementsAre("to first", "from first", "to second", "from second"));

    set_focus_window(first.window);
    set_capture_window(first.window);
    // No setter is called here: the end of the window alone has to clear both focus and capture.
    destroy_window(first.window);
    EXPECT_EQ(focus_window(), nullptr);
    EXPECT_EQ(capture_window(), nullptr);
}

}  // namespace
}  // namespace platform
