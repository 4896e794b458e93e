#include "programs/setup/addons/add_keypad_panel.h"

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/combo_box.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/serial_line.h"

namespace zn {
namespace {

constexpr int kMostRecorders = 100, kMostAddresses = 8, kLongestName = 259;
constexpr char16_t kRecorder[] = u"IDC_DVR_ID_COMBO", kKeypad[] = u"IDC_KEYPAD_ID_COMBO",
                   kUse[] = u"IDC_KEYPAD_USE", kDrives[] = u"IDC_KEYPAD_CONTROL",
                   kAddress[] = u"IDC_KEYPAD_ADDRESS", kReset[] = u"IDC_KEYPAD_PORT_DEFAULT",
                   kName[] = u"IDC_KEYPAD_NAME_EDIT";

constexpr SerialBoxes kLine = {u"IDC_KEYPAD_PORT",    u"IDC_KEYPAD_BPS",     u"IDC_KEYPAD_MODE",
                               u"IDC_KEYPAD_PARITY",  u"IDC_KEYPAD_DATABIT", u"IDC_KEYPAD_STOPBIT",
                               u"IDC_KEYPAD_NO_PORTS"};

constexpr Choice kOnOff[] = {{u"IDS_USE", 1}, {u"IDS_UNUSED", 0}};
constexpr Choice kDriven[] = {{u"IDS_KEYPAD_DVR", kKeypadDrivesConsoles},
                              {u"IDS_KEYPAD_EXT", kKeypadDrivesSpot}};

constexpr Field<cfgSET_KEYPAD> kRecorderField[] = {{kRecorder, &cfgSET_KEYPAD::uDvrId}};
constexpr Field<cfgSET_KEYPAD_INFO> kFields[] = {
    {kName, &cfgSET_KEYPAD_INFO::szKeypadName, kLongestName},
    {kUse, &cfgSET_KEYPAD_INFO::bUse},
    {kDrives, &cfgSET_KEYPAD_INFO::uControl},
    {kAddress, &cfgSET_KEYPAD_INFO::nAddress},
    {kLine.port, &cfgSET_KEYPAD_INFO::uPort},
    {kLine.speed, &cfgSET_KEYPAD_INFO::nBps},
    {kLine.kind, &cfgSET_KEYPAD_INFO::uMode},
    {kLine.parity, &cfgSET_KEYPAD_INFO::uParity},
    {kLine.data_bits, &cfgSET_KEYPAD_INFO::uDatabit},
    {kLine.stop_bits, &cfgSET_KEYPAD_INFO::uStopbit},
};

}  // namespace

const MessageMap* AddKeypadPanel::GetMessageMap() const {
    using P = AddKeypadPanel;
    static const MessageMap map{SetupPanel::GetMessageMap(),
                                {
                                    on_control(CBN_SELCHANGE, kKeypad, &P::OnKeypad),
                                    on_control(CBN_SELCHANGE, kUse, &P::OnUse),
                                    on_command(kReset, &P::OnReset),
                                }};
    return &map;
}

void AddKeypadPanel::prepare() {
    fill_choices(*this, kUse, kOnOff);
    fill_choices(*this, kDrives, kDriven);
    if (auto* const box = GetCtrl<ComboBox>(kRecorder)) {
        for (int i = 1; i <= kMostRecorders; ++i)
            box->AddItem(format(u"%s %d", LoadStringW(u"IDS_DVR"), i), i);
    }
    if (auto* const box = GetCtrl<ComboBox>(kAddress)) {
        for (int i = 1; i <= kMostAddresses; ++i) box->AddItem(format(u"%d", i), i);
    }
}

void AddKeypadPanel::request() {
    ports_ = recorder_ports();
    fill_serial_line(*this, kLine, ports_, {.one_stop_bit = 0, .speed_bits = 16});
}

void AddKeypadPanel::show() {
    auto* const box = GetCtrl<ComboBox>(kKeypad);
    if (box && box->GetItemCount() != keypads_->items.size()) {
        box->DeleteAllItems();
        for (int i = 0; i < keypads_->items.size(); ++i)
            box->AddItem(format(u"%s %d", LoadStringW(u"IDS_KEYPAD"), i + 1), i);
    }
    if (keypad_ >= keypads_->items.size()) keypad_ = 0;
    choose(*this, kKeypad, keypad_);
    show_fields(*this, kRecorderField, *keypads_);
    show_fields(*this, kFields, keypads_->items.get(keypad_));
    enable_line();
}

// The record may have no keypad. This page adds none: the recorder decides how many there are.
void AddKeypadPanel::read() {
    read_fields(*this, kRecorderField, *keypads_);
    if (keypad_ < keypads_->items.size()) read_fields(*this, kFields, keypads_->items[keypad_]);
}

void AddKeypadPanel::enable(bool on) {
    SetupPanel::enable(on);
    enable_line();
}

void AddKeypadPanel::enable_line() {
    const bool exists = is_loaded() && keypads_->items.size();
    for (const char16_t* const field : {kKeypad, kName}) enable_ctrl(*this, field, exists);
    // Without a port a keypad can be switched off, but not on.
    const auto* const ports = GetCtrl<ComboBox>(kLine.port);
    const bool has_port = ports && ports->GetItemCount();
    enable_ctrl(*this, kUse, exists && (has_port || keypads_.saved().items.get(keypad_).bUse));
    for (const char16_t* const field : {kDrives, kAddress, kLine.port, kLine.speed, kLine.kind,
                                        kLine.parity, kLine.data_bits, kLine.stop_bits, kReset}) {
        enable_ctrl(*this, field, exists && chosen(*this, kUse, 0));
    }
}

void AddKeypadPanel::OnKeypad() {
    if (is_showing()) return;
    read();
    keypad_ = chosen(*this, kKeypad, keypad_);
    show_again();
}

// Chooses another port for a keypad that is switched on, if its own is missing on this PC or
// belongs to another device.
void AddKeypadPanel::OnUse() {
    enable_line();
    if (is_showing() || !chosen(*this, kUse, 0)) return;
    cfgSET_KEYPAD others = *keypads_;
    if (keypad_ < others.items.size()) others.items[keypad_].bUse = 0;
    choose(*this, kLine.port,
           port_for(ports_, chosen(*this, kLine.port, 0), others, *tills_, *ptz_));
}

void AddKeypadPanel::OnReset() { reset_serial_line(*this, kLine); }

}  // namespace zn
