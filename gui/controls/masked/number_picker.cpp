#include "gui/controls/masked/number_picker.h"

#include <algorithm>
#include <utility>

#include "gui/controls/fields/edit.h"

namespace zn {

int NumberPicker::value_of(int field) const {
    const Limits limits = limits_of(field);
    const int typed = field_number(field, limits.least);
    const bool is_short_year = limits.digits == 4 && typed > 0 && typed < 100;
    return std::clamp(is_short_year ? 2000 + typed : typed, limits.least, limits.most);
}

int NumberPicker::set_value(int field, int value) {
    const Limits limits = limits_of(field);
    value = std::clamp(value, limits.least, limits.most);
    const bool was_setting = std::exchange(setting_, true);
    set_field_number(field, value, limits.digits);
    setting_ = was_setting;
    return value;
}

void NumberPicker::step(int field, int by) {
    set_value(field, value_of(field) + by);
    stepped(by < 0);
}

// Replaces a number that is out of range by the nearest allowed one, and selects that, so that the
// next digit overwrites it: typed as a month, "0" becomes 1, and a "3" after it gives 3.
void NumberPicker::check_typing(int field, int least) {
    const int typed = field_number(field, least);
    if (typed >= least && typed <= limits_of(field).most) return;
    set_value(field, typed);
    GetFieldEditCtrl(field)->SetSel(0, -1);
}

// From the last field Tab goes on to the panel's next control.
int NumberPicker::OnKeyPress(KeyEvent* event) {
    const int field = field_of(event->window);
    if (field < 0) return 0;
    if (event->key == VK_TAB) return focus_field(is_key_down(VK_SHIFT) ? field - 1 : field + 1);
    if (event->key != VK_UP && event->key != VK_DOWN) return MaskEdit::OnKeyPress(event);
    step(field, event->key == VK_UP ? 1 : -1);
    return 1;
}

int NumberPicker::OnNotify(NotifyEvent* event) {
    const bool enter = field_of(event->header->hwndFrom) >= 0 &&
                       event->header->code == kEditKeyPressed &&
                       reinterpret_cast<const NMCTRL*>(event->header)->index == VK_RETURN;
    if (enter) confirm();
    return enter;
}

}  // namespace zn
