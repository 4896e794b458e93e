#include "install/setup/wizard/install_wizard.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <utility>

#include "gui/controls/buttons/button.h"
#include "gui/controls/signs/prgs_ctrl.h"
#include "gui/engine/dialogs/file_panel.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/engine.h"
#include "install/common/paths.h"
#include "install/setup/data/data_reader.h"
#include "platform/machine/control.h"
#include "platform/machine/options.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

using platform::to_utf16;
using platform::to_utf8;

constexpr uint32_t kMsgSetupNotify = WM_USER + 442;
enum Notice : Param { kCopied = 1, kProgress = 3, kQuestion = 5 };

// On which pages a control is shown and enabled: a bit for each page, the lowest for the first.
constexpr struct {
    const char16_t* control;
    uint8_t shown, enabled;
} kPageTable[] = {
    {u"IDC_INS_HEADER", 0b01110, 0b01110},      {u"IDC_INS_BACK", 0b11111, 0b00110},
    {u"IDC_INS_NEXT", 0b11111, 0b10101},        {u"IDC_INS_CANCEL", 0b11111, 0b01111},
    {u"IDC_INS_MSG1", 0b10001, 0b10001},        {u"IDC_INS_MSG2", 0b10001, 0b10001},
    {u"IDC_INS_LICENCE", 0b00010, 0b00010},     {u"IDC_INS_AGREE", 0b00010, 0b00010},
    {u"IDC_INS_FOLDER", 0b00100, 0b00100},      {u"IDC_INS_BROWSE", 0b00100, 0b00100},
    {u"IDC_INS_PROGRESS", 0b01000, 0b01000},    {u"IDC_INS_STATUS", 0b01000, 0b01000},
    {u"IDC_INS_EXPLANATION", 0b00100, 0b00100}, {u"IDC_INS_RECORDING", 0b10001, 0b10001},
};

constexpr const char16_t* kFocus[] = {u"IDC_INS_NEXT", u"IDC_INS_AGREE", u"IDC_INS_NEXT", nullptr,
                                      u"IDC_INS_NEXT"};

constexpr int kPictureWidth = 168;

constexpr uint32_t kLookTimer = 1, kLookMs = 200;  // to see whether the recorder has begun

// The text of a field, with the line breaks that fields need.
std::u16string field_text(const std::string& text) {
    std::string broken;
    for (const char c : text) broken += c == '\n' ? "\r\n" : std::string(1, c);
    return to_utf16(broken);
}

}  // namespace

InstallWizard::InstallWizard(StartUp& start)
    : Panel(1, u"IDP_INSTALL"), start_(start), thread_(start, *this) {}

std::u16string InstallWizard::text(const char16_t* id) const {
    return to_utf16(start_.folders.ExpandPlaceholders(to_utf8(LoadStringW(id))));
}

void InstallWizard::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    SetResizing(0);
    const ScriptHeader& header = start_.script.header();
    SetWndText(to_utf16(is_update() ? text_of(header.model_name) + " v" +
                                          text_of(header.model_version) + " Setup"
                                    : text_of(header.window_title)));
    picture_ = LoadImg(to_utf16(start_.set_folder + "\\setup.bmp").c_str());
    std::stringstream licence;
    licence << std::ifstream(NativePath(start_.set_folder + "\\license.txt")).rdbuf();
    SetChildWndText(u"IDC_INS_LICENCE", field_text(licence.str()));
    SetChildWndText(u"IDC_INS_FOLDER", to_utf16(start_.folders.target));
    GetCtrl<PrgsCtrl>(u"IDC_INS_PROGRESS")->SetRange(0, 1000);
    for (const char16_t* id : {u"IDC_INS_RESTART", u"IDC_INS_COMMAND"})
        GetWndItem(id)->ShowWindow(SW_HIDE);
    ShowPage(kWelcome);
    if (start_.flags & kAutomatic) next();
}

void InstallWizard::OnDraw(DrawEvent* event) {
    Panel::OnDraw(event);
    if (!picture_ || (page_ != kWelcome && page_ != kFinished)) return;
    const POINT corner = {0, 0};
    const RECT part = {0, 0, std::min(kPictureWidth, GetImgWidth(picture_)),
                       GetImgHeight(picture_)};
    DrawImage(*event->dc, &corner, picture_, &part, -1);
}

// Moves the texts of the first and the last page to the right, because the set's picture stands at
// the left there.
void InstallWizard::make_room_for_picture() {
    const bool shown = picture_ && (page_ == kWelcome || page_ == kFinished);
    for (const char16_t* id : {u"IDC_LOGO", u"IDC_INS_TITLE", u"IDC_INS_MSG1", u"IDC_INS_MSG2",
                               u"IDC_INS_RECORDING", u"IDC_INS_COMMAND", u"IDC_INS_RESTART"}) {
        RcRule rule;
        if (!GetResRszRule(id, rule)) continue;
        if (shown) rule.left.SetValue(rule.left.value() + kPictureWidth);
        SetRszRule(id, rule);
    }
    RecalcLayout(1, 1);
}

void InstallWizard::set_texts(int page) {
    static constexpr const char16_t* kTitles[] = {u"IDS_INS_TITLE_0", u"IDS_INS_TITLE_1",
                                                  u"IDS_INS_TITLE_2", u"IDS_INS_TITLE_3",
                                                  u"IDS_INS_TITLE_4"};
    static constexpr const char16_t* kHeaders[] = {nullptr, u"IDS_INS_HEADER_1",
                                                   u"IDS_INS_HEADER_2", u"IDS_INS_HEADER_3"};
    const bool update = is_update();
    SetChildWndText(u"IDC_INS_TITLE",
                    text(update && page == kWelcome ? u"IDS_INS_TITLE_UPDATE" : kTitles[page]));
    if (page > kWelcome && page < kFinished)
        SetChildWndText(u"IDC_INS_HEADER", text(kHeaders[page]));
    const std::string other = page == kWelcome ? OtherRecordersUser() : "";
    SetChildWndText(
        u"IDC_INS_RECORDING",
        other.empty() ? u"" : platform::format(LoadStringW(u"IDS_INS_OTHER"), to_utf16(other)));
    if (page == kWelcome) {
        SetChildWndText(u"IDC_INS_MSG1",
                        text(update ? u"IDS_INS_WELCOME_UPDATE" : u"IDS_INS_WELCOME"));
        SetChildWndText(u"IDC_INS_MSG2", text(u"IDS_INS_CONTINUE"));
    }
    if (page == kFolder) SetChildWndText(u"IDC_INS_EXPLANATION", text(u"IDS_INS_EXPLANATION"));
    if (page == kFinished) {
        SetChildWndText(u"IDC_INS_MSG1",
                        text(update ? u"IDS_INS_THANKS_UPDATE" : u"IDS_INS_THANKS"));
        const std::string entry = FirstEntry(start_);
        SetChildWndText(
            u"IDC_INS_MSG2",
            entry.empty() ? u"" : platform::format(LoadStringW(u"IDS_INS_BEGIN"), to_utf16(entry)));
        SetChildWndText(u"IDC_INS_NEXT", LoadStringW(u"IDS_INS_FINISH"));
    }
}

void InstallWizard::ShowPage(int page) {
    page_ = page;
    set_texts(page);
    make_room_for_picture();
    for (const auto& row : kPageTable) {
        CWnd* const control = GetWndItem(row.control);
        control->ShowWindow(row.shown >> page & 1 ? SW_SHOW : SW_HIDE);
        control->EnableWindow(row.enabled >> page & 1);
    }
    const bool agrees = page == kLicence && GetCtrl<Button>(u"IDC_INS_AGREE")->GetCheck();
    if (page == kLicence) GetWndItem(u"IDC_INS_NEXT")->EnableWindow(agrees);
    const char16_t* const focus = agrees ? u"IDC_INS_NEXT" : kFocus[page];
    if (focus) GetWndItem(focus)->SetFocus();
    Redraw();
}

int InstallWizard::OnCommand(CmdEvent* event) {
    if (event->code != BN_CLICKED) return Panel::OnCommand(event);
    if (event->id == Id(u"IDC_INS_NEXT")) return next(), 1;
    if (event->id == Id(u"IDC_INS_BACK")) return ShowPage(page_ - 1), 1;
    if (event->id == Id(u"IDC_INS_CANCEL")) return cancel(), 1;
    if (event->id == Id(u"IDC_INS_BROWSE")) return browse(), 1;
    if (event->id == Id(u"IDC_INS_AGREE")) return ShowPage(kLicence), 1;
    return Panel::OnCommand(event);
}

void InstallWizard::next() {
    if (page_ == kFinished) {
        const bool restart = GetCtrl<Button>(u"IDC_INS_RESTART")->GetCheck();
        if (restart && !(start_.flags & kSilent)) platform::restart_machine();
        return EndDialog(IDOK);
    }
    const bool skips_questions = is_update() || start_.flags & kAutomatic;
    ShowPage(page_ == kWelcome && skips_questions ? kCopying : page_ + 1);
    if (page_ == kCopying) thread_.StartCopy();
    if (page_ != kFinished) return;
    if (start_.flags & kAutomatic) return EndDialog(IDOK);
    if (start_.script.has_option("REBOOT") && platform::options().power) {
        GetWndItem(u"IDC_INS_RESTART")->ShowWindow(SW_SHOW);
        GetCtrl<Button>(u"IDC_INS_RESTART")->SetCheck(1);
    }
    recorder_.emplace(start_);
    show_recording();
    StartTimer(kLookTimer, kLookMs);
    // Stays in front of the consoles, which start again now and would cover the wizard.
    SetWindowPos(HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    SetForegroundWindow();
}

int InstallWizard::OnTimer(TimerEvent* event) {
    if (event->id != kLookTimer) return Panel::OnTimer(event);
    show_recording();
    return 1;
}

void InstallWizard::show_recording() {
    static constexpr const char16_t* kTexts[] = {nullptr, u"IDS_INS_STARTING", u"IDS_INS_RECORDING",
                                                 u"IDS_INS_NOT_RECORDING", u"IDS_INS_IN_VAIN"};
    const RecorderStart::State state = recorder_->Look();
    if (std::exchange(shown_state_, state) == state) return;
    SetChildWndText(u"IDC_INS_RECORDING", LoadStringW(kTexts[state]));
    const bool stands = state == RecorderStart::kNotRecording;
    if (stands) SetChildWndText(u"IDC_INS_COMMAND", to_utf16(RecorderStart::Command()));
    GetWndItem(u"IDC_INS_COMMAND")->ShowWindow(stands ? SW_SHOW : SW_HIDE);
}

void InstallWizard::cancel() {
    if (page_ == kFinished) return EndDialog(IDCANCEL);
    thread_.Suspend();
    const bool quit =
        MsgBox(text(u"IDS_INS_QUIT").c_str(), nullptr, MB_YESNO | MB_ICONQUESTION) == IDYES;
    if (quit) thread_.RequestStop();
    thread_.Resume();
    // While files are copied, the window stays until the thread has ended. When it was too late to
    // stop the thread, everything is installed then, and the last page follows.
    if (quit && page_ != kCopying) EndDialog(IDCANCEL);
}

void InstallWizard::browse() {
    for (;;) {
        FilePanel panel(kFileFolder);
        // The folder that was chosen last may yet have to be made (see OwnFolderIn).
        const std::string& target = start_.folders.target;
        panel.SetCurDir(to_utf16(FindFolder(target) ? target : FolderOf(target)).c_str());
        if (panel.DoModal() != IDOK) return;
        const std::string folder = start_.OwnFolderIn(to_utf8(panel.GetSelPath()));
        const std::string fault = start_.CheckTarget(folder);
        if (fault.empty()) {
            start_.folders.target = folder;
            SetChildWndText(u"IDC_INS_FOLDER", to_utf16(folder));
            return;
        }
        MsgBox(to_utf16(fault).c_str(), nullptr, MB_OK | MB_ICONWARNING);
    }
}

// --- What the copy thread tells -----------------------------------------------------------------

void InstallWizard::ShowProgress(int position, const std::string& status) {
    {
        std::lock_guard lock(mutex_);
        position_ = position;
        status_ = status;
    }
    post_message(m_hWnd, kMsgSetupNotify, kProgress, 0);
}

std::string InstallWizard::AskForFile(const std::string& name, const std::string& path) {
    asked_name_ = name;
    asked_path_ = path;
    answer_.clear();  // stays empty when the window is gone
    send_message(m_hWnd, kMsgSetupNotify, kQuestion, 0);
    return answer_;
}

void InstallWizard::OnFinished() { post_message(m_hWnd, kMsgSetupNotify, kCopied, 0); }

const MessageMap* InstallWizard::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_message(kMsgSetupNotify, &InstallWizard::OnSetupNotify)}};
    return &map;
}

Param InstallWizard::OnSetupNotify(Param notice, Param) {
    if (notice == kProgress) show_progress();
    if (notice == kQuestion) ask_for_file();
    if (notice == kCopied) finish();
    return 0;
}

void InstallWizard::show_progress() {
    std::lock_guard lock(mutex_);
    GetCtrl<PrgsCtrl>(u"IDC_INS_PROGRESS")->SetPos(position_);
    SetChildWndText(u"IDC_INS_STATUS", to_utf16(status_));
}

void InstallWizard::ask_for_file() {
    const std::string drive = DriveOf(asked_path_);
    const std::u16string folder = to_utf16(FolderOf(asked_path_));
    const bool floppy = drive == "A:" || drive == "B:";
    const std::u16string question =
        floppy ? platform::format(LoadStringW(u"IDS_INS_NEXT_DISK"),
                                  to_utf16(VolumeLabel(asked_name_)), to_utf16(drive))
               : platform::format(LoadStringW(u"IDS_INS_NO_FILE"), to_utf16(asked_name_), folder);
    const char16_t* const title =
        LoadStringW(floppy ? u"IDS_INS_NEXT_DISK_TITLE" : u"IDS_INS_NO_FILE_TITLE");
    FilePanel panel(kFileOpen, nullptr, 0, u"DAT file (*.dat)|*.dat||");
    panel.SetCurDir(folder.c_str());
    if (MsgBox(question.c_str(), title, MB_OKCANCEL | MB_ICONQUESTION) != IDOK) return;
    if (panel.DoModal() == IDOK) answer_ = to_utf8(panel.GetSelPath());
}

void InstallWizard::finish() {
    const CopyThread::Result result = thread_.Wait();
    installed_ = result == CopyThread::Result::kDone;
    if (installed_) return next();
    if (result != CopyThread::Result::kStopped && !(start_.flags & kSilent)) {
        const char16_t* const id =
            result == CopyThread::Result::kFailed ? u"IDS_INS_FAILED" : u"IDS_INS_ACTION_FAILED";
        const std::u16string gap = result == CopyThread::Result::kFailed ? u"" : u"\r\n\r\n";
        MsgBox((LoadStringW(id) + gap + field_text(thread_.error())).c_str(), nullptr,
               MB_OK | MB_ICONERROR);
    }
    EndDialog(IDCANCEL);
}

}  // namespace zn
