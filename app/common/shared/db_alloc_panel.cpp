#include "app/common/shared/db_alloc_panel.h"

#include "gui/controls/storage/db_alloc_ctrl.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/recdb/queries/drive_queries.h"

namespace zn {
namespace {

constexpr uint32_t kMsgFormatted = 11025;
constexpr uint32_t kLastFileSystem = 3;
constexpr int kLeastCellWidth = 150;

bool is_system(const tagDbAllocItem& drive) { return drive.role == kRoleSystem; }

std::string root_of(const tagDbAllocItem& drive) {
    return native_path(format(u"%c:\\", drive.letter));
}

}  // namespace

void DbAllocPanel::SetLogicalDrv(int index, const DB_ALLOC_ITEM* given) {
    if (!given) return;
    tagDbAllocItem& drive = drives_[index] = *given;
    std::end(drive.label)[-1] = std::end(drive.folder)[-1] = 0;
    if (drive.file_system > kLastFileSystem) drive.file_system = 0;
}

std::vector<DB_ALLOC_ITEM> DbAllocPanel::allocation_list() const {
    std::vector<DB_ALLOC_ITEM> list;
    for (auto [index, drive] : drives_) {
        drive.number = list.size();
        drive.count = drives_.size();
        list.push_back(drive);
    }
    return list;
}

DbAllocCtrl* DbAllocPanel::bars() const { return GetCtrl<DbAllocCtrl>(u"IDC_DBA_ALLOC"); }

tagDbAllocItem* DbAllocPanel::find(uint32_t letter) {
    for (auto& [index, drive] : drives_) {
        if (drive.letter == letter) return &drive;
    }
    return nullptr;
}

void DbAllocPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    SetWindowPos(HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    enable_ctrl(*this, u"IDC_DBA_DIR", false);
    DbAllocCtrl* const control = bars();
    if (!control) return;
    control->SetMinAllocItem(kLeastCellWidth);
    control->SetMinFreeItem(kLeastCellWidth);
    for (const auto& [index, drive] : drives_) {
        if (drive_letter(drive.letter) != 'Z') add_bar(*control, drive);
        if (drive.total == 0) {
            SetChildWndText(u"IDC_DBA_NOTE", format(LoadStringW(u"IDS_DRIVE_NO_FOLDER"),
                                                    root_of(drive), drive.letter));
        }
    }
    show_chosen();
}

void DbAllocPanel::add_bar(DbAllocCtrl& bars, const tagDbAllocItem& drive) {
    const uint32_t letter = drive.letter;
    bars.AddDrive(letter, drive.type, drive.total, drive.file_system);
    bars.SetVolume(letter, drive.label);
    if (drive.in_use || drive.released || is_system(drive)) {
        const int entry = bars.AddDriveAlloc(letter, drive.allotted, drive.in_use, is_system(drive),
                                             drive.released && !drive.in_use);
        if (drive.in_use) {
            bars.SetAllocName(letter, entry, drive.folder);
            bars.SetSelItem(letter, entry, 1);
            had_store_ = true;
        }
    }
    bars.SetFreeSize(letter, is_system(drive) ? 0 : drive.free);
}

std::set<uint32_t> DbAllocPanel::chosen() const {
    std::set<uint32_t> letters;
    uint32_t letter;
    for (int n = 0, entry; bars() && bars()->GetSelItem(n, letter, entry); ++n)
        letters.insert(letter);
    for (const auto& [index, drive] : drives_) {
        if (is_system(drive)) letters.erase(drive.letter);
    }
    return letters;
}

// A recorder that has no drive yet needs one before its user can press OK.
void DbAllocPanel::show_chosen() {
    std::u16string list;
    for (const uint32_t letter : chosen()) list += format(list.empty() ? u"%c:" : u", %c:", letter);
    SetChildWndText(u"IDC_DBA_DIR", list);
    enable_ctrl(*this, u"IDC_OK", !formatting_ && (had_store_ || !list.empty()));
}

int DbAllocPanel::OnNotify(NotifyEvent* event) {
    if (!bars() || event->id != bars()->GetWndId()) return 0;
    const int32_t code = event->header->code;
    if (code != DbAllocCtrl::kSelectionChanged && code != DbAllocCtrl::kMarkedForRelease) return 0;
    const auto notice = *reinterpret_cast<const tagNMDbAlloc*>(event->header);
    tagDbAllocItem* const drive = find(notice.drive);
    if (!drive) return 0;

    if (code == DbAllocCtrl::kMarkedForRelease) {
        // Somebody may have set these recordings aside since the list was made.
        rename_storage(freed_path(drive->letter), released_path(drive->letter));
    } else if (bars()->IsSelItem(drive->letter, notice.entry) && !drive->in_use &&
               !is_system(*drive) && !bars()->IsFmtItem(drive->letter)) {
        offer_format(*drive, notice.entry);
    }
    show_chosen();
    return 1;
}

// Offers to format the drive that the user has just chosen. If he declines, the drive stays chosen,
// and the recorder gets it as it is. SetFmtItem notes that he was asked, so that he isn't asked
// again. About a drive with a released storage he is asked again each time, until he agrees.
void DbAllocPanel::offer_format(tagDbAllocItem& drive, int entry) {
    const std::u16string question =
        format(LoadStringW(u"IDS_DRIVE_FORMAT"), drive.letter, root_of(drive));
    const bool wanted = MsgBox(question.c_str(), LoadStringW(u"IDS_WARNING"),
                               MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
    if (!bars() || (!wanted && drive.released)) return;
    bars()->SetFmtItem(drive.letter, entry);
    if (!wanted) return;
    // Another recorder may be recording to the same folder.
    if (StorageLock(storage_path(drive.letter)).taken()) return tell_format_failed();
    set_formatting(true);
    if (formatter_.FormatDrive(m_hWnd, kMsgFormatted, drive.letter, 0, drive.total)) return;
    set_formatting(false);
    tell_format_failed();
}

void DbAllocPanel::tell_format_failed() {
    MsgBox(LoadStringW(u"IDS_DRIVE_FORMAT_FAILED"), LoadStringW(u"IDS_WARNING"), MB_ICONERROR);
}

void DbAllocPanel::set_formatting(bool on) {
    formatting_ = on;
    for (const char16_t* id : {u"IDC_DBA_ALLOC", u"IDC_CANCEL"}) enable_ctrl(*this, id, !on);
    show_chosen();
}

Param DbAllocPanel::OnFormatComplete(Param letter, Param) {
    set_formatting(false);
    tagDbAllocItem* const drive = find(letter);
    if (!drive || !bars()) return 0;
    if (!StgFormat::IsComplete()) return tell_format_failed(), 0;

    uint64_t total = 0, usable = 0, free = 0;
    GetZNBDriveInfoW(letter, total, usable, free);
    drive->total = total;
    drive->free = free;
    drive->released = 0;
    bars()->RemAllocDrive(letter);
    bars()->SetTotalSize(letter, total);
    bars()->SetFreeSize(letter, free);
    bars()->SetSelItem(letter, DbAllocCtrl::kFreeCell, 1);
    show_chosen();
    MsgBox(LoadStringW(u"IDS_DRIVE_FORMAT_COMPLETE"), LoadStringW(caption_id_));
    return 0;
}

void DbAllocPanel::OnOK() {
    if (formatting_) return;
    if (!bars()) return EndDialog(IDOK);
    const std::set<uint32_t> letters = chosen();
    if (letters.empty()) {
        if (had_store_) MsgBox(LoadStringW(u"IDS_DB_ALLOC_MSG"), LoadStringW(u"IDS_WARNING"));
        return EndDialog(IDCANCEL);
    }
    for (auto& [index, drive] : drives_) {
        if (is_system(drive) || !bars()->IsExistDrive(drive.letter)) continue;
        const bool wanted = letters.contains(drive.letter);
        if (drive.released && !wanted && !bars()->IsRelItem(drive.letter, 0))
            move_aside(released_path(drive.letter));
        if (wanted && !drive.in_use) drive.allotted = drive.total;
        drive.in_use = wanted;
    }
    EndDialog(IDOK);
}

void DbAllocPanel::OnCancel() {
    if (!formatting_) EndDialog(IDCANCEL);
}

const MessageMap* DbAllocPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_message(kMsgFormatted, &DbAllocPanel::OnFormatComplete)}};
    return &map;
}

}  // namespace zn
