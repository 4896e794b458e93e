#include "programs/setup/page/fields.h"

#include "app/panels/shared/choices.h"
#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/fields/spin_ctrl.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/loaders/loaders.h"

namespace zn {
namespace {

constexpr uint32_t kMinute = 60, kHour = 3600;
constexpr uint32_t kHoursADay = 24;

bool is_edited(const ComboBox& box) {
    return (box.GetStyle() & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST;
}

void choose_text(ComboBox& box, const char16_t* text) {
    int index = box.GetItemCount() - 1;
    while (index >= 0 && box.GetItemText(index) != text) --index;
    box.SetCurSel(index);
}

void fill_numbers(const SkinEngine& panel, ControlId id, int count) {
    auto* const box = panel.GetCtrl<ComboBox>(id);
    if (!box) return;
    box->DeleteAllItems();
    for (int number = 0; number < count; ++number) box->AddItem(WndText(number).str(), number);
}

}  // namespace

void show_text(const SkinEngine& panel, ControlId control, const char16_t* text, int limit) {
    if (auto* const edit = panel.GetCtrl<Edit>(control); edit && limit) edit->LimitText(limit);
    auto* const box = panel.GetCtrl<ComboBox>(control);
    if (box && limit) box->LimitText(limit);
    if (box) choose_text(*box, text);
    CWnd* const window = panel.GetWndItem(control);
    if (window && (!box || is_edited(*box))) SetWndText(window->m_hWnd, text);
}

void read_text(const SkinEngine& panel, ControlId control, SetupText& text) {
    if (!panel.IsExistWnd(control)) return;
    const auto* const box = panel.GetCtrl<ComboBox>(control);
    if (box && !is_edited(*box) && box->GetCurSel() < 0) return;
    std::u16string typed;
    panel.GetChildWndText(control, typed);
    if (text != typed) text = typed;
}

void show_number(const SkinEngine& panel, ControlId control, int64_t number, int limit) {
    if (auto* const button = panel.GetCtrl<Button>(control)) {
        button->SetCheck(limit ? (number & limit) == limit : number != 0);
    } else if (panel.GetCtrl<ComboBox>(control)) {
        choose_if_listed(panel, control, number);
    } else if (auto* const slider = panel.GetCtrl<SliderCtrl>(control)) {
        slider->SetPos(static_cast<int>(number));
    } else {
        show_text(panel, control, WndText(number).str().c_str(), limit);
    }
}

int64_t read_number(const SkinEngine& panel, ControlId control, int64_t number, int limit) {
    if (const auto* const button = panel.GetCtrl<Button>(control)) {
        const bool checked = button->GetCheck();
        if (limit) return checked ? number | limit : number & ~int64_t{limit};
        return checked == (number != 0) ? number : checked;
    }
    if (const auto* const box = panel.GetCtrl<ComboBox>(control))
        return box->GetCurSel() < 0 ? number : box->GetItemData(box->GetCurSel());
    if (const auto* const slider = panel.GetCtrl<SliderCtrl>(control)) return slider->GetPos();
    if (!panel.IsExistWnd(control)) return number;
    int64_t typed = 0;  // 0 for an empty field
    panel.GetChildWndText(control, typed);
    return typed;
}

void join_spin(const SkinEngine& panel, ControlId spin, ControlId edit, int least, int most) {
    auto* const arrows = panel.GetCtrl<SpinCtrl>(spin);
    CWnd* const field = panel.GetWndItem(edit);
    if (!arrows || !field) return;
    arrows->SetBuddyWnd(field->m_hWnd);
    arrows->SetRange(least, most);
}

void fill_duration(const SkinEngine& panel, const DurationBoxes& boxes) {
    fill_numbers(panel, boxes.hours, kHoursADay);
    fill_numbers(panel, boxes.minutes, 60);
    fill_numbers(panel, boxes.seconds, 60);
}

void show_duration(const SkinEngine& panel, const DurationBoxes& boxes, uint32_t seconds) {
    choose(panel, boxes.hours, seconds / kHour);
    choose(panel, boxes.minutes, seconds % kHour / kMinute);
    choose(panel, boxes.seconds, seconds % kMinute);
}

void read_duration(const SkinEngine& panel, const DurationBoxes& boxes, uint32_t& seconds) {
    const auto part = [&](const char16_t* box, uint32_t otherwise) {
        return static_cast<uint32_t>(chosen(panel, box, static_cast<int32_t>(otherwise)));
    };
    seconds = part(boxes.hours, seconds / kHour) * kHour +
              part(boxes.minutes, seconds % kHour / kMinute) * kMinute +
              part(boxes.seconds, seconds % kMinute);
}

std::u16string chosen_text(const SkinEngine& panel, ControlId id) {
    const auto* const box = panel.GetCtrl<ComboBox>(id);
    return box && box->GetCurSel() >= 0 ? box->GetItemText(box->GetCurSel()) : u"";
}

bool is_folder_path(std::u16string_view path) {
    const char16_t letter = path.empty() ? u' ' : path[0] | 0x20;
    return letter >= u'a' && letter <= u'z' && path.substr(1).starts_with(u":\\");
}

void tell(const char16_t* text_id) { MsgBox(LoadStringW(text_id), LoadStringW(u"IDS_SET")); }

}  // namespace zn
