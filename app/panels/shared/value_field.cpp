#include "app/panels/shared/value_field.h"

#include <algorithm>

#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"

namespace zn {
namespace {

// The digits, and a leading minus if the range has negative numbers.
std::u16string number_in(const std::u16string& typed, bool may_be_negative) {
    std::u16string number;
    for (const char16_t c : typed) {
        if ((c >= u'0' && c <= u'9') || (c == u'-' && number.empty() && may_be_negative))
            number += c;
    }
    return number;
}

}  // namespace

void show_value(const SkinEngine& panel, const ValueField& field, int value) {
    value = std::clamp(value, field.least, field.most);
    if (auto* const slider = panel.GetCtrl<SliderCtrl>(field.slider)) {
        slider->SetRange(field.least, field.most);
        slider->SetPos(value);
    }
    auto* const edit = panel.GetCtrl<Edit>(field.edit);
    if (!edit) return;
    int64_t shown = 0;
    edit->GetWndText(shown);
    // An empty edit reads as 0. So when `value` is 0, an edit that the user has just emptied to
    // type into it stays empty.
    if (shown != value || !edit->IsFocus()) edit->SetWndText(value);
}

int value_of(const SkinEngine& panel, const ValueField& field, int otherwise) {
    const auto* const slider = panel.GetCtrl<SliderCtrl>(field.slider);
    return slider ? slider->GetPos() : otherwise;
}

bool follow_slider(const SkinEngine& panel, const ValueField& field, const NotifyEvent& event) {
    if (event.id != Id(field.slider) || event.header->code != kSliderMoving) return false;
    show_value(panel, field, value_of(panel, field, field.least));
    return true;
}

bool follow_edit(const SkinEngine& panel, const ValueField& field, const CmdEvent& event) {
    if (event.id != Id(field.edit)) return false;
    if (event.code == EN_KILLFOCUS) show_value(panel, field, value_of(panel, field, field.least));
    if (event.code != EN_CHANGE) return false;
    auto* const edit = panel.GetCtrl<Edit>(field.edit);
    auto* const slider = panel.GetCtrl<SliderCtrl>(field.slider);
    if (!edit || !slider) return false;
    std::u16string typed;
    edit->GetWndText(typed);
    std::u16string number = number_in(typed, field.least < 0);
    int64_t value = 0;
    for (const char16_t c : number) {
        if (c != u'-' && value <= field.most - int64_t{field.least})
            value = value * 10 + (c - u'0');
    }
    if (number.starts_with(u'-')) value = -value;
    const int within = static_cast<int>(std::clamp<int64_t>(value, field.least, field.most));
    // Doesn't correct an unfinished number: an empty text, a single minus, or a number that may
    // still grow into the range, such as 1 on the way to 15.
    const bool is_begun = number.empty() || number == u"-";
    const bool may_grow = value >= 0 && value < field.least;
    if (!is_begun && !may_grow && value != within) number = WndText(within).str();
    if (!is_begun) slider->SetPos(within);
    if (number == typed) return !is_begun;
    edit->SetWndText(number);  // this calls follow_edit again
    edit->SetSel(static_cast<int>(number.size()), static_cast<int>(number.size()));
    return false;
}

}  // namespace zn
