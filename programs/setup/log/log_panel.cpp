#include "programs/setup/log/log_panel.h"

#include "app/panels/shared/panel_help.h"
#include "common/files/fs.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/engine/dialogs/file_panel.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/setup_line.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

constexpr char16_t kFolder[] = u"IDC_EDIT_EVTLOG_FILE", kDays[] = u"IDC_EDIT_EVTLOG_DUR";
constexpr int kLongestPath = 259, kMostDigits = 5;
constexpr int64_t kLeastDays = 2, kMostDays = 36500;

}  // namespace

const MessageMap* LogPanel::GetMessageMap() const {
    using P = LogPanel;
    static const MessageMap map{OkCancelPanel::GetMessageMap(),
                                {
                                    on_command(IDOK, &P::OnEnter),
                                    on_command(u"IDC_BUTTON_EVTLOG_FILE", &P::OnFolder),
                                    on_control(EN_KILLFOCUS, kDays, &P::OnDaysTyped),
                                    on_control(CBN_SELCHANGE, u"IDC_LOG_RANGE_COMBO", &P::OnRange),
                                    on_control(CBN_SELCHANGE, u"IDC_LOG_LEVEL_COMBO", &P::OnFilter),
                                    on_control(CBN_SELCHANGE, u"IDC_LOG_TYPE_COMBO", &P::OnFilter),
                                    on_control(CBN_SELCHANGE, u"IDC_LOG_COUNT_COMBO", &P::OnRows),
                                    on_command(u"IDC_LOG_SEARCH_BTN", &P::OnSearch),
                                    on_command(u"IDC_LOG_FIRST_BTN", &P::OnFirst),
                                    on_command(u"IDC_LOG_PREV_BTN", &P::OnPrevious),
                                    on_command(u"IDC_LOG_NEXT_BTN", &P::OnNext),
                                    on_command(u"IDC_LOG_LAST_BTN", &P::OnLast),
                                    on_command(u"IDC_LOG_GOTO_BTN", &P::OnGoTo),
                                    on_command(u"IDC_LOG_SAVEAS_BTN", &P::OnSave),
                                    on_command(u"IDC_LOG_PRINT_BTN", &P::OnPrint),
                                }};
    return &map;
}

void LogPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    prepare_search();
    loaded_ = setup_line().IsUserPms(PMS_SET_SYSSET) && setup_line().LoadSync(kSetupLog, &saved_);
    if (loaded_) return show_settings();
    for (CWnd* const control : GetWndItems()) {
        const uint32_t id = control->GetDlgCtrlID();
        control->EnableWindow(id == Id(u"IDC_OK") || id == Id(u"IDC_CANCEL"));
    }
}

void LogPanel::show_settings() {
    show_text(*this, kFolder, saved_.szPath, kLongestPath);
    show_number(*this, kDays, saved_.uDuration, kMostDigits);
    for (const LogKind& kind : kLogKinds)
        check_button(*this, kind.check, saved_.cbLogItem >> kind.type & 1);
}

cfgSET_LOG LogPanel::read_settings() const {
    cfgSET_LOG log = saved_;
    read_text(*this, kFolder, log.szPath);
    const int64_t days = read_number(*this, kDays, log.uDuration);
    if (days && days != log.uDuration)  // an empty field gives 0
        log.uDuration = static_cast<uint32_t>(std::clamp(days, kLeastDays, kMostDays));
    for (const LogKind& kind : kLogKinds) {
        const uint64_t bit = uint64_t{1} << kind.type;
        log.cbLogItem = is_checked(*this, kind.check) ? log.cbLogItem | bit : log.cbLogItem & ~bit;
    }
    return log;
}

void LogPanel::OnDaysTyped() { show_number(*this, kDays, read_settings().uDuration); }

void LogPanel::OnOK() {
    const auto alive = life();
    const cfgSET_LOG wanted = read_settings();
    if (loaded_ && !(wanted == saved_) && !save(wanted)) return;
    if (*alive) OkCancelPanel::OnOK();
}

// False when the window must stay open. First makes the new folder itself, which works because the
// recorder is on this PC, too. If the folder can't be made, saves nothing, because the recorder
// would log nothing.
bool LogPanel::save(const cfgSET_LOG& wanted) {
    const auto tell = [this](const char16_t* text_id, uint32_t flags) {
        return MsgBox(LoadStringW(text_id), LoadStringW(u"IDS_SET"), flags);
    };
    std::u16string question = LoadStringW(u"IDS_SET_CHANGE");
    if (wanted.szPath != saved_.szPath.c_str())
        question += u"\r\n" + std::u16string(LoadStringW(u"IDS_LOG_FOLDER_MOVES"));
    const int answer =
        MsgBox(question.c_str(), LoadStringW(u"IDS_SET"), MB_YESNO | MB_ICONQUESTION);
    if (answer != IDYES) return answer == IDNO;
    if (!is_folder_path(wanted.szPath.c_str())) return tell(u"IDS_NO_FOLDER", MB_ICONERROR), false;
    if (!fs_mak_dir(wanted.szPath)) return tell(u"IDS_LOG_FOLDER_FAILED", MB_ICONERROR), false;
    if (!setup_line().IsUserPms(PMS_SET_SYSSET) || !setup_line().SaveSync(kSetupLog, &wanted, 1))
        return tell(u"IDS_SET_NOT_SAVED", MB_ICONERROR), false;
    return true;
}

void LogPanel::OnFolder() {
    std::u16string folder;
    GetChildWndText(kFolder, folder);
    FilePanel panel(kFileFolder);
    panel.SetActiveDBMask(StgDevice::GetDriveMask(0, 0, 1, 1, 1, nullptr));
    if (fs_is_dir(folder.c_str())) panel.SetCurDir(folder.c_str());
    const auto alive = life();
    if (panel.DoModal() == IDOK && *alive) SetChildWndText(kFolder, panel.GetSelPath());
}

}  // namespace zn
