// The installer's five pages in one window. The window shows what the copy thread tells, and asks
// the user what that thread needs to know.
#pragma once

#include <mutex>
#include <optional>

#include "common/drawing/images.h"
#include "gui/engine/panels/panel.h"
#include "install/setup/closing.h"
#include "install/setup/copying/copy_thread.h"

namespace zn {

class InstallWizard : public Panel, public InstallFace {
 public:
    explicit InstallWizard(StartUp& start);
    ~InstallWizard() override { DestroyImg(picture_); }
    bool is_installed() const { return installed_; }

    void OnInit(InitEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    void OnOK() override {}
    void OnCancel() override { cancel(); }
    const MessageMap* GetMessageMap() const override;

    // Called on the copy thread.
    void ShowProgress(int position, const std::string& status) override;
    std::string AskForFile(const std::string& name, const std::string& path) override;
    void OnFinished() override;

 private:
    enum Page { kWelcome, kLicence, kFolder, kCopying, kFinished };

    void ShowPage(int page);
    void set_texts(int page);
    void make_room_for_picture();
    void next();
    void cancel();
    void browse();
    Param OnSetupNotify(Param notice, Param);
    void show_progress();
    void ask_for_file();
    void finish();
    void show_recording();
    std::u16string text(const char16_t* id) const;
    bool is_update() const { return start_.script.header().install_kind == kUpdate; }

    StartUp& start_;
    CopyThread thread_;
    HIMG picture_ = nullptr;
    int page_ = -1;
    bool installed_ = false;
    std::optional<RecorderStart> recorder_;  // on the last page
    RecorderStart::State shown_state_ = RecorderStart::kNoRecorder;

    std::mutex mutex_;  // guards what the copy thread tells
    int position_ = 0;
    std::string status_;
    // These need no lock, because the copy thread waits for the answer.
    std::string asked_name_, asked_path_, answer_;
};

}  // namespace zn
