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

    // Within its limits; an empty field is the least.
    int value_of(int field) const;
    int set_value(int field, int value);  // answers what it has become
    int settle(int field) { return set_value(field, value_of(field)); }
    void step(int field, int by);
    // While a number is typed: one that can no longer become right is replaced at once.
    void check_typing(int field, int least);
    bool is_setting() const { return setting_; }  // a field's change is not the user's typing

 private:
    bool setting_ = false;
};

}  // namespace zn
