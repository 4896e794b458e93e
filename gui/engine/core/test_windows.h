// For the engine's tests: a minimal frame, panel and control, which note what happens to them, and
// a small skin on top of the suite's own.
#pragma once

#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "gui/engine/engine.h"
#include "platform/desktop/classes/application.h"
#include "platform/desktop/driver/testing/driver.h"

namespace zntest {

using namespace zn;

inline std::vector<std::string> notes;
inline std::vector<std::string> take_notes() { return std::exchange(notes, {}); }

class NotingWindow : public Skinned<CWnd, SkinEngine> {
 public:
    static constexpr uint32_t kCommand = 77;

    NotingWindow(uint32_t type, std::string name) : Skinned(type), name_(std::move(name)) {}

    // Makes `child` a child of this window, which then owns it.
    template <class Child>
    Child* adopt(Child* child, ControlId id, const RECT& rect) {
        child->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, rect, this, id.number());
        AddWnd(child);
        return child;
    }

    std::function<void()> also;  // runs once, before the next command, click or notice is noted

    void OnDraw(DrawEvent* event) override { DrawBkgnd(event); }
    int OnKeyPress(KeyEvent* event) override {
        notes.push_back(name_ + " key");
        return SkinEngine::OnKeyPress(event);
    }
    int OnCommand(CmdEvent*) override { return note("click"), 1; }
    int OnNotify(NotifyEvent* event) override { return note("notify"), event->result = 2, 1; }
    const CmdMap* GetCmdMap() const override {
        static const CmdMap map{Skinned::GetCmdMap(), {on_cmd(kCommand, &NotingWindow::obey)}};
        return &map;
    }

 private:
    void obey() {
        note("command");
        notes.back() += " " + std::to_string(GetParam1());
    }
    void note(const std::string& what) {
        if (const auto act = std::exchange(also, nullptr)) act();
        notes.push_back(name_ + " " + what);
    }

    std::string name_;
};

class WithWindows : public testing::Test {
 protected:
    // Opens the frame and its panel with the suite's skin, to which `tables` are added.
    void open(const std::u16string& tables = u"") {
        static int skins = 0;
        const std::u16string name = u"engine_test_" + WndText(++skins).str() + u".xml";
        const std::u16string file =
            u"\xFEFF"
            uR"(<?xml version="1.0" encoding="UNICODE"?><znres>
            <profile><res_path><img path="res\img"/><lng path="res\lang"/></res_path>
              <language><desc file="res\lang\languages.xml"/></language>
              <res_base><item file="res\styles.xml"/></res_base>
              <res_file><item file="res\pictures.xml"/><item file="res\drawings.xml"/>
                <item file=")" +
            name + u"\"/></res_file></profile>" + tables + u"</znres>";
        ASSERT_TRUE(fs_replace_file(name.c_str(), file.data(), 2 * file.size()));
        ASSERT_TRUE(SkinEngine::LoadSkin(name.c_str(), u"none"));
        frame.CreateEx(0, nullptr, u"frame", WS_POPUP | WS_VISIBLE, {100, 100, 500, 400}, nullptr,
                       0);
        frame.SetForegroundWindow();
        panel = frame.adopt(new NotingWindow(kWndPanel, "panel"), 20, {0, 0, 300, 200});
        panel->LoadDrawing(u"IDL_PANEL", kDrawOwn);
        run_pending_messages();
        notes.clear();
    }

    NotingWindow frame{kWndFrame, "frame"};
    NotingWindow* panel = nullptr;
    Driver user;
};

}  // namespace zntest
