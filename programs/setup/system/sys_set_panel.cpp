#include "programs/setup/system/sys_set_panel.h"

#include <algorithm>

#include "app/common/programs/programs.h"
#include "app/context/consoles/responses.h"
#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/shared/value_field.h"
#include "common/time/utime.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/masked/time_picker.h"
#include "gui/engine/frames/frame.h"
#include "programs/setup/log/log_panel.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/system/im_export_panel.h"
#include "programs/setup/system/retention.h"
#include "services/events/event_words.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr int kLeastReplayMinutes = 3;

constexpr char16_t kOnce[] = u"IDC_ONCE_REC_RADIO", kRepeat[] = u"IDC_REPEAT_REC_RADIO",
                   kNtscRadio[] = u"IDC_NTSC_RADIO", kPalRadio[] = u"IDC_PAL_RADIO",
                   kUseOutput[] = u"IDC_REC_TYPE_ARMOUT_USE",
                   kOutput[] = u"IDC_REC_TYPE_ARMOUT_COMBO",
                   kUseRestart[] = u"IDC_SYS_RESTART_USE_CHECK",
                   kRestartTime[] = u"IDC_CYCLE_TIME_TIMEPICKER",
                   kAutoDelete[] = u"IDC_AUTO_DEL_USE",
                   kRetentionType[] = u"IDC_RETENION_TYPE_COMBO",
                   kRetentionTime[] = u"IDC_RETENION_TIME_EDIT",
                   kRetentionSpin[] = u"IDC_RETENION_TIME_SPIN",
                   kLanguage[] = u"IDC_LANG_SEL_COMBO";

constexpr ValueField kCycle{u"IDC_CYCLE_SLIDER", u"IDC_CYCLE_SET_EDIT", 1, 30};  // days
constexpr DurationBoxes kDwell = {u"IDC_REC_TYPE_DWELLTIMEH_COMBO",
                                  u"IDC_REC_TYPE_DWELLTIMEM_COMBO",
                                  u"IDC_REC_TYPE_DWELLTIMES_COMBO"},
                        kReplay = {u"IDC_IPLBH_COMBO", u"IDC_IPLBM_COMBO", u"IDC_IPLBS_COMBO"},
                        kExport = {u"IDC_IBAKH_COMBO", u"IDC_IBAKM_COMBO", u"IDC_IBAKS_COMBO"};

constexpr Choice kOnOff[] = {{u"IDS_USE", 1}, {u"IDS_UNUSED", 0}};
constexpr Choice kUnits[] = {{u"IDS_RETENTION_HOUR", kKeepHours},
                             {u"IDS_RETENTION_DAY", kKeepDays},
                             {u"IDS_RETENTION_WEEK", kKeepWeeks},
                             {u"IDS_RETENTION_MONTH", kKeepMonths}};

constexpr Field<cfgSET_SYSTEM> kFields[] = {
    {u"IDC_WATERMARK_COMBO", &cfgSET_SYSTEM::uWaterMark},
    {u"IDC_WATERMARK_DISP_COMBO", &cfgSET_SYSTEM::uWaterMarkDisp},
};

// The entry of the language that is chosen; "" without one.
std::u16string chosen_language(const SkinEngine& panel) {
    const std::vector<std::u16string> all = Frame::GetLangList();
    const int index = chosen(panel, kLanguage, -1);
    return index >= 0 && index < std::ssize(all) ? all[index] : u"";
}

}  // namespace

const MessageMap* SysSetPanel::GetMessageMap() const {
    using P = SysSetPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {on_control(EN_CHANGE, kRetentionTime, &P::OnRetentionTyped),
                                 on_control(CBN_SELCHANGE, kRetentionType, &P::keep_retention),
                                 on_control(CBN_SELCHANGE, kReplay.hours, &P::keep_lengths),
                                 on_control(CBN_SELCHANGE, kReplay.minutes, &P::keep_lengths),
                                 on_control(CBN_SELCHANGE, kExport.hours, &P::keep_lengths),
                                 on_control(CBN_SELCHANGE, kExport.minutes, &P::keep_lengths),
                                 on_command(u"IDC_IMEXPORT_BTN", &P::OnCopySettings),
                                 on_command(u"IDC_SW_UPGRADE_BTN", &P::OnUpgrade),
                                 on_command(u"IDC_LOG_INFO_BTN", &P::OnLog)}};
    return &map;
}

void SysSetPanel::prepare() {
    fill_choices(*this, u"IDC_WATERMARK_COMBO", kOnOff);
    fill_choices(*this, u"IDC_WATERMARK_DISP_COMBO", kOnOff);
    fill_choices(*this, kRetentionType, kUnits);
    for (const DurationBoxes& boxes : {kDwell, kReplay, kExport}) fill_duration(*this, boxes);
    if (auto* const box = GetCtrl<ComboBox>(kLanguage)) {
        int index = 0;
        for (const std::u16string& language : Frame::GetLangList()) box->AddItem(language, index++);
    }
}

void SysSetPanel::show() {
    show_fields(*this, kFields, *system_);
    show_duration(*this, kReplay, system_->uIplbTime);
    show_duration(*this, kExport, system_->uIbakTime);
    show_duration(*this, kDwell, system_->uDwellTime);
    check_button(*this, kOnce, system_->uDbWriteType == kStopWhenFull);
    check_button(*this, kRepeat, system_->uDbWriteType != kStopWhenFull);
    check_button(*this, kNtscRadio, (system_->uVideFormat & 0xF00) == kVideoNtsc);
    check_button(*this, kPalRadio, (system_->uVideFormat & 0xF00) == kVideoPal);
    check_button(*this, kUseOutput, system_->bUseAlarmOut);
    if (auto* const box = GetCtrl<ComboBox>(kOutput)) {
        box->DeleteAllItems();
        for (int i = 0; i < setup_line().GetArmOutCount(); ++i) {
            const SetupText& name = outputs_->items.get(i).szName;
            box->AddItem(name_or_number(LoadStringW(u"IDS_ARMOUT"), i, name.c_str()), i);
        }
    }
    choose_if_listed(*this, kOutput, system_->aiAlarmOutId);

    check_button(*this, kUseRestart, system_->bUseRestart);
    show_value(*this, kCycle, system_->uRestartCycle);
    if (auto* const picker = GetCtrl<TimePicker>(kRestartTime)) {
        const int seconds = static_cast<int>(system_->utRestartTime / kSecond % (kDay / kSecond));
        picker->SetTime(seconds / 3600, seconds / 60 % 60, seconds % 60);
    }
    check_button(*this, kAutoDelete, system_->bUseDBAutoDel);
    choose_if_listed(*this, kRetentionType, system_->uRetentionType);
    show_number(*this, kRetentionTime, typed_retention_ = system_->uRetentionTime, 3);

    const std::vector<std::u16string> languages = Frame::GetLangList();
    const auto current = std::ranges::find(languages, Frame::GetCurLang());
    choose(*this, kLanguage, current == languages.end() ? 0 : current - languages.begin());
    keep_retention();
    enable_dependent();
}

// ---- Reading

void SysSetPanel::read() {
    read_fields(*this, kFields, *system_);
    read_duration(*this, kReplay, system_->uIplbTime);
    read_duration(*this, kExport, system_->uIbakTime);
    if (is_checked(*this, kNtscRadio)) system_->uVideFormat = kVideoNtsc;
    if (is_checked(*this, kPalRadio)) system_->uVideFormat = kVideoPal;
    read_full_drives();
    read_retention();

    system_->bUseRestart = is_checked(*this, kUseRestart);
    const auto* const picker = GetCtrl<TimePicker>(kRestartTime);
    if (system_->bUseRestart && picker) {
        system_->uRestartCycle = value_of(*this, kCycle, system_->uRestartCycle);
        int hour, minute, second;
        picker->GetTime(hour, minute, second);
        system_->utRestartTime = hour * kHour + minute * kMinute + second * kSecond;
    }
    const std::u16string language = chosen_language(*this);
    language_->szLang = language.empty() || language == Frame::GetCurLang()
                            ? language_.saved().szLang
                            : SetupText(language.c_str());
}

// Reads what happens when drives are full. An output that is switched on for no time counts as not
// used.
void SysSetPanel::read_full_drives() {
    const cfgSET_SYSTEM& saved = system_.saved();
    system_->uDbWriteType = is_checked(*this, kOnce) ? kStopWhenFull : kOverwriteWhenFull;
    system_->bUseAlarmOut = saved.bUseAlarmOut;
    system_->aiAlarmOutId = saved.aiAlarmOutId;
    system_->uDwellTime = saved.uDwellTime;
    if (system_->uDbWriteType != kStopWhenFull) return;
    system_->bUseAlarmOut = is_checked(*this, kUseOutput);
    if (!system_->bUseAlarmOut) return;
    system_->aiAlarmOutId = chosen(*this, kOutput, system_->aiAlarmOutId);
    read_duration(*this, kDwell, system_->uDwellTime);
    if (!system_->uDwellTime) system_->bUseAlarmOut = 0;
}

void SysSetPanel::read_retention() {
    const cfgSET_SYSTEM& saved = system_.saved();
    system_->bUseDBAutoDel = is_checked(*this, kAutoDelete);
    if (system_->bUseDBAutoDel) {
        system_->uRetentionType = chosen(*this, kRetentionType, system_->uRetentionType);
        system_->uRetentionTime = read_number(*this, kRetentionTime, system_->uRetentionTime, 3);
    } else {
        system_->uRetentionType = saved.bUseDBAutoDel ? uint8_t{kKeepHours} : saved.uRetentionType;
        system_->uRetentionTime = saved.bUseDBAutoDel ? 6 : saved.uRetentionTime;
    }
}

// ---- What the controls do to each other

void SysSetPanel::enable(bool on) {
    SetupPanel::enable(on);
    enable_ctrl(*this, u"IDC_SW_UPGRADE_BTN", on && GetUpAgentApp());
    enable_dependent();
}

void SysSetPanel::enable_dependent() {
    const bool on = is_loaded();
    const bool stops = on && is_checked(*this, kOnce),
               output = stops && is_checked(*this, kUseOutput);
    enable_ctrl(*this, kUseOutput, stops);
    for (const char16_t* const box : {kOutput, kDwell.hours, kDwell.minutes, kDwell.seconds})
        enable_ctrl(*this, box, output);
    for (const char16_t* const control : {kCycle.slider, kCycle.edit, kRestartTime})
        enable_ctrl(*this, control, on && is_checked(*this, kUseRestart));
    for (const char16_t* const control : {kRetentionType, kRetentionTime, kRetentionSpin})
        enable_ctrl(*this, control, on && is_checked(*this, kAutoDelete));
}

int SysSetPanel::OnNotify(NotifyEvent* event) {
    follow_slider(*this, kCycle, *event);
    return SetupPanel::OnNotify(event);
}

int SysSetPanel::OnCommand(CmdEvent* event) {
    follow_edit(*this, kCycle, *event);
    const int result = SetupPanel::OnCommand(event);
    if (event->code == BN_CLICKED && !is_showing()) {
        if (event->id == Id(kAutoDelete)) keep_retention();
        enable_dependent();
    }
    return result;
}

void SysSetPanel::OnRetentionTyped() {
    if (is_showing() || keeping_retention_) return;
    typed_retention_ = static_cast<int>(read_number(*this, kRetentionTime, 0, 3));
}

// Shows the number that the user typed, limited to what the chosen unit allows. Starts from the
// typed number and not from the shown one, because the unit may be chosen last: 30 hours are too
// many and become 25, but after a change to days, 30 are shown again.
void SysSetPanel::keep_retention() {
    const auto [least, most] = retention_limits(chosen(*this, kRetentionType, kKeepHours));
    join_spin(*this, kRetentionSpin, kRetentionTime, least, most);
    if (is_showing() || !is_checked(*this, kAutoDelete)) return;
    const int kept = std::clamp(typed_retention_, least, most);
    keeping_retention_ = true;
    if (kept != read_number(*this, kRetentionTime, 0, 3))
        show_number(*this, kRetentionTime, kept, 3);
    keeping_retention_ = false;
}

// Makes a replay at least three minutes long, and an export one minute, because an empty export
// copies nothing.
void SysSetPanel::keep_lengths() {
    if (is_showing()) return;
    const auto keep = [this](const DurationBoxes& boxes, int least) {
        if (!chosen(*this, boxes.hours, 0) && chosen(*this, boxes.minutes, 0) < least)
            choose(*this, boxes.minutes, least);
    };
    keep(kReplay, kLeastReplayMinutes);
    keep(kExport, 1);
}

// Saves this page first, because the dialog may load new settings over it.
void SysSetPanel::OnCopySettings() {
    const auto alive = life();
    if (!SaveChanges() || !*alive) return;
    ImExportPanel::Run();
    if (*alive) OnSvrInfo();
}

// The agent shows the file dialog. An agent that started with the PC has no screen for it.
void SysSetPanel::OnUpgrade() {
    const HWND agent = GetUpAgentApp();
    if (agent && !has_up_agent_screen()) {
        MsgBox(LoadStringW(u"IDS_SET_UPGRADE_BY_HAND"), LoadStringW(u"IDS_SET"));
    } else if (agent) {
        post_message(agent, g_uUpgradeMsg, 0, 0);
    }
}

// ---- Saving

// Limits the retention, and asks about a number that was changed by that, so that the owner sees
// what is saved.
bool SysSetPanel::check() {
    const int64_t typed = read_number(*this, kRetentionTime, 0, 3);
    keep_retention();
    read();
    return !system_->bUseDBAutoDel || typed == system_->uRetentionTime ||
           may_keep_for(*system_, typed);
}

bool SysSetPanel::is_sure() {
    return !keeps_less(*system_, system_.saved()) || may_delete_older(*system_);
}

Restart SysSetPanel::restart() const {
    const bool needed =
        system_->uVideFormat != system_.saved().uVideFormat || language_.is_changed();
    return needed ? Restart::kAsked : Restart::kNone;
}

// Switches this console to the new language. The PC's other programs take it when they start.
void SysSetPanel::on_saved(const PageRecord& record) {
    if (record.type() == kSetupLanguage && GetFrame())
        GetFrame()->ChangeLang(language_->szLang.c_str());
}

void SysSetPanel::OnLog() {
    LogPanel panel;
    panel.SetDateFormat(formats_->lpCurDateFormat);
    panel.SetTimeFormat(formats_->lpCurTimeFormat);
    const auto alive = life();
    log_ = &panel;
    panel.DoModal();
    if (*alive) log_ = nullptr;
}

void SysSetPanel::OnAnswer(const Response& answer) {
    const bool ours = current_ctx() && answer.key() == current_ctx()->GetKey();
    if (!log_ || !ours || answer.code() != response_to(kPkGetLogItem)) return;
    if (const auto records = answer.body<PKB_LOG_RSP>()) log_->AddLogRsp(*records);
}

}  // namespace zn
