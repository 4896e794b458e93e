#include "programs/setup/system/sys_inf_panel.h"

#include <bit>
#include <cmath>

#include "app/context/consoles/responses.h"
#include "app/panels/printing/product_name.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"
#include "gui/controls/storage/db_alloc_ctrl.h"
#include "media/base/models.h"
#include "platform/disks/drives.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/system/add_as_panel.h"
#include "services/identity/app_id.h"
#include "services/packets/store_health.h"

namespace zn {
namespace {

constexpr char16_t kDiary[] = u"IDC_AS_DIARY_INFO_LIST";
constexpr int kLongestText = 258;
constexpr uint32_t kMsgUnreadable = WM_USER + 2000;

constexpr Field<cfgSET_NETINFO> kName[] = {
    {u"IDC_SYSTEMNAME_EDIT", &cfgSET_NETINFO::szSysName, kLongestText}};
constexpr Field<cfgSET_SYS_INFO> kPlace[] = {
    {u"IDC_PLACE_INFO_EDIT", &cfgSET_SYS_INFO::szLocation, kLongestText}};

constexpr ListColumn kColumns[] = {
    {u"IDS_DATETIME", 186}, {u"IDS_NAME", 130}, {u"IDS_INF_DESCRIPTION", 484}};

// The common models are sold under one name everywhere, the others under the brand's name.
constexpr uint16_t kCommonModels = 1 | 2 | 4 | 8 | 32, kSmallModel = 64, kLargeModel = 16;

std::u16string model_text() {
    const uint16_t model = current_ctx() ? current_ctx()->GetSvrModel() : 0;
    const bool is_common = std::has_single_bit(model) && model & kCommonModels;
    const char16_t* const name =
        is_common ? GetSvrModel(model)
                  : product_name(model == kSmallModel ? kSmallModel : kLargeModel);
    return current_ctx() ? name : u"";
}

std::u16string version_text() {
    ZNVER version{};
    if (current_ctx()) current_ctx()->GetSvrVer(version);
    return version == ZNVER{}
               ? LoadStringW(u"IDS_UNKNOWN_VERSION")
               : format(IsZnOem(kOemKro) ? u"%s %d.%d.%d.%d (%08d)" : u"%s %d.%d.%d.%d (%d)",
                        LoadStringW(u"IDS_VERSION"), version.major, version.minor, version.release,
                        version.build, version.date);
}

void select_only(ListCtrl& list, int row) {
    constexpr uint32_t kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    for (int i = 0; i < list.GetItemCount(); ++i)
        list.SetItemState(i, i == row ? kChosen : 0, kChosen);
}

}  // namespace

std::u16string memory_text(uint32_t bytes) {
    constexpr const char16_t* kUnits[] = {u"bytes", u"KB", u"MB", u"GB"};
    if (bytes == UINT32_MAX) return LoadStringW(u"IDS_INF_MEMORY_MOST");
    double size = bytes;
    int unit = 0;
    for (; size > 1000; size /= 1024) ++unit;
    return format(u"%d %s", static_cast<int>(std::ceil(size)), kUnits[unit]);
}

const MessageMap* SysInfPanel::GetMessageMap() const {
    using P = SysInfPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {on_notify(LVN_ITEMCHANGED, kDiary, &P::OnNote),
                                 on_command(u"IDC_AS_DIARY_INFO_BUTTON", &P::OnAdd),
                                 on_command(u"IDC_AS_DIARY_INFO_EDIT", &P::OnChange),
                                 on_command(u"IDC_AS_DIARY_INFO_DEL", &P::OnDelete),
                                 on_message(kMsgUnreadable, &P::OnUnreadable)}};
    return &map;
}

std::u16string SysInfPanel::logged_in() const {
    return current_ctx() ? current_ctx()->GetId() : u"";
}

void SysInfPanel::prepare() { add_columns(*this, kDiary, kColumns); }

void SysInfPanel::request() {
    show_recorder();
    show_drives();
    show_text(*this, u"IDC_INF_TROUBLE", u"");
    if (!current_session()) return;
    current_session()->GetSvrSysInfo();
    // This page doesn't use the answer. But before it answers, the recorder also tells what is
    // wrong with its store, and OnAnswer shows that.
    current_session()->GetDbStgInfo();
}

void SysInfPanel::show() {
    show_fields(*this, kName, *net_);
    show_fields(*this, kPlace, *place_);
    if (!diary_.Load()) PostMessage(kMsgUnreadable);  // no box may open while the page is filled
    note_ = -1;
    fill_diary();
}

void SysInfPanel::read() {
    read_fields(*this, kName, *net_);
    read_fields(*this, kPlace, *place_);
}

void SysInfPanel::enable(bool on) {
    SetupPanel::enable(on);
    for (const char16_t* const id :
         {u"IDC_MODEL_INFO_EDIT", u"IDC_VERSION_INFO_EDIT", u"IDC_ADMIN_INFO_EDIT"})
        enable_ctrl(*this, id, false);
    enable_diary();
}

// ---- The recorder and its PC

void SysInfPanel::show_recorder() {
    show_text(*this, u"IDC_MODEL_INFO_EDIT", model_text().c_str());
    show_text(*this, u"IDC_VERSION_INFO_EDIT", version_text().c_str());
    show_text(*this, u"IDC_ADMIN_INFO_EDIT", u"admin");
}

void SysInfPanel::OnAnswer(const Response& answer) {
    if (!current_ctx() || answer.key() != current_ctx()->GetKey()) return;
    if (answer.code() == kNotifyStoreHealth) {
        const auto health = answer.body<StoreHealth>();
        return show_text(*this, u"IDC_INF_TROUBLE", health ? health->words.c_str() : u"");
    }
    if (answer.code() != response_to(kPkGetSvrSysInfo)) return;
    const auto pc = answer.body<PKB_SVRSYS_INFO_RSP>();
    if (!pc) return;
    const std::pair<const char16_t*, std::u16string> rows[] = {
        {u"IDC_OS_NAME1_LABEL", pc->system},
        {u"IDC_CPU_INFO1_LABEL", pc->processor},
        {u"IDC_LANCARD_INFO1_LABEL", pc->network_card},
        {u"IDC_GRAPHICCARD_INFO1_LABEL", pc->graphics_card},
        {u"IDC_MEMORY_SIZE_LABEL", memory_text(pc->memory)}};
    for (const auto& [id, text] : rows)
        SetChildWndText(id, text.empty() ? LoadStringW(u"IDS_INF_NONE") : text);
}

void SysInfPanel::show_drives() {
    auto* const bars = GetCtrl<DbAllocCtrl>(u"IDC_DISC_DRIVE_INFO");
    PKB_GET_STG_RSP answer;
    if (!bars || !current_session() || !current_session()->GetSyncStgInfo(&answer)) return;
    constexpr int kInformation = 1, kRoomForText = 96;
    bars->ModeChange(kInformation);
    bars->Enable(0);
    bars->SetMinAllocItem(kRoomForText);
    bars->SetMinFreeItem(kRoomForText);
    bars->RemAllDrive();
    for (const DB_ALLOC_ITEM& drive : answer.drives) {
        if (drive.letter == u'Z' || drive.letter == u'z') continue;
        // For a drive that records, `free` in the answer is the space that the recorder could still
        // get. So the drive itself is asked how much is really free.
        const auto space = platform::drive_space(static_cast<char16_t>(drive.letter));
        const int64_t used = space ? space->total - space->free : drive.total - drive.free;
        bars->AddDrive(drive.letter, drive.type, drive.total, used, drive.file_system);
        if (!drive.in_use && !drive.released && !drive.role) continue;
        const int entry = bars->AddDriveAlloc(drive.letter, drive.total, used, drive.in_use,
                                              drive.role, drive.released);
        if (entry <= 0) continue;
        bars->SetAllocName(drive.letter, entry - 1, LoadStringW(u"IDS_INF_RECORDINGS"));
        bars->SetSelItem(drive.letter, entry - 1, 1);
    }
}

// ---- The service diary

std::u16string SysInfPanel::date_text(utime date) const {
    const std::u16string day = formats_->lpCurDateFormat.c_str(),
                         time = formats_->lpCurTimeFormat.c_str();
    const std::u16string pattern = day + u" " + (time.empty() ? u"HH:mm:ss" : time);
    ZnStringW text;
    std_utimetostmstr(&text, date, day.empty() ? nullptr : pattern.c_str());
    return text.c_str();
}

void SysInfPanel::fill_diary() {
    auto* const list = GetCtrl<ListCtrl>(kDiary);
    if (!list) return;
    const int chosen = note_;  // deleting the chosen row resets note_
    list->DeleteAllItems();
    for (const DiaryItem& note : diary_.GetItems()) {
        const int row = list->InsertItem(list->GetItemCount(), date_text(note.date));
        list->SetItemText(row, 1, note.name);
        list->SetItemText(row, 2, note.desc);
    }
    note_ = chosen;
    select_only(*list, note_);
    enable_diary();
}

void SysInfPanel::OnUnreadable() { warn(u"IDS_INF_DIARY_UNREADABLE"); }

void SysInfPanel::save_diary() {
    if (!diary_.Save()) warn(u"IDS_INF_DIARY_NOT_SAVED");
}

// Everybody may change his own notes, and "admin" all.
void SysInfPanel::enable_diary() {
    const std::vector<DiaryItem>& notes = diary_.GetItems();
    const std::u16string me = logged_in();
    const bool chosen = is_loaded() && note_ >= 0 && note_ < std::ssize(notes);
    const bool may_change = chosen && (me == u"admin" || notes[note_].name == me);
    enable_ctrl(*this, u"IDC_AS_DIARY_INFO_EDIT", may_change);
    enable_ctrl(*this, u"IDC_AS_DIARY_INFO_DEL", may_change);
}

void SysInfPanel::OnNote(NMHDR* change, Param*) {
    const auto& item = *reinterpret_cast<const NMLISTVIEW*>(change);
    if (is_showing() || !(item.uChanged & LVIF_STATE)) return;
    if (item.uNewState & LVIS_SELECTED) {
        note_ = item.iItem;
    } else if (item.iItem == note_) {
        note_ = -1;
    }
    enable_diary();
}

bool SysInfPanel::ask_for_note(DiaryItem& note) {
    const auto alive = life();
    getcurutime(&note.date);
    AddAsPanel popup;
    popup.SetDate(date_text(note.date));
    popup.SetName(logged_in());
    popup.SetDesc(note.desc);
    if (popup.DoModal() != IDOK || !*alive || !is_loaded()) return false;
    note.name = popup.GetName();
    note.desc = popup.GetDesc();
    return true;
}

void SysInfPanel::OnAdd() {
    DiaryItem note;
    if (!ask_for_note(note)) return;
    diary_.Add(note);
    note_ = static_cast<int>(diary_.GetItems().size()) - 1;
    fill_diary();
    save_diary();
}

void SysInfPanel::OnChange() {
    const int index = note_;
    if (index < 0 || index >= std::ssize(diary_.GetItems())) return;
    DiaryItem note = diary_.GetItems()[index];
    if (!ask_for_note(note)) return;
    diary_.Replace(index, note);
    fill_diary();
    save_diary();
}

void SysInfPanel::OnDelete() {
    diary_.Delete(std::exchange(note_, -1));
    fill_diary();
    save_diary();
}

}  // namespace zn
