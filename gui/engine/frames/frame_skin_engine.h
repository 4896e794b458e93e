// The engine of a frame: builds the window from a frame element of the skin, owns its docks, and is
// the factory of all panels and controls of the program.
#pragma once

#include "gui/engine/frames/popup_skin_engine.h"

namespace zn {

class DockSplit;
class ResDock;
class ResDockSplit;
class ResFrame;
class ResPanel;
class ResStatusbar;

struct ExitWinEvent {
    bool log_off;
};

class FrameSkinEngine : public PopupSkinEngine {
 public:
    ~FrameSkinEngine() override;

    // An override makes the program's own panel or control of that skin name, with new, and leaves
    // the making of its window to the toolkit. When OnNewPanel returns null, the panel is left out.
    // When OnNewCtrl does, the toolkit makes a control of its own class for `type`.
    virtual Panel* OnNewPanel(const char16_t* /*name*/) { return nullptr; }
    virtual CWnd* OnNewCtrl(const char16_t* /*name*/, uint32_t /*type*/) { return nullptr; }
    // OnQueryExitWin: the desktop's session is about to end, and 0 refuses that. OnExitWin: it
    // ends.
    virtual int OnQueryExitWin(ExitWinEvent*) { return 1; }
    virtual void OnExitWin(ExitWinEvent*) {}

    uint32_t GetWndId() const override { return frame_id_; }  // of the frame element
    // Null before OnInit and after OnRelease.
    DockSplit* GetDockSplit() const { return docks_.get(); }
    // Limits for the size of the window; 0 is no limit.
    void SetMinSize(SIZE size) { min_size_ = size; }
    void SetMaxSize(SIZE size) { max_size_ = size; }

    // Changes to another frame element once the running message is handled. With `remove_windows`
    // the panels so far are destroyed; otherwise they are hidden until a frame element names them
    // again.
    int LoadFrame(ControlId frame, int remove_windows);

    using PopupSkinEngine::LoadSkin;
    void LoadSkin() override;
    void RecalcLayout(uint32_t flags, int verify) override;
    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnMinMax(MinMaxEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnCursor(CursorEvent* event) override;
    int OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) override;

 protected:
    FrameSkinEngine();
    int _LoadFrame(const char16_t* name);
    void UnloadFrame(int remove_windows);

 private:
    std::unique_ptr<RszRule> MakeRszRule() override;
    void switch_frame(const char16_t* name, bool remove_windows);
    bool show_panel(const char16_t* name, const ResPanel* element);
    void load_docks(const ResDockSplit& element);
    void load_splits(const ResDock& element, int dock);
    void load_free_panels(const ResFrame& element);
    void load_status_bar(const ResStatusbar& element);

    uint32_t frame_id_ = 0;
    std::unique_ptr<DockSplit> docks_;
    SIZE min_size_{}, max_size_{};
};

}  // namespace zn
