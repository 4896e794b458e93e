#include "programs/setup/addons/add_pos_panel.h"

#include <algorithm>
#include <utility>

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/engine/dialogs/files/file_entries.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/serial_line.h"

namespace zn {
namespace {

using Till = cfgSET_POS_SETTING;

constexpr int kMostTills = 16, kMostNumbers = 32, kLongest = 258, kMostMinutes = 5;
constexpr char16_t kFormat[] = u"IDC_POS_FORMAT_COMBO", kNumber[] = u"IDC_POS_ID_COMBO",
                   kCamera[] = u"IDC_POS_LINKCAM_COMBO", kDrive[] = u"IDC_POS_DB_COMBO",
                   kIsShown[] = u"IDC_POS_OSD_USE", kCells[] = u"IDC_POS_OSD_CAM",
                   kAfter[] = u"IDC_POS_DISPTIME_COMBO", kWait[] = u"IDC_POS_WAITTIME_COMBO",
                   kNote[] = u"IDC_POS_NOTE";
constexpr SerialBoxes kLine = {u"IDC_POS_PORT_COMBO",
                               u"IDC_POS_BAUDRATE_COMBO",
                               u"IDC_POS_INTERFACE_COMBO",
                               u"IDC_POS_PARITY_COMBO",
                               u"IDC_POS_DATABIT_COMBO",
                               u"IDC_POS_STOPBIT_COMBO",
                               kNote};

constexpr Field<Till> kFields[] = {
    {u"IDC_POS_DEVICE", &Till::szPosModel, kLongest},
    {kFormat, &Till::szPosFormat},
    {kNumber, &Till::uPosId},
    {kCamera, &Till::uLinkCam},
    {kLine.port, &Till::uPort},
    {kLine.speed, &Till::uBaudRate},
    {kLine.kind, &Till::uInterfaceMode},
    {kLine.parity, &Till::uParity},
    {kLine.data_bits, &Till::uDatabit},
    {kLine.stop_bits, &Till::uStopbit},
    {kIsShown, &Till::bUse},
    {kAfter, &Till::uDispTime},
    {kWait, &Till::uWaitTime},
};

// While nobody has chosen a drive for the receipts (uDBAlloc is 0), they go to the system's drive.
constexpr uint32_t kSystemDrive = 'C', kFixedDisk = 3;

}  // namespace

AddPosPanel::AddPosPanel()
    : EntryPage(
          PMS_SET_POS,
          {u"IDC_POS_AVAIL_LIST",
           u"IDC_POS_ADD_BTN",
           u"IDC_POS_APPLY_BTN",
           u"IDC_POS_DEL_BTN",
           {{u"IDS_POS_NUMBER", 70}, {u"IDS_NAME", 150}, {u"IDS_PORT", 90}, {u"IDS_CAM", 100}},
           kMostTills}) {}

const MessageMap* AddPosPanel::GetMessageMap() const {
    static const MessageMap map{EntryPage::GetMessageMap(),
                                {on_control(CBN_SELCHANGE, kCamera, &AddPosPanel::OnCamera),
                                 on_command(kIsShown, &AddPosPanel::OnShown)}};
    return &map;
}

void AddPosPanel::prepare() {
    EntryPage::prepare();
    if (auto* const box = GetCtrl<ComboBox>(kNumber)) {
        for (int i = 0; i < kMostNumbers; ++i) box->AddItem(format(u"POS %d", i + 1), i);
    }
    // Otherwise the arrow keys would choose one camera after the other in the closed box, and the
    // first of them would replace the cameras that show the text.
    if (auto* const box = GetCtrl<ComboBox>(kCamera)) box->ChooseOnlyWhenOpen();
    for (const char16_t* const id : {kAfter, kWait}) {
        auto* const box = GetCtrl<ComboBox>(id);
        for (int i = 1; box && i <= kMostMinutes; ++i) box->AddItem(format(u"%d", i), i);
    }
}

void AddPosPanel::request() {
    ports_ = recorder_ports();
    fill_serial_line(*this, kLine, ports_, {.one_stop_bit = 0, .speed_bits = 32});
    if (!ports_.ports.empty()) SetChildWndText(kNote, LoadStringW(u"IDS_POS_SCHEDULE"));
    fill_drives();
}

void AddPosPanel::fill_drives() {
    auto* const box = GetCtrl<ComboBox>(kDrive);
    PKB_GET_STG_RSP answer;
    if (!box || !current_session() || !current_session()->GetSyncStgInfo(&answer)) return;
    box->DeleteAllItems();
    std::ranges::stable_partition(
        answer.drives, [](const DB_ALLOC_ITEM& drive) { return drive.letter == kSystemDrive; });
    for (const DB_ALLOC_ITEM& drive : answer.drives) {
        const bool fits = drive.type == kFixedDisk && !drive.in_use &&
                          (drive.role == 0 || drive.role == kRoleTills);
        if (drive.letter != kSystemDrive && !fits) continue;
        // Nothing counts as free on the drive that has the receipts, so its whole size is shown.
        const int64_t size = drive.role == kRoleTills ? drive.total : drive.free;
        box->AddItem(format(u"%c: %s", static_cast<char16_t>(drive.letter), size_text(size)),
                     drive.letter);
    }
}

void AddPosPanel::show() {
    if (auto* const box = GetCtrl<ComboBox>(kFormat)) {
        box->DeleteAllItems();
        for (const auto& format : formats_->items) box->AddItem(format.szPosFormatModel.c_str());
    }
    if (auto* const box = GetCtrl<ComboBox>(kCamera)) {
        box->DeleteAllItems();
        for (int camera = 0; camera < setup_line().GetCamCount(); ++camera) {
            if (may_see_camera(camera)) box->AddItem(camera_name(camera), camera);
        }
    }
    choose_if_listed(*this, kDrive, list_->uDBAlloc ? list_->uDBAlloc : kSystemDrive);
    EntryPage::show();
}

void AddPosPanel::read() {
    const uint32_t drive = chosen(*this, kDrive, list_->uDBAlloc);
    if (drive != (list_->uDBAlloc ? list_->uDBAlloc : kSystemDrive)) list_->uDBAlloc = drive;
    EntryPage::read();
}

void AddPosPanel::enable(bool on) {
    EntryPage::enable(on);
    if (on) OnShown();
}

EntryRow AddPosPanel::row_of(int number, const Item& till) const {
    return {format(u"%d", number), till.szPosModel.c_str(), format(u"COM %d", till.uPort),
            camera_name(till.uLinkCam)};
}

// Gives a new till a number that no other till has, and a free port. When no port is free, the till
// gets one of a keypad or a PTZ camera, or 0 when tills have all the ports.
void AddPosPanel::begin_entry(Item& till) const {
    const auto is_free = [&](uint16_t Item::* field, int value) {
        return std::ranges::none_of(items(),
                                    [&](const Item& till) { return till.*field == value; });
    };
    while (till.uPosId + 1 < kMostNumbers && !is_free(&Item::uPosId, till.uPosId)) ++till.uPosId;
    PKB_GET_COMPORT_RSP ports = ports_;
    std::erase_if(ports.ports,
                  [&](const auto& port) { return !is_free(&Item::uPort, port.number); });
    till.uPort = port_for(ports, 0, *keypads_, {}, *ptz_);
    if (formats_->items.size()) till.szPosFormat = formats_->items[0].szPosFormatModel;
    till.uBaudRate = 9600;
    till.uDatabit = 8;
    till.bUse = 1;
    while (!may_see_camera(till.uLinkCam) && till.uLinkCam + 1 < setup_line().GetCamCount())
        ++till.uLinkCam;
    till.cbDispCam = uint64_t{1} << till.uLinkCam;  // the camera that records it
    till.uDispTime = 3;
    till.uWaitTime = 5;
}

void AddPosPanel::show_entry(const Item& till) {
    show_fields(*this, kFields, till);
    show_cameras(*this, kCells, till.cbDispCam);
    camera_ = till.uLinkCam;
    OnShown();
}

void AddPosPanel::read_entry(Item& till) const {
    read_fields(*this, kFields, till);
    read_cells(*this, kCells, till.cbDispCam);
}

std::u16string AddPosPanel::refusal(const Item& till, int index) const {
    if (till.uPort == 0) return u"IDS_POS_NEEDS_PORT";
    for (int i = 0; i < items().size(); ++i) {
        if (i == index) continue;
        if (items()[i].uPosId == till.uPosId) return u"IDS_ALREADY_EXIST_POS_ID";
        if (items()[i].uPort == till.uPort) return u"IDS_ALREADY_EXIST_POS_PORT";
    }
    return {};
}

// When the user chooses another camera to record the till, the till's text is shown over that
// camera alone. This replaces the cameras that he had chosen for the text.
void AddPosPanel::OnCamera() {
    const int camera = chosen(*this, kCamera, 0);
    if (!is_showing() && camera != std::exchange(camera_, camera))
        show_cameras(*this, kCells, uint64_t{1} << camera);
}

void AddPosPanel::OnShown() {
    const bool on = is_loaded() && is_checked(*this, kIsShown);
    for (const char16_t* const control : {kCells, kAfter, kWait}) enable_ctrl(*this, control, on);
}

}  // namespace zn
