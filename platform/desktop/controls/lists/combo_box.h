// A field that shows one item of a list which drops down below it. The window's text is the
// selected item's, or what the user has typed.
//
// A window that is much taller than the field, as if to make room for the list, shrinks to the
// field's height.
#pragma once

#include "platform/desktop/controls/edit/edit.h"
#include "platform/desktop/controls/lists/list_box.h"

namespace platform {

constexpr uint32_t CBS_DROPDOWN = 0x002;      // the text can be edited
constexpr uint32_t CBS_DROPDOWNLIST = 0x003;  // it cannot
constexpr uint32_t CBS_OWNERDRAWFIXED = 0x010;
constexpr uint32_t CBS_SORT = 0x100;
constexpr uint32_t CBS_HASSTRINGS = 0x200;  // every combo box has strings
constexpr uint32_t CBS_UPPERCASE = 0x2000;
constexpr uint32_t CBS_LOWERCASE = 0x4000;

// Codes of WM_COMMAND. The program's own changes of selection and text send none. A choice is told
// as CBN_SELENDOK, CBN_CLOSEUP if the list was open, and CBN_SELCHANGE.
constexpr uint32_t CBN_SELCHANGE = 1;
constexpr uint32_t CBN_SETFOCUS = 3;
constexpr uint32_t CBN_KILLFOCUS = 4;
constexpr uint32_t CBN_EDITCHANGE = 5;
constexpr uint32_t CBN_DROPDOWN = 7;
constexpr uint32_t CBN_CLOSEUP = 8;
constexpr uint32_t CBN_SELENDOK = 9;

constexpr int CB_ERR = -1;

class CComboBox : public NativeControl {
 public:
    CComboBox();
    ~CComboBox() override;

    // These work as in CListBox.
    int GetCount() const;
    int AddString(const std::u16string& text);
    int InsertString(int index, const std::u16string& text);
    int DeleteString(int index);
    void ResetContent();
    std::u16string GetLBText(int index) const;
    Param GetItemData(int index) const;
    int SetItemData(int index, Param data);
    int GetCurSel() const { return selected_; }
    int SetCurSel(int index);

    // For a box whose choice takes effect at once: keys and the wheel then open the list instead of
    // choosing from it unseen.
    void ChooseOnlyWhenOpen() { chooses_closed_ = false; }
    void ShowDropDown(bool show = true);
    bool GetDroppedState() const { return dropped_; }

    // For the text that can be edited. They work as in CEdit.
    void LimitText(int length) { edit_.LimitText(length); }
    void SetEditSel(int start, int end) { edit_.SetSel(start, end); }

    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;
    std::u16string Describe() const override;  // a line for each item, "*" before the selected

 private:
    class DropList;

    // The text that can be edited. It leaves the keys that move in the list to the box.
    class Field : public CEdit {
     public:
        explicit Field(CComboBox& box) : box_(box) {}
        Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;

     private:
        CComboBox& box_;
    };

    void paint_event(HDC dc) override;
    void layout_event() override;
    void focus_event(bool has_it, HWND other) override;
    void key_event(uint32_t key) override;
    void character_event(char16_t letter) override;
    bool wants_key(uint32_t key) const override;
    bool is_list_key(uint32_t key) const;
    bool holds_focus() const;
    int note_insertion(int index);
    int button_width() const;
    void show_text(const std::u16string& text);
    void take_typed_text();
    RECT list_rect();
    void go_to(int index);
    void choose(int index);
    bool close_list();

    std::unique_ptr<DropList> list_;  // keeps the items, and has a window once it was opened
    Field edit_{*this};
    int selected_ = -1;
    bool dropped_ = false;
    bool sets_text_ = false;
    bool chooses_closed_ = true;
};

}  // namespace platform
