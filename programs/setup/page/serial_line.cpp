#include "programs/setup/page/serial_line.h"

#include <algorithm>
#include <set>

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/combo_box.h"
#include "platform/files/root.h"
#include "platform/serial/serial_port.h"

namespace zn {
namespace {

constexpr int kSpeeds[] = {2400, 4800, 9600, 19200, 28800, 38400, 57600, 115200};
constexpr const char16_t* kKinds[] = {u"RS232", u"RS422", u"RS485"};
constexpr const char16_t* kStopBits[] = {u"1", u"1.5", u"2"};
constexpr Choice kParities[] = {{u"IDS_PARITY_NONE", platform::SerialSettings::kNone},
                                {u"IDS_PARITY_ODD", platform::SerialSettings::kOdd},
                                {u"IDS_PARITY_EVEN", platform::SerialSettings::kEven},
                                {u"IDS_PARITY_MARK", platform::SerialSettings::kMark},
                                {u"IDS_PARITY_SPACE", platform::SerialSettings::kSpace}};
constexpr int kFewestDataBits = 5, kMostDataBits = 8;  // what Linux supports

ComboBox* emptied(const SkinEngine& panel, const char16_t* id) {
    auto* const box = id ? panel.GetCtrl<ComboBox>(id) : nullptr;
    if (box) box->DeleteAllItems();
    return box;
}

std::u16string text_of(const PKB_GET_COMPORT_RSP::Port& port) {
    return port.description.empty() ? port.name : format(u"%s (%s)", port.name, port.description);
}

void select_first(const SkinEngine& panel, const char16_t* id) {
    if (auto* const box = id ? panel.GetCtrl<ComboBox>(id) : nullptr) box->SetCurSel(0);
}

}  // namespace

PKB_GET_COMPORT_RSP recorder_ports() {
    PKB_GET_COMPORT_RSP ports;
    if (current_session() && !current_session()->GetSyncComPortInfo(&ports)) ports = {};
    return ports;
}

int port_for(const PKB_GET_COMPORT_RSP& ports, int now, const cfgSET_KEYPAD& keypads,
             const cfgSET_POS_SETTING_LIST& tills, const cfgSET_PTZ_CAM& cameras) {
    std::set<int> taken;
    for (const auto& keypad : keypads.items) {
        if (keypad.bUse) taken.insert(keypad.uPort);
    }
    for (const auto& till : tills.items) taken.insert(till.uPort);
    for (const auto& camera : cameras.items) {
        if (camera.bPTZUsed) taken.insert(camera.uPort);
    }
    std::vector<int> free;
    for (const auto& port : ports.ports) {
        if (!taken.contains(port.number)) free.push_back(port.number);
    }
    if (ports.ports.empty() || std::ranges::count(free, now)) return now;
    return free.empty() ? ports.ports[0].number : free[0];
}

void fill_serial_line(const SkinEngine& panel, const SerialBoxes& boxes,
                      const PKB_GET_COMPORT_RSP& ports, SerialCodes codes) {
    if (auto* const box = emptied(panel, boxes.port)) {
        for (const auto& port : ports.ports) box->AddItem(text_of(port), port.number);
    }
    if (auto* const box = emptied(panel, boxes.speed)) {
        const int64_t mask = (int64_t{1} << codes.speed_bits) - 1;
        for (const int speed : kSpeeds) box->AddItem(format(u"%d", speed), speed & mask);
    }
    if (auto* const box = emptied(panel, boxes.kind)) {
        for (int kind = 0; kind < 3; ++kind) box->AddItem(kKinds[kind], kind);
    }
    if (boxes.parity) fill_choices(panel, boxes.parity, kParities);
    if (auto* const box = emptied(panel, boxes.data_bits)) {
        for (int bits = kFewestDataBits; bits <= kMostDataBits; ++bits)
            box->AddItem(format(u"%d", bits), bits);
    }
    if (auto* const box = emptied(panel, boxes.stop_bits)) {
        for (int i = 0; i < 3; ++i) box->AddItem(kStopBits[i], codes.one_stop_bit + i);
    }
    CWnd* const note = boxes.note ? panel.GetWndItem(boxes.note) : nullptr;
    if (!note) return;
    const std::string file = platform::root_folder() + "/ports";
    SetWndText(note->m_hWnd,
               ports.ports.empty() ? format(LoadStringW(u"IDS_NO_PORTS"), file) : u"");
}

void reset_serial_line(const SkinEngine& panel, const SerialBoxes& boxes) {
    for (const char16_t* const box : {boxes.port, boxes.kind, boxes.parity, boxes.stop_bits})
        select_first(panel, box);
    if (boxes.data_bits) choose(panel, boxes.data_bits, kMostDataBits);
}

}  // namespace zn
