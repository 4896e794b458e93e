#include "programs/setup/devices/hwr_aud_panel.h"

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/lists/list_ctrl.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/entry_list.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/list_items.h"

namespace zn {
namespace {

constexpr int kNoInput = -1, kLongestName = 127;
constexpr char16_t kList[] = u"IDC_AUD_LINKINFO_LISTCTRL", kInput[] = u"IDC_AUD_INPUT",
                   kName[] = u"IDC_AUD_NAME", kLive[] = u"IDC_AUD_LIVE",
                   kRecorded[] = u"IDC_AUD_REC";

constexpr Field<cfgSET_MIC_INFO> kFields[] = {{kName, &cfgSET_MIC_INFO::szAudName, kLongestName},
                                              {kLive, &cfgSET_MIC_INFO::bLive},
                                              {kRecorded, &cfgSET_MIC_INFO::bRec}};

const char16_t* yes_or_no(uint8_t value) {
    return LoadStringW(value ? u"IDS_AUD_YES" : u"IDS_AUD_NO");
}

}  // namespace

const MessageMap* HwrAudPanel::GetMessageMap() const {
    using P = HwrAudPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {
                                    on_notify(LVN_ITEMCHANGED, kList, &P::OnRow),
                                    on_control(CBN_SELCHANGE, kInput, &P::OnInput),
                                    on_command(kLive, &P::OnDetail),
                                    on_command(kRecorded, &P::OnDetail),
                                    on_control(EN_CHANGE, kName, &P::OnDetail),
                                }};
    return &map;
}

void HwrAudPanel::prepare() {
    // Otherwise the arrow keys would choose one input after the other in the closed box, and take
    // each from its camera.
    if (auto* const box = GetCtrl<ComboBox>(kInput)) box->ChooseOnlyWhenOpen();
    add_columns(*this, kList,
                {{u"IDS_CAMERA", 215},
                 {u"IDS_AUD_INPUT", 60},
                 {u"IDS_NAME", 180},
                 {u"IDS_AUD_LIVE", 110},
                 {u"IDS_AUD_REC", 110}});
}

int HwrAudPanel::input_of(int camera) const {
    for (int i = 0; i < std::min(setup_line().GetAudCount(), inputs_->items.size()); ++i) {
        if (inputs_->items[i].bEnable && inputs_->items[i].cbLinkCam >> camera & 1) return i;
    }
    return kNoInput;
}

void HwrAudPanel::show() {
    auto* const box = GetCtrl<ComboBox>(kInput);
    if (box && box->GetItemCount() != setup_line().GetAudCount() + 1) {
        box->DeleteAllItems();
        box->AddItem(LoadStringW(u"IDS_NOAUD"), kNoInput);
        for (int i = 0; i < setup_line().GetAudCount(); ++i) box->AddItem(format(u"%d", i + 1), i);
    }
    choose_if_listed(*this, kInput, input_of(curCam));
    show_fields(*this, kFields, inputs_->items.get(input_of(curCam)));
    show_list();
    enable_fields();
}

// Keeps the rows, so that the list doesn't scroll while the user types a name.
void HwrAudPanel::show_list() {
    auto* const list = GetCtrl<ListCtrl>(kList);
    if (!list) return;
    const int cameras = setup_line().GetCamCount();
    if (list->GetItemCount() != cameras) list->DeleteAllItems();
    for (int camera = 0; camera < cameras; ++camera) {
        if (camera >= list->GetItemCount()) list->InsertItem(camera, u"");
        const int input = input_of(camera);
        const bool has_sound = input != kNoInput;
        const cfgSET_MIC_INFO& info = inputs_->items.get(input);
        const std::u16string texts[] = {
            camera_name(camera),
            has_sound ? format(u"%d", input + 1) : std::u16string(LoadStringW(u"IDS_NOAUD")),
            has_sound ? info.szAudName.c_str() : u"", has_sound ? yes_or_no(info.bLive) : u"",
            has_sound ? yes_or_no(info.bRec) : u""};
        for (int column = 0; column < static_cast<int>(std::size(texts)); ++column)
            list->SetItemText(camera, column, texts[column].c_str());
    }
    constexpr uint32_t kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    if (!(list->GetItemState(curCam, LVIS_SELECTED))) {
        list->SetItemState(curCam, kChosen, kChosen);
        list->EnsureVisible(curCam);
    }
}

void HwrAudPanel::read() {
    const int input = input_of(curCam);
    if (input == kNoInput) return;
    cfgSET_MIC_INFO info = inputs_->items[input];
    read_fields(*this, kFields, info);
    put_item(inputs_->items, input, info);
}

void HwrAudPanel::enable(bool on) {
    SetupPanel::enable(on);
    enable_fields();
}

void HwrAudPanel::enable_fields() {
    const bool is_used = is_loaded() && is_in_use(curCam);
    enable_ctrl(*this, kInput, is_used);
    for (const char16_t* const field : {kName, kLive, kRecorded})
        enable_ctrl(*this, field, is_used && input_of(curCam) != kNoInput);
}

// ---- What the user does

void HwrAudPanel::OnRow(NMHDR* change, Param*) {
    const auto& item = *reinterpret_cast<const NMLISTVIEW*>(change);
    const bool chosen = item.uChanged & LVIF_STATE && item.uNewState & LVIS_SELECTED;
    if (is_showing() || !chosen || item.iItem == curCam) return;
    if (!SelCam(item.iItem)) show_again();  // the user has no right to see that camera
}

// An input serves one camera, and a camera has one input.
void HwrAudPanel::OnInput() {
    if (is_showing()) return;
    read();
    const int before = input_of(curCam), wanted = chosen(*this, kInput, before);
    if (wanted == before) return;
    if (before != kNoInput) {
        inputs_->items[before].cbLinkCam = 0;
        inputs_->items[before].bEnable = 0;
    }
    if (wanted != kNoInput) {
        cfgSET_MIC_INFO info = inputs_->items.get(wanted);
        info.cbLinkCam = uint64_t{1} << curCam;
        info.bEnable = 1;
        put_item(inputs_->items, wanted, info);
    }
    show_again();
}

void HwrAudPanel::OnDetail() {
    if (is_showing()) return;
    read();
    show_list();
}

}  // namespace zn
