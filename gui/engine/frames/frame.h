// The main window of a skinned program. The program derives its own class from this one, overrides
// OnNewPanel in it, and opens it by WinAppCmn::OpenFrame.
#pragma once

#include "gui/engine/core/skinned.h"
#include "gui/engine/frames/frame_skin_engine.h"

namespace zn {

class Frame : public Skinned<CWnd, FrameSkinEngine> {
 public:
    // Loads the skin when both are given. A frame must be made with new, because it deletes itself
    // when its window has ended.
    explicit Frame(const char16_t* profile = nullptr, const char16_t* frame = nullptr);

    void SetClassName(const char16_t* name);  // before Create
    // First tells the user of skin files that are missing or damaged, then makes the window,
    // hidden. 0 when such a file leaves the skin without the frame element, or when no window can
    // be made.
    virtual int Create();
    virtual Panel* GetWorkspace() const;
    // Called when the close button of one of the frame's panels was clicked. Hides the panel if it
    // is docked.
    virtual void OnPanelClose(uint32_t id);

    // Write and read the layout of the docks in a settings file. The file of another frame element
    // is refused.
    int SaveLayoutPreset(const char16_t* path) const;
    int LoadLayoutPreset(const char16_t* path);

    // Whether the program may end now; and whether the WM_CLOSE at hand came from AppExit.
    virtual int IsAppExit() { return 1; }
    int IsSetAppExit() const { return app_exit_; }

    static std::vector<std::u16string> GetLangList();
    static const char16_t* GetCurLang();
    // Translates all titles and captions that still show a text of the skin. For other texts, calls
    // onChangeLang of each panel, and then onChangedLang of the frame. 0 when nothing changes.
    int ChangeLang(const char16_t* language);
    virtual void onChangedLang() {}

    void OnDraw(DrawEvent* event) override;
    void PostNcDestroy() override { delete this; }
    const MessageMap* GetMessageMap() const override;

 private:
    friend void AppExit(int ask);

    Param OnMsgPanelClose(Param id, Param);

    std::u16string class_name_;
    bool app_exit_ = false;
};

// The frame that was constructed last; null when there is none.
Frame* GetFrame();

// Closes the main frame. With `ask`, only when the application and then the frame agree.
void AppExit(int ask);

}  // namespace zn
