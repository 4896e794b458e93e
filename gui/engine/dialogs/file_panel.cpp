#include "gui/engine/dialogs/file_panel.h"

#include <algorithm>

#include "common/files/fs.h"
#include "common/program/module_path.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/lists/list_ctrl.h"
#include "gui/engine/dialogs/input_panel.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/helpers/utilities.h"
#include "platform/desktop/menus/menu.h"
#include "platform/drawing/colours.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

constexpr char16_t kPosition[] = u"IDC_FILE_POS", kList[] = u"IDC_FILE_LIST",
                   kName[] = u"IDC_FILE_NAME", kType[] = u"IDC_FILE_TYPE";

constexpr POINT kSmallest{560, 400};
constexpr int kSmallIcon = 16, kLargeIcon = 32;
constexpr const char16_t* kSymbols[] = {u"storage", u"folder", u"insert_drive_file"};  // by kind

struct Column {
    const char16_t* title;
    int format, width;  // the first column gets what the others leave
};
constexpr Column kFileTitles[kFileColumns] = {{u"IDS_FILE_COLUMN_NAME", LVCFMT_LEFT, 0},
                                              {u"IDS_FILE_COLUMN_SIZE", LVCFMT_RIGHT, 100},
                                              {u"IDS_FILE_COLUMN_TYPE", LVCFMT_LEFT, 100},
                                              {u"IDS_FILE_COLUMN_MODIFIED", LVCFMT_LEFT, 140}};
constexpr Column kDriveTitles[kFileColumns] = {{u"IDS_FILE_COLUMN_NAME", LVCFMT_LEFT, 0},
                                               {u"IDS_FILE_COLUMN_TYPE", LVCFMT_LEFT, 140},
                                               {u"IDS_FILE_COLUMN_TOTAL", LVCFMT_RIGHT, 100},
                                               {u"IDS_FILE_COLUMN_FREE", LVCFMT_RIGHT, 100}};

struct MenuItem {
    const char16_t* id;
    bool sorts;
    int value;  // the column to sort by, or the view
};
constexpr MenuItem kMenuItems[] = {
    {u"IDM_FILE_STYLE_ICON", false, LVS_ICON}, {u"IDM_FILE_STYLE_SMALL", false, LVS_SMALLICON},
    {u"IDM_FILE_STYLE_LIST", false, LVS_LIST}, {u"IDM_FILE_STYLE_DETAIL", false, LVS_REPORT},
    {u"IDM_FILE_SORT_NAME", true, 0},          {u"IDM_FILE_SORT_SIZE", true, 1},
    {u"IDM_FILE_SORT_TYPE", true, 2},          {u"IDM_FILE_SORT_DATE", true, 3},
    {u"IDM_FILE_DRIVE_SORT_NAME", true, 0},    {u"IDM_FILE_DRIVE_SORT_TYPE", true, 1},
    {u"IDM_FILE_DRIVE_SORT_TOTAL", true, 2},   {u"IDM_FILE_DRIVE_SORT_FREE", true, 3},
};

const MenuItem& menu_item(uint32_t id) {
    return *std::ranges::find(kMenuItems, id, [](const MenuItem& item) { return Id(item.id); });
}

struct Wording {
    const char16_t *title, *button;
};
Wording wording_of(uint32_t type) {
    if (type == kFileSave) return {u"IDS_FILE_TITLE_SAVE", u"IDS_FILE_SAVE"};
    if (type == kFileFolder) return {u"IDS_FILE_TITLE_SELECT", u"IDS_FILE_SELECT"};
    return {u"IDS_FILE_TITLE_OPEN", u"IDS_FILE_OPEN"};
}

}  // namespace

FilePanel::FilePanel(uint32_t type, const char16_t* file_name, uint32_t flags,
                     const char16_t* filters, int current_filter)
    : Panel(1, u"IDP_FILE") {
    browser_.type = type;
    browser_.flags = flags;
    SetFileName(file_name);
    SetFilter(filters);
    SetCurFilter(current_filter);
}

const MessageMap* FilePanel::GetMessageMap() const {
    static const MessageMap map = [this] {
        MessageMap made{Panel::GetMessageMap(),
                        {on_command(u"IDC_FILE_OPEN", &FilePanel::OnOK),
                         on_command(u"IDC_FILE_CANCEL", &FilePanel::OnCancel),
                         on_command(u"IDC_FILE_PREV", &FilePanel::OnPrev),
                         on_command(u"IDC_FILE_UP", &FilePanel::OnUp),
                         on_command(u"IDC_FILE_NEW", &FilePanel::OnNew),
                         on_command(u"IDC_FILE_DEL", &FilePanel::OnDel),
                         on_command(u"IDC_FILE_STYLE", &FilePanel::OnStyle),
                         on_command(u"IDC_FILE_SORT", &FilePanel::OnSort),
                         on_control(CBN_SELCHANGE, kPosition, &FilePanel::OnPosSelChange),
                         on_control(CBN_DROPDOWN, kPosition, &FilePanel::OnPosDropDown),
                         on_control(CBN_SELCHANGE, kType, &FilePanel::OnTypeSelChange),
                         on_control(EN_CHANGE, kName, &FilePanel::OnNameChange),
                         on_notify(NM_DBLCLK, kList, &FilePanel::OnListDblClk),
                         on_notify(LVN_COLUMNCLICK, kList, &FilePanel::OnListColumnClick),
                         on_notify(LVN_ITEMCHANGED, kList, &FilePanel::OnListItemChanged),
                         on_notify(LVN_KEYDOWN, kList, &FilePanel::OnListKeyDown),
                         on_notify(LVN_GETDISPINFO, kList, &FilePanel::OnListGetDispInfo)}};
        for (const MenuItem& item : kMenuItems) {
            made.entries.push_back(on_command_range(item.id, item.id, &FilePanel::OnMenuChoice));
            made.entries.push_back(on_update(item.id, &FilePanel::OnUpdateMenuItem));
        }
        return made;
    }();
    return &map;
}

// ---- For the caller

void FilePanel::SetFilter(const char16_t* filters) {
    for (const FileFilter& filter : parse_filters(filters ? filters : u""))
        browser_.filters.push_back(filter);
}

void FilePanel::SetFileName(const char16_t* name) {
    if (name && *name) file_name_ = name;
}

void FilePanel::SetCurDir(const char16_t* folder) {
    if (folder && fs_is_dir(folder)) first_folder_ = full_path(folder);
}

void FilePanel::SetAllowMultiSel(int on) {
    browser_.flags = on ? browser_.flags | kFileMultiSel : browser_.flags & ~kFileMultiSel;
}

std::u16string FilePanel::GetSelPath(int index) const {
    return index >= 0 && index < GetSelCount() ? chosen_[index] : u"";
}

std::u16string FilePanel::GetSelFileName(int index) const {
    return platform::name_of(GetSelPath(index));
}

int FilePanel::GetSelPath(char16_t* buffer, int size) const {
    const std::u16string path = GetSelPath();
    if (!buffer || path.empty() || std::ssize(path) >= size) return 0;
    std::copy_n(path.c_str(), path.size() + 1, buffer);
    return 1;
}

// ---- Showing

ListCtrl* FilePanel::list_ctrl() const { return GetCtrl<ListCtrl>(kList); }

std::vector<int> FilePanel::selected_rows() const {
    std::vector<int> rows;
    const ListCtrl* const list = list_ctrl();
    for (int row = -1; list && (row = list->GetNextItem(row, LVNI_SELECTED)) >= 0;)
        rows.push_back(row);
    return rows;
}

std::u16string FilePanel::typed_name() const { return window_title(handle_of(GetWndItem(kName))); }

void FilePanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    RecalcLayout(1, 0);
    chosen_.clear();
    SetTitle(LoadStringW(wording_of(browser_.type).title));
    SetChildWndText(u"IDC_FILE_OPEN", LoadStringW(wording_of(browser_.type).button));
    make_icons();

    if (ListCtrl* const list = list_ctrl()) {
        const bool several = browser_.type == kFileOpen && browser_.flags & kFileMultiSel;
        list->ModifyStyle(LVS_TYPEMASK | LVS_SINGLESEL,
                          LVS_REPORT | LVS_SHOWSELALWAYS | (several ? 0 : LVS_SINGLESEL));
        list->SetImageList(&large_icons_, LVSIL_NORMAL);
        list->SetImageList(&small_icons_, LVSIL_SMALL);
    }
    if (auto* const box = GetCtrl<ComboBox>(kPosition)) box->SetImgList(&small_icons_);
    if (auto* const box = GetCtrl<ComboBox>(kType)) {
        for (const FileFilter& filter : browser_.filters) box->AddItem(filter.description);
        box->SetCurSel(browser_.filter());
    }
    for (const char16_t* id : {kType, u"IDC_FILE_TYPE_LBL"}) {
        if (browser_.filters.empty()) show_window(handle_of(GetWndItem(id)), SW_HIDE);
    }
    browser_.choose_filter(browser_.filter());
    open_first_folder();
    if (!file_name_.empty()) SetChildWndText(kName, file_name_);
}

void FilePanel::OnMinMax(MinMaxEvent* event) { event->info->ptMinTrackSize = kSmallest; }

void FilePanel::make_icons() {
    for (const auto& [icons, size] :
         {std::pair{&small_icons_, kSmallIcon}, {&large_icons_, kLargeIcon}}) {
        icons->Create(size, size);
        for (const char16_t* symbol : kSymbols) {
            const HICON icon = symbol_icon(symbol, size, look::kMuted);
            icons->Add(icon);
            DestroyIcon(icon);
        }
    }
}

// Lists `first_folder_`, or the program's folder when `first_folder_` is empty. A panel that asks
// for a folder, and was given no name, lists the folder above instead: for "D:\a\b" it lists
// "D:\a", with "b" selected.
void FilePanel::open_first_folder() {
    ZnStringW own;
    GetModuleDir(own);
    const std::u16string first = first_folder_.empty() ? own.str() : first_folder_;
    const std::u16string above = platform::folder_above(first);
    const bool among_others = browser_.type == kFileFolder && file_name_.empty() && !above.empty();
    if (!browser_.list(among_others ? above : first)) browser_.list(u"");
    show_listing();
    if (among_others) select(first);
}

void FilePanel::show_listing() {
    if (ListCtrl* const list = list_ctrl()) {
        LockWnd lock(list);
        list->DeleteAllItems();
        show_columns(*list);
        for (int row = 0; row < std::ssize(browser_.entries()); ++row) {
            list->InsertItem(row, LPSTR_TEXTCALLBACK, I_IMAGECALLBACK);
            for (int column = 1; column < kFileColumns; ++column)
                list->SetItemText(row, column, LPSTR_TEXTCALLBACK);
        }
    }
    if (auto* const box = GetCtrl<ComboBox>(kPosition)) show_position(*box);
    enable_window(handle_of(GetWndItem(u"IDC_FILE_PREV")), browser_.can_go_back());
    for (const char16_t* id : {u"IDC_FILE_UP", u"IDC_FILE_NEW"})
        enable_window(handle_of(GetWndItem(id)), !browser_.folder().empty());
    enable_window(handle_of(GetWndItem(u"IDC_FILE_DEL")),
                  !browser_.folder().empty() && !(browser_.flags & kFileNoDelete));
    redraw_window(m_hWnd, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

void FilePanel::show_columns(ListCtrl& list) {
    const auto& columns = browser_.folder().empty() ? kDriveTitles : kFileTitles;
    int rest = width_of(window_rect(list.m_hWnd)) - 2 * system_metric(SM_CXVSCROLL);
    for (const Column& column : columns) rest -= column.width;
    while (list.DeleteColumn(0)) continue;
    for (int index = 0; index < kFileColumns; ++index) {
        const Column& column = columns[index];
        list.InsertColumn(index, LoadStringW(column.title), column.format,
                          index == 0 ? rest : column.width);
    }
}

// Fills the box with the drives. Below the drive of the listed folder come the folders that lead to
// it.
void FilePanel::show_position(ComboBox& box) {
    std::vector<std::u16string> way;
    for (std::u16string path = browser_.folder(); !path.empty();
         path = platform::folder_above(path))
        way.insert(way.begin(), path);

    box.DeleteAllItems();
    positions_.clear();
    const auto add = [&](const std::u16string& path, const std::u16string& text,
                         FileEntry::Kind kind, int indent) {
        tagComboBoxItem item;
        item.mask = CtrlItem::kText | CtrlItem::kImage | CtrlItem::kIndent;
        item.text = text;
        item.image = kind;
        item.indent = indent;
        box.AddItem(&item);
        if (path == browser_.folder()) box.SetCurSel(positions_.size());
        positions_.push_back(path);
    };
    if (way.empty()) add(u"", LoadStringW(u"IDS_FILE_DRIVES"), FileEntry::kDrive, 0);
    for (const FileEntry& drive : browser_.offered_drives()) {
        add(drive.path, drive.name, FileEntry::kDrive, 0);
        for (int depth = 1; depth < std::ssize(way) && way[0] == drive.path; ++depth)
            add(way[depth], platform::name_of(way[depth]), FileEntry::kFolder, depth);
    }
}

void FilePanel::OnListGetDispInfo(NMHDR* notice, Param*) {
    LVITEMW& item = reinterpret_cast<NMLVDISPINFO*>(notice)->item;
    if (item.iItem < 0 || item.iItem >= std::ssize(browser_.entries())) return;
    const FileEntry& entry = browser_.entries()[item.iItem];
    item.text = entry.text(item.iSubItem);
    item.iImage = entry.kind;
    item.mask |= LVIF_STATE;
    item.stateMask = LVIS_CUT;
    item.state = entry.attributes & kAttrHidden ? LVIS_CUT : 0;
}

void FilePanel::select(const std::u16string& path) {
    ListCtrl* const list = list_ctrl();
    const int row = browser_.find(path);
    if (!list || row < 0) return;
    list->SetSelectionMark(row);
    list->SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    list->EnsureVisible(row);
}

void FilePanel::complain(const char16_t* text_id) {
    MsgBox(LoadStringW(text_id), nullptr, MB_ICONERROR);
}

// ---- Moving about

// Clears the typed name of a folder or of a file to open, because it meant something only in the
// folder where it was typed. A name to save under stays.
void FilePanel::go_to(std::u16string folder) {
    if (browser_.list(folder) && browser_.type != kFileSave) SetChildWndText(kName, u"");
    show_listing();
}

void FilePanel::OnUp() { go_to(platform::folder_above(browser_.folder())); }

void FilePanel::OnPrev() {
    browser_.go_back();
    go_to(browser_.folder());
}

void FilePanel::OnPosSelChange() {
    const int index = GetCtrl<ComboBox>(kPosition)->GetCurSel();
    if (index >= 0 && index < std::ssize(positions_)) go_to(positions_[index]);
}

// A stick may have been plugged in since the list was filled.
void FilePanel::OnPosDropDown() { show_position(*GetCtrl<ComboBox>(kPosition)); }

void FilePanel::OnTypeSelChange() {
    browser_.choose_filter(GetCtrl<ComboBox>(kType)->GetCurSel());
    show_listing();  // first, because a new name looks for the selected rows among the entries
    // Otherwise the extension in the name would choose the old type again.
    if (browser_.type == kFileSave) SetChildWndText(kName, browser_.name_for_filter(typed_name()));
}

void FilePanel::open_row(int row) {
    if (row < 0 || row >= std::ssize(browser_.entries())) return;
    const FileEntry& entry = browser_.entries()[row];
    entry.kind == FileEntry::kFile ? OnOK() : go_to(entry.path);
}

void FilePanel::OnListDblClk(NMHDR* notice, Param*) {
    open_row(reinterpret_cast<NMLISTVIEW*>(notice)->iItem);
}

void FilePanel::OnListKeyDown(NMHDR* notice, Param*) {
    const uint32_t key = reinterpret_cast<NMLVKEYDOWN*>(notice)->wVKey;
    if (key == VK_BACK) OnUp();
    if (key == 'A' && is_key_down(VK_CONTROL) && !list_ctrl()->IsStyle(LVS_SINGLESEL))
        list_ctrl()->SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
}

// Enter first opens a selected folder, or lists by a typed pattern or folder. Only otherwise does
// it confirm the choice.
int FilePanel::OnPreTransMsg(MSG* message) {
    if (message->message != WM_KEYDOWN || message->wParam != VK_RETURN)
        return Panel::OnPreTransMsg(message);
    const std::vector<int> rows = selected_rows();
    if (message->hwnd == handle_of(list_ctrl()) && rows.size() == 1) return open_row(rows[0]), 1;

    const std::u16string name = typed_name(), path = browser_.path_of(name);
    if (message->hwnd != handle_of(GetWndItem(kName)) || name.empty() || !rows.empty()) return 0;
    if (name.find_first_of(u"*?") != name.npos) {
        browser_.set_pattern(name);
    } else if (path.empty() || !browser_.list(path)) {
        return 0;
    }
    SetChildWndText(kName, browser_.type == kFileSave ? file_name_ : u"");
    show_listing();
    return 1;
}

// ---- Choosing

void FilePanel::OnListItemChanged(NMHDR* notice, Param*) {
    const NMLISTVIEW& change = *reinterpret_cast<NMLISTVIEW*>(notice);
    if (!(change.uNewState & ~change.uOldState & LVIS_SELECTED) || browser_.type == kFileOpen)
        return;
    const FileEntry& entry = browser_.entries()[change.iItem];
    if (entry.kind == (browser_.type == kFileSave ? FileEntry::kFile : FileEntry::kFolder))
        SetChildWndText(kName, entry.name);
}

// Null when no folder is selected, or the panel is not for saving.
const FileEntry* FilePanel::folder_to_save_in(const std::vector<int>& rows) const {
    if (browser_.type != kFileSave || rows.size() != 1) return nullptr;
    const FileEntry& entry = browser_.entries()[rows[0]];
    return entry.kind == FileEntry::kFile ? nullptr : &entry;
}

// A new text in the name field clears the selection in the list. Two selections stay: a folder to
// save in, and a single row that has this name.
void FilePanel::OnNameChange() {
    const std::vector<int> rows = selected_rows();
    if (rows.empty() || folder_to_save_in(rows) ||
        (rows.size() == 1 && browser_.find(browser_.path_of(typed_name())) == rows[0]))
        return;
    list_ctrl()->SetItemState(-1, 0, LVIS_SELECTED);
}

void FilePanel::OnOK() {
    using Verdict = FileBrowser::Verdict;
    const std::vector<int> rows = selected_rows();
    // A selected folder is opened first, so that the user sees where he saves.
    if (const FileEntry* const folder = folder_to_save_in(rows)) return go_to(folder->path);
    const Verdict verdict = browser_.confirm(typed_name(), rows);
    if (auto* const box = GetCtrl<ComboBox>(kType)) box->SetCurSel(browser_.filter());
    switch (verdict.kind) {
        case Verdict::kRefused:
            return complain(verdict.reason);
        case Verdict::kListed:
            show_listing();
            SetChildWndText(kName, browser_.type == kFileSave ? file_name_ : u"");
            return;
        case Verdict::kChosenIfReplaced:
            if (MsgBox(LoadStringW(u"IDS_FILE_MSG_OVERWRITE"), nullptr,
                       MB_YESNO | MB_ICONQUESTION) != IDYES)
                return;
            [[fallthrough]];
        case Verdict::kChosen:
            chosen_ = verdict.paths;
            Panel::OnOK();
    }
}

// ---- The tools

void FilePanel::OnNew() {
    InputPanel input(LoadStringW(u"IDS_FILE_NEW_DESC"), nullptr, LoadStringW(u"IDS_FILE_NEW"));
    if (input.DoModalOver(this) != IDOK) return;
    const std::u16string made = browser_.make_folder(input.GetInputText());
    show_listing();
    if (!made.empty()) return select(made);
    complain(is_plain_name(input.GetInputText()) ? u"IDS_FILE_MSG_NOT_MADE"
                                                 : u"IDS_FILE_MSG_BAD_NAME");
}

void FilePanel::OnDel() {
    const std::vector<int> rows = selected_rows();
    if (rows.empty()) return;
    const bool marked = std::ranges::count(rows, list_ctrl()->GetSelectionMark());
    const FileEntry entry = browser_.entries()[marked ? list_ctrl()->GetSelectionMark() : rows[0]];
    const std::u16string question = LoadStringW(u"IDS_FILE_MSG_WANT_DEL") + (u'\n' + entry.path);
    if (MsgBox(question.c_str(), nullptr, MB_YESNO | MB_ICONQUESTION) != IDYES) return;
    const bool removed = browser_.remove(entry);
    go_to(browser_.folder());
    if (!removed) complain(u"IDS_FILE_MSG_NOT_DELETED");
}

void FilePanel::pop_up_menu(const char16_t* menu, const char16_t* button) {
    const RECT rect = window_rect(handle_of(GetWndItem(button)));
    CMenu(LoadMenuW(menu)).TrackPopupMenu({rect.left, rect.bottom}, this);
}

void FilePanel::OnStyle() { pop_up_menu(u"IDM_FILE_STYLE", u"IDC_FILE_STYLE"); }

void FilePanel::OnSort() {
    pop_up_menu(browser_.folder().empty() ? u"IDM_FILE_DRIVE_SORT" : u"IDM_FILE_SORT",
                u"IDC_FILE_SORT");
}

void FilePanel::OnListColumnClick(NMHDR* notice, Param*) {
    browser_.sort_by(reinterpret_cast<NMLISTVIEW*>(notice)->iSubItem);
    show_listing();
}

void FilePanel::OnMenuChoice(uint32_t id) {
    const MenuItem& item = menu_item(id);
    if (item.sorts) browser_.sort_by(item.value);
    if (!item.sorts && list_ctrl()) list_ctrl()->ModifyStyle(LVS_TYPEMASK, item.value);
    show_listing();
}

void FilePanel::OnUpdateMenuItem(CCmdUI* shown) {
    const MenuItem& item = menu_item(shown->m_nID);
    const int view = window_style(handle_of(list_ctrl())) & LVS_TYPEMASK;
    shown->SetCheck(item.value == (item.sorts ? browser_.sort_column() : view));
}

}  // namespace zn
