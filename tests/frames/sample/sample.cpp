// znsample [FRAME [PROFILE]] shows a frame element of a skin; by default the frame of sample.xml,
// whose buttons try the toolkit and write what came of it into the frame's label IDC_RESULT.
#include "gui/engine/application/win_app.h"
#include "gui/engine/dialogs/file_panel.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/docking/dock_split.h"
#include "gui/engine/frames/frame.h"
#include "gui/engine/panels/panel.h"
#include "gui/res/ids.h"
#include "platform/programs/program.h"

namespace zn {
namespace {

constexpr uint32_t kCmdClicked = 1;  // with the button's id

void tell(const WndText& result) {
    if (Panel* const panel = GetPanel(u"IDP_SAMPLE_TOOL"))
        panel->SetChildWndText(u"IDC_RESULT", result);
}

void ask(const char16_t* text, uint32_t flags) { tell(MsgBox(text, nullptr, flags)); }

// The dialog opens in D:\video\day1, if that is there.
void choose(uint32_t type, const char16_t* filters) {
    FilePanel panel(type, nullptr, kFileMultiSel, filters);
    panel.SetCurDir(u"D:\\video\\day1");
    std::u16string result = panel.DoModal() == IDOK ? u"" : u"nothing";
    for (int i = 0; i < panel.GetSelCount(); ++i) result += panel.GetSelPath(i) + u';';
    tell(result);
}

constexpr char16_t kPictures[] = u"Pictures (*.jpg)|*.jpg|All files (*.*)|*.*||";

struct Action {
    const char16_t* button;
    void (*act)(Frame& frame);
};
const Action kActions[] = {
    {u"IDC_ASK",
     [](Frame&) {
         ask(u"The settings on this page have changed.\nDo you want to save them?",
             MB_YESNO | MB_ICONQUESTION);
     }},
    {u"IDC_OPEN", [](Frame&) { choose(kFileOpen, kPictures); }},
    {u"IDC_SAVE", [](Frame&) { choose(kFileSave, kPictures); }},
    {u"IDC_FOLDER", [](Frame&) { choose(kFileFolder, nullptr); }},
    {u"IDC_FULL",
     [](Frame& frame) {
         frame.ShowWnd(frame.GetShowWndState() == kShowFullScreen ? kShowNormal : kShowFullScreen);
     }},
    {u"IDC_LANGUAGE",
     [](Frame& frame) { frame.ChangeLang(u"Deutsch") || frame.ChangeLang(u"English"); }},
};

class SamplePanel : public Panel {
    int OnCommand(CmdEvent* event) override {
        return event->code == BN_CLICKED && event->control && SendCmd(kCmdClicked, event->id);
    }
};

class SampleFrame : public Frame {
 public:
    using Frame::Frame;
    Panel* OnNewPanel(const char16_t*) override { return new SamplePanel; }

    const CmdMap* GetCmdMap() const override {
        static const CmdMap map{Frame::GetCmdMap(), {on_cmd(kCmdClicked, &SampleFrame::OnClicked)}};
        return &map;
    }

 private:
    void OnClicked(Param button, Param) {
        for (const Action& action : kActions) {
            if (Id(action.button) == button) return action.act(*this);
        }
        tell(StrId(button));
    }
};

class SampleApp : public WinApp {
    bool InitInstance() override {
        const auto argument = [this](size_t index, const char16_t* otherwise) {
            return index < arguments.size() ? arguments[index].c_str() : otherwise;
        };
        auto* const frame =
            new SampleFrame(argument(1, u"res\\znres_sample.xml"), argument(0, u"IDF_SAMPLE"));
        if (!frame->Create()) return delete frame, false;
        m_pMainWnd = frame;
        frame->CenterWindow();
        frame->ShowWnd(kShowNormal);
        return true;
    }
};

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) { return zn::SampleApp().Main(argc, argv); }
