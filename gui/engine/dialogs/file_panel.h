// Lets the user choose files to open, a name to save under, or a folder:
//
//     FilePanel panel(kFileSave, nullptr, 0, u"JPG (*.jpg)|*.jpg|BMP (*.bmp)|*.bmp||", 0);
//     if (panel.DoModal() == IDOK) save(panel.GetSelPath() + kExtensions[panel.GetCurFilter()]);
#pragma once

#include "gui/engine/dialogs/files/file_browser.h"
#include "gui/engine/panels/panel.h"
#include "platform/drawing/classes/image_list.h"

namespace zn {

class ComboBox;
class ListCtrl;

class FilePanel : public Panel {
 public:
    // `type` is a FilePanelType, `flags` are FilePanelFlags.
    explicit FilePanel(uint32_t type, const char16_t* file_name = nullptr, uint32_t flags = 0,
                       const char16_t* filters = nullptr, int current_filter = 0);
    ~FilePanel() override { DestroyWindow(); }  // before the image lists, which its controls use

    // Adds pairs of a description and a pattern, each ended by '|'.
    void SetFilter(const char16_t* filters);
    void SetCurFilter(int index) { browser_.choose_filter(index); }
    int GetCurFilter() const { return browser_.filter(); }
    void SetFileName(const char16_t* name);
    void SetCurDir(const char16_t* folder);  // the folder to open first, if it exists
    void SetAllowMultiSel(int on);
    // Drives that the user cannot reach in the panel, because they hold the recordings. Bit 0 is A.
    void SetActiveDBMask(uint32_t drives) { browser_.exclude(drives); }

    // What was chosen, after IDOK; empty for an index that has none. A name to save under comes
    // without the extension of the current filter, which the caller adds.
    int GetSelCount() const { return static_cast<int>(chosen_.size()); }
    std::u16string GetSelPath(int index = 0) const;
    std::u16string GetSelFileName(int index = 0) const;
    int GetSelPath(char16_t* buffer, int size) const;  // 0 when there is none, or no room

    void OnInit(InitEvent* event) override;
    void OnMinMax(MinMaxEvent* event) override;
    int OnPreTransMsg(MSG* message) override;
    void OnOK() override;
    const MessageMap* GetMessageMap() const override;

 private:
    ListCtrl* list_ctrl() const;
    std::vector<int> selected_rows() const;
    const FileEntry* folder_to_save_in(const std::vector<int>& rows) const;
    std::u16string typed_name() const;
    void make_icons();
    void open_first_folder();
    void show_listing();
    void show_columns(ListCtrl& list);
    void show_position(ComboBox& box);
    void go_to(std::u16string folder);
    void select(const std::u16string& path);
    void open_row(int row);
    void pop_up_menu(const char16_t* menu, const char16_t* button);
    void complain(const char16_t* text_id);

    void OnPrev();
    void OnUp();
    void OnNew();
    void OnDel();
    void OnStyle();
    void OnSort();
    void OnPosSelChange();
    void OnPosDropDown();
    void OnTypeSelChange();
    void OnMenuChoice(uint32_t id);
    void OnUpdateMenuItem(CCmdUI* item);
    void OnNameChange();
    void OnListDblClk(NMHDR* notice, Param*);
    void OnListColumnClick(NMHDR* notice, Param*);
    void OnListItemChanged(NMHDR* notice, Param*);
    void OnListKeyDown(NMHDR* notice, Param*);
    void OnListGetDispInfo(NMHDR* notice, Param*);

    FileBrowser browser_;
    std::u16string file_name_, first_folder_;
    std::vector<std::u16string> positions_;  // the paths of the position box's items
    std::vector<std::u16string> chosen_;
    CImageList large_icons_, small_icons_;
};

}  // namespace zn
