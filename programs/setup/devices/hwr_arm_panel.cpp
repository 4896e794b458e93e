#include "programs/setup/devices/hwr_arm_panel.h"

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "platform/machine/options.h"
#include "programs/setup/devices/alarm_links.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/list_items.h"
#include "services/events/event_words.h"

namespace zn {
namespace {

constexpr char16_t kContacts[] = u"IDC_ARM_CONTACTS", kInput[] = u"IDC_ARM_NUMBER_COMBO",
                   kRepeats[] = u"IDC_ARM_DISCARDTIME_COMBO",
                   kOutput[] = u"IDC_ARMOUT_NUMBER_COMBO", kLinks[] = u"IDC_ARMOUT_LINKS";
const PresetBoxes kPreset = {u"IDC_ARMIN_PTZCAM_COMBO", u"IDC_ARMIN_PRESET_COMBO"};
constexpr int kLongestName = 127, kLongestTime = 60;

constexpr Field<cfgSET_ARMIN_ITEM> kInputFields[] = {
    {u"IDC_ARM_NAME_EDIT", &cfgSET_ARMIN_ITEM::szName, kLongestName},
    {kRepeats, &cfgSET_ARMIN_ITEM::uDiscardTime},
};
constexpr Field<cfgSET_EVT_ARMIN_ITEM> kEventFields[] = {
    {u"IDC_ARM_PRERECTIME_COMBO", &cfgSET_EVT_ARMIN_ITEM::uPreRecTime},
    {u"IDC_ARM_RECTIME_COMBO", &cfgSET_EVT_ARMIN_ITEM::uPostRecTime},
    {u"IDC_ARM_FULLSCR_COMBO", &cfgSET_EVT_ARMIN_ITEM::uFullScreen},
};
constexpr Field<cfgSET_ARMOUT_ITEM> kOutputFields[] = {
    {u"IDC_ARMOUT_TIME_COMBO", &cfgSET_ARMOUT_ITEM::nRunTime},
};

std::u16string seconds_text(const std::u16string& number) {
    return format(u"%s %s", number, LoadStringW(u"IDS_SEC"));
}

void add_seconds(ComboBox* box, int first, int last, int unit = 1) {
    for (int i = first; box && i <= last; ++i)
        box->AddItem(seconds_text(format(u"%d", i)), i * unit);
}

void add_numbers(ComboBox* box, const char16_t* word, int count) {
    if (!box || box->GetItemCount() == count) return;
    box->DeleteAllItems();
    for (int i = 0; i < count; ++i) box->AddItem(format(u"%s %d", LoadStringW(word), i + 1), i);
}

}  // namespace

const MessageMap* HwrArmPanel::GetMessageMap() const {
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {
                                    on_control(CBN_SELCHANGE, kInput, &HwrArmPanel::OnInput),
                                    on_control(CBN_SELCHANGE, kOutput, &HwrArmPanel::OnOutput),
                                }};
    return &map;
}

void HwrArmPanel::prepare() {
    add_seconds(GetCtrl<ComboBox>(u"IDC_ARM_PRERECTIME_COMBO"), 1, kLongestTime);
    add_seconds(GetCtrl<ComboBox>(u"IDC_ARM_RECTIME_COMBO"), 1, kLongestTime);
    if (auto* const box = GetCtrl<ComboBox>(u"IDC_ARM_FULLSCR_COMBO")) {
        box->AddItem(LoadStringW(u"IDS_UNUSED"), 0);
        add_seconds(box, 3, kLongestTime);
    }
    if (auto* const box = GetCtrl<ComboBox>(kRepeats)) {
        for (const auto& [text, ms] :
             {std::pair(u"0", 0), {u"0.3", 300}, {u"0.5", 500}, {u"0.8", 800}})
            box->AddItem(seconds_text(text), ms);
        add_seconds(box, 1, kLongestTime, 1000);
    }
    if (auto* const box = GetCtrl<ComboBox>(u"IDC_ARMOUT_TIME_COMBO")) {
        add_seconds(box, 1, 10);
        for (const int seconds : {15, 20, 25, 30, 40, 50})
            box->AddItem(seconds_text(format(u"%d", seconds)), seconds);
        for (const int minutes : {1, 2, 3, 5, 7, 10, 30, 60})
            box->AddItem(format(u"%d %s", minutes, LoadStringW(u"IDS_MINUTE")), minutes * 60);
    }
    if (auto* const cells = GetCtrl<CamSelCtrl>(kLinks)) cells->SetColCount(4);
    if (platform::options().alarm_box)
        SetChildWndText(u"IDC_ARM_CONTACTS_NOTE", LoadStringW(u"IDS_ARM_BOX"));
}

void HwrArmPanel::show() {
    const int inputs = setup_line().GetArmInCount(), outputs = setup_line().GetArmOutCount();
    auto* const names = GetCtrl<ComboBox>(kInput);
    add_numbers(names, u"IDS_ARMIN", inputs);
    add_numbers(GetCtrl<ComboBox>(kOutput), u"IDS_ARMOUT", outputs);
    for (int i = 0; names && i < inputs; ++i) {
        const SetupText& name = inputs_->items.get(i).szName;
        names->SetItemText(i, number_and_name(LoadStringW(u"IDS_ARMIN"), i, name.c_str()));
    }
    choose(*this, kInput, input_);
    choose(*this, kOutput, output_);
    fill_presets(*this, kPreset);

    uint64_t opening = 0;
    for (int i = 0; i < inputs; ++i)
        opening |= uint64_t{inputs_->items.get(i).btSignalType == kNormallyClosed} << i;
    show_contacts(*this, kContacts, inputs, opening);
    show_contacts(*this, kLinks, inputs,
                  linked_inputs(*events_, &cfgSET_EVT_ARMIN_ITEM::cbLinkRly, output_));

    const cfgSET_EVT_ARMIN_ITEM& event = events_->items.get(input_);
    show_fields(*this, kInputFields, inputs_->items.get(input_));
    show_fields(*this, kEventFields, event);
    show_preset(*this, kPreset, event.uPresetCam, event.uPresetNum);
    show_fields(*this, kOutputFields, outputs_->items.get(output_));
}

void HwrArmPanel::read() {
    cfgSET_ARMIN_ITEM shown = inputs_->items.get(input_);
    read_fields(*this, kInputFields, shown);
    put_item(inputs_->items, input_, shown);
    cfgSET_EVT_ARMIN_ITEM event = events_->items.get(input_);
    read_fields(*this, kEventFields, event);
    read_preset(*this, kPreset, event.uPresetCam, event.uPresetNum);
    put_item(events_->items, input_, event);
    cfgSET_ARMOUT_ITEM output = outputs_->items.get(output_);
    read_fields(*this, kOutputFields, output);
    put_item(outputs_->items, output_, output);

    uint64_t opening = 0, linked = 0;
    read_cells(*this, kContacts, opening);
    read_cells(*this, kLinks, linked);
    for (int i = 0; i < setup_line().GetArmInCount(); ++i) {
        cfgSET_ARMIN_ITEM input = inputs_->items.get(i);
        const bool opens = opening >> i & 1;
        if ((input.btSignalType == kNormallyClosed) != opens) input.btSignalType = opens;
        put_item(inputs_->items, i, input);
    }
    link_inputs(*events_, &cfgSET_EVT_ARMIN_ITEM::cbLinkRly, output_, linked,
                setup_line().GetArmInCount());
}

void HwrArmPanel::enable(bool on) {
    SetupPanel::enable(on);
    if (!platform::options().alarm_box) return;
    enable_ctrl(*this, kContacts, false);
    enable_ctrl(*this, kRepeats, false);
}

void HwrArmPanel::OnInput() {
    if (is_showing()) return;
    read();
    input_ = chosen(*this, kInput, input_);
    show_again();
}

void HwrArmPanel::OnOutput() {
    if (is_showing()) return;
    read();
    output_ = chosen(*this, kOutput, output_);
    show_again();
}

}  // namespace zn
