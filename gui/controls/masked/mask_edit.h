// Text of a fixed pattern: an edit for each field, and the fixed texts painted between them.
// Items count fields and fixed texts alike; the edit of item i has the id 100 + i.
#pragma once

#include "gui/controls/masked/mask.h"
#include "gui/engine/engine.h"

namespace zn {

class Edit;

class MaskEdit : public DrawnCtrl {
 public:
    static constexpr uint32_t kDigits = 1;  // the one type of mask that limits what can be typed

    explicit MaskEdit(uint32_t type = kCtrlMaskEdit) : DrawnCtrl(type, u"MaskEdit") {}

    void SetFormat(const char16_t* mask, char16_t field_character, uint32_t type);
    void ResetFormat();
    void SetOffset(int left, int right);  // room that the items leave free

    int GetCount() const { return static_cast<int>(items_.size()); }
    int GetFieldCount() const;
    int GetNonFieldCount() const { return GetCount() - GetFieldCount(); }
    // -1 or null where there is no such field.
    int Field2Index(int field) const { return index_of(field, true); }
    int Index2Field(int item) const;
    Edit* GetEditCtrl(int item) const;
    Edit* GetFieldEditCtrl(int field) const { return GetEditCtrl(Field2Index(field)); }

    // The setters answer 0 where there is no such text.
    std::u16string GetFieldText(int field) const;
    int SetFieldText(int field, const WndText& text);
    std::u16string GetNonFieldText(int n) const;
    int SetNonFieldText(int n, const char16_t* text);
    std::u16string GetText() const;
    int SetText(const char16_t* text);  // fields beyond the text's end keep their texts

    void OnPreInit(PreInitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    void OnEnable(EnableEvent* event) override;
    void OnFocusIn(FocusEvent*) override { focus_field(0); }
    int OnMousePress(MouseEvent*) override { return focus_field(0), 1; }
    int OnPreTransMsg(MSG* message) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnChar(CharEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    std::u16string Describe() const override { return GetText(); }

 protected:
    // Called for each EN_ notification of an item's edit.
    virtual void OnEditNotify(int /*item*/, uint32_t /*code*/) {}

    // Gives the field the focus, and selects all of its text. False when there is no such field.
    bool focus_field(int field);
    int field_of(HWND window) const;  // -1: it is no field
    int field_number(int field, int otherwise) const;
    // Writes the number, filled up with leading zeros to `digits` digits, but only when that
    // changes the text.
    void set_field_number(int field, int number, int digits);

    int gap_ = 0;  // on both sides of a fixed text

 private:
    int index_of(int n, bool is_field) const;
    bool is_full(int field) const;
    void lay_out();

    std::vector<MaskItem> items_;
    std::vector<RECT> rects_;
    int left_offset_ = 0, right_offset_ = 0;
    // Counts the digits typed into the focused field since the field was selected, or since an
    // arrow, Backspace or Delete was pressed.
    int digits_typed_ = 0;
};

}  // namespace zn
