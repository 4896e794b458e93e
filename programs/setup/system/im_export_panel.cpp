#include "programs/setup/system/im_export_panel.h"

#include <algorithm>

#include "app/common/shared/panel_basics.h"
#include "common/files/fs.h"
#include "config/record_types.h"
#include "gui/controls/navigation/tree_ctrl.h"
#include "gui/engine/core/ctrl_skin_engine.h"
#include "gui/engine/dialogs/file_panel.h"
#include "gui/engine/frames/frame.h"
#include "gui/engine/helpers/utilities.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/machine/options.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/setup_line.h"
#include "programs/setup/system/retention.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

constexpr char16_t kTree[] = u"IDC_CONFIG_TREE", kFolder[] = u"IDC_CONFIG_BROWSE_EDIT";

int tell_text(const std::u16string& text, uint32_t flags = 0) {
    return MsgBox(text.c_str(), LoadStringW(u"IDS_SET"), flags);
}

void check_below(TreeCtrl& tree, HTREEITEM item, bool on) {
    for (HTREEITEM child = tree.GetChildItem(item); child; child = tree.GetNextSiblingItem(child)) {
        tree.SetCheck(child, on);
        check_below(tree, child, on);
    }
}

// Tells a result such as "Not saved: Cameras, E-mail." `more` is added in either case.
void tell_result(const char16_t* success, const char16_t* failure, const SettingsParts& failed,
                 const std::u16string& more = u"") {
    std::u16string names;
    for (const SettingsPart* const part : failed)
        names += (names.empty() ? u"" : u", ") + std::u16string(LoadStringW(part->text));
    if (failed.empty()) {
        tell_text(LoadStringW(success) + more);
    } else {
        tell_text(platform::format(LoadStringW(failure), names) + more, MB_ICONERROR);
    }
}

std::u16string restart_note(const AfterLoading& after) {
    if (!after.restarts && !after.network) return u"";
    return u' ' + std::u16string(LoadStringW(platform::options().power ? u"IDS_SET_IMPORT_PC"
                                                                       : u"IDS_SET_IMPORT_REBOOT"));
}

// Saves a record that load_settings() has left unsaved (see AfterLoading).
template <class Record>
bool save_late(const Record& record, const char16_t* page) {
    if (setup_line().SaveSync(kSetupTypeOf<Record>, &record, 1)) return true;
    tell_text(platform::format(LoadStringW(u"IDS_SET_IMPORT_ERR"), LoadStringW(page)),
              MB_ICONERROR);
    return false;
}

// Does what had to wait until the popup was closed. A new address comes last: it ends the line to
// the recorder, which then restarts by itself.
void finish(const AfterLoading& after) {
    if (GetFrame() && !after.language.empty()) GetFrame()->ChangeLang(after.language.c_str());
    if (after.retention && may_delete_older(*after.retention))
        save_late(*after.retention, u"IDS_SUBCTG_SYS_SET");
    const bool moves = after.network && save_late(*after.network, u"IDS_SUBCTG_NET_INF");
    if (after.restarts && !moves) setup_line().SystemRebooting();
}

}  // namespace

void ImExportPanel::Run() {
    ImExportPanel panel;
    panel.DoModal();
    finish(panel.after_);
}

const MessageMap* ImExportPanel::GetMessageMap() const {
    using P = ImExportPanel;
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_notify(NM_CLICK, kTree, &P::OnTreeClick),
                                 on_command(u"IDC_CONFIG_BROWSE_BTN", &P::OnBrowse),
                                 on_command(u"IDC_CONFIG_EXPORT_BTN", &P::OnExport),
                                 on_command(u"IDC_CONFIG_IMPORT_BTN", &P::OnImport),
                                 on_command(u"IDC_CLOSE", &P::OnClose)}};
    return &map;
}

void ImExportPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    SetResizing(0);
    fill_tree();
}

// ---- What is saved or loaded

TreeCtrl* ImExportPanel::tree() const { return GetCtrl<TreeCtrl>(kTree); }

void ImExportPanel::fill_tree() {
    if (!tree()) return;
    const HTREEITEM root = tree()->InsertItem(LoadStringW(u"IDS_SET"));
    const char16_t* category = nullptr;
    HTREEITEM branch = 0;
    for (const SettingsPart& part : settings_parts()) {
        if (!setup_line().IsUserPms(part.right)) continue;
        if (part.category != category) {
            category = part.category;
            branch = tree()->InsertItem(LoadStringW(category), -1, 0, root);
        }
        tree()->InsertItem(LoadStringW(part.text), -1, reinterpret_cast<Param>(&part), branch);
    }
    // Folds all categories but the first, which stays open as an example of what a category holds.
    branch = tree()->GetChildItem(root);
    while ((branch = tree()->GetNextSiblingItem(branch))) tree()->Fold(branch);
}

SettingsParts ImExportPanel::chosen() const {
    SettingsParts parts;
    if (!tree()) return parts;
    const TreeCtrl& all = *tree();
    for (HTREEITEM branch = all.GetChildItem(all.GetRootItem()); branch;
         branch = all.GetNextSiblingItem(branch)) {
        for (HTREEITEM item = all.GetChildItem(branch); item; item = all.GetNextSiblingItem(item)) {
            if (all.GetCheck(item))
                parts.push_back(reinterpret_cast<const SettingsPart*>(all.GetItemData(item)));
        }
    }
    return parts;
}

// Checks or unchecks the boxes below and above the clicked one, which itself changes only after
// this function.
void ImExportPanel::OnTreeClick(NMHDR* click, Param*) {
    const auto& notice = *reinterpret_cast<const NMCTRL*>(click);
    if (!tree() || !notice.index) return;
    const HTREEITEM clicked = static_cast<HTREEITEM>(notice.data);
    const bool on = !tree()->GetCheck(clicked);
    check_below(*tree(), clicked, on);
    HTREEITEM below = clicked;
    bool below_on = on;
    for (HTREEITEM item = tree()->GetParentItem(clicked); item;
         item = tree()->GetParentItem(item)) {
        bool all = true;
        for (HTREEITEM child = tree()->GetChildItem(item); child;
             child = tree()->GetNextSiblingItem(child))
            all = all && (child == below ? below_on : tree()->GetCheck(child));
        tree()->SetCheck(item, all);
        below = item;
        below_on = all;
    }
}

// ---- Where

std::u16string ImExportPanel::folder() const {
    std::u16string typed;
    GetChildWndText(kFolder, typed);
    while (typed.ends_with(u'\\')) typed.pop_back();
    return typed.empty() ? typed : typed + u"\\";
}

void ImExportPanel::OnBrowse() {
    FilePanel panel(kFileFolder);
    panel.SetActiveDBMask(StgDevice::GetDriveMask(1, 0, 1, 0, 0, nullptr));
    if (!folder().empty()) panel.SetCurDir(folder().c_str());
    const auto alive = life();
    if (panel.DoModal() == IDOK && *alive) SetChildWndText(kFolder, panel.GetSelPath());
}

void ImExportPanel::OnExport() {
    const auto alive = life();
    const std::u16string chosen_folder = folder();
    if (chosen_folder.empty()) return tell(u"IDS_SEL_EXPORT_PATH");
    if (!is_folder_path(chosen_folder)) return tell(u"IDS_NO_FOLDER");
    const SettingsParts parts = chosen();
    if (parts.empty()) return tell(u"IDS_SEL_EXPORT_ITEM");
    const auto agrees = [&](const char16_t* question) {
        return tell_text(LoadStringW(question), MB_YESNO | MB_ICONQUESTION) == IDYES && *alive;
    };
    if (!fs_is_dir(chosen_folder.c_str()) && !agrees(u"IDS_ARE_YOU_CREATE_PATH")) return;
    const std::u16string target = chosen_folder + LoadStringW(u"IDS_EXPORT_DIR");
    // The settings in that folder may be another recorder's.
    if (fs_is_dir(target.c_str()) && !agrees(u"IDS_SET_EXPORT_REPLACE")) return;
    if (!fs_mak_dir(target.c_str()))
        return void(tell_text(LoadStringW(u"IDS_CANNOT_CREATE_PATH"), MB_ICONERROR));
    SettingsParts failed;
    {
        const WaitCursor wait;
        failed = save_settings(target, parts);
        // The drive may be pulled out at once.
        platform::flush_disk_of(platform::find_path(target));
    }
    tell_result(u"IDS_SET_EXPORT_SUCC", u"IDS_SET_EXPORT_ERR", failed);
}

void ImExportPanel::OnImport() {
    if (folder().empty()) return tell(u"IDS_SEL_EXPORT_PATH");
    if (!is_folder_path(folder())) return tell(u"IDS_NO_FOLDER");
    const SettingsParts parts = chosen();
    if (parts.empty()) return tell(u"IDS_SEL_EXPORT_ITEM");
    // The user may have chosen the folder with the settings itself, or the one above it.
    const std::u16string below = folder() + LoadStringW(u"IDS_EXPORT_DIR");
    const std::u16string source = fs_is_dir(below.c_str()) ? below : folder();
    if (!fs_is_dir(source.c_str()))
        return void(tell_text(LoadStringW(u"IDS_NOEXIST_IMPORT_PATH"), MB_ICONERROR));
    SettingsParts failed;
    {
        const WaitCursor wait;
        failed = load_settings(source, parts, after_);
    }
    tell_result(u"IDS_SET_IMPORT_SUCC", u"IDS_SET_IMPORT_ERR", failed, restart_note(after_));
}

}  // namespace zn
