// What the pickers of dates and times share: fields of numbers that Tab walks through, Up and Down
// step, and Enter confirms.
#pragma once

#include "gui/controls/masked/mask_edit.h"

namespace zn {

class NumberPicker : public MaskEdit {
 public:
    using MaskEdit::MaskEdit;

    int OnKeyPress(KeyEvent* event) override;
    int OnNotify(NotifyEvent* event) override;

 protected:
    struct Limits {
        int least, most, digits;
    };
    virtual Limits limits_of(int field) const = 0;
    // Brings all fields within their limits and tells the parent.
    virtual void confirm() = 0;
    virtual void stepped(bool /*back*/) {}

    // The field's number within its limits. An empty field counts as the least, and the year 26 as
    // 2026.
    int value_of(int field) const;
    int set_value(int field, int value);  // returns the value that the field has got
    int settle(int field) { return set_value(field, value_of(field)); }
    void step(int field, int by);
    // Call this while the user types: a number that can no longer become right is replaced at once.
    void check_typing(int field, int least);
    bool is_setting() const { return setting_; }  // whether set_value() is changing a field

 private:
    bool setting_ = false;
};

}  // namespace zn
