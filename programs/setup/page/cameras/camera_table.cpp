#include "programs/setup/page/cameras/camera_table.h"

#include <algorithm>

#include "app/panels/shared/panel_help.h"
#include "config/records/system.h"
#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "media/base/video_formats.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/setup_line.h"

namespace zn {
namespace {

constexpr int kEditWidth = 30, kRowGap = 3;
constexpr int kAllRow = 0;

uint32_t cell_type(CameraTable::Kind kind) {
    switch (kind) {
        case CameraTable::kUse:
            return kCheckCell;
        case CameraTable::kCamera:
            return kLabelCell;
        case CameraTable::kRate:
        case CameraTable::kEmergencyRate:
            return kSliderCell;
        default:
            return kComboCell;
    }
}

bool is_rate(CameraTable::Kind kind) {
    return kind == CameraTable::kRate || kind == CameraTable::kEmergencyRate;
}

int& rate_of(CameraRates& camera, CameraTable::Kind kind) {
    return kind == CameraTable::kRate ? camera.rate : camera.emergency_rate;
}

int place_of(const std::vector<uint16_t>& codes, const auto& is_it) {
    const auto found = std::ranges::find_if(codes, is_it);
    return found == codes.end() ? -1 : static_cast<int>(found - codes.begin());
}

}  // namespace

// ---- Its columns and cells

int CameraTable::column_of(Kind kind) const {
    int grid_column = 0;
    for (const Column& column : columns_) {
        if (column.kind == kind) return grid_column;
        grid_column += is_rate(column.kind) ? 2 : 1;
    }
    return -1;
}

CameraTable::Kind CameraTable::kind_of(int grid_column) const {
    for (const Column& column : columns_) {
        grid_column -= is_rate(column.kind) ? 2 : 1;
        if (grid_column < 0) return column.kind;
    }
    return kCamera;
}

void CameraTable::make(PictureUse use, uint16_t standard) {
    most_ = standard == kVideoNtsc ? 30 : 25;
    GridChildCtrl* const table = grid();
    if (!table || table->GetColumnCount()) return;
    qualities_ = quality_codes(use);
    resolutions_ = resolution_codes(standard);
    table->SetItemIntv(gap_, kRowGap);
    for (const auto& [kind, width, title_id] : columns_) {
        const std::u16string title = LoadStringW(title_id);
        const int column = table->GetColumnCount();
        // A column's width includes the gap after it. A slider has none: its edit follows at once.
        table->AddColumn(is_rate(kind) ? width : width + gap_, title.c_str(), cell_type(kind),
                         kGridLeft | kGridVCenter);
        if (!is_rate(kind)) continue;
        table->AddColumn(kEditWidth + gap_, title.c_str(), kEditCell, kGridCenter);
        table->MergeColumn(column, 1);
    }
    for (int row = 0; row <= setup_line().GetCamCount(); ++row) {
        table->AddItem();
        for (int column = 0; column < table->GetColumnCount(); ++column) fill_cell(row, column);
    }
}

void CameraTable::fill_cell(int row, int column) {
    GridChildCtrl& table = *grid();
    const GridCell cell = table.cell_at(row, column);
    if (auto* const edit = cell.as<Edit>()) {
        edit->LimitText(2);
        edit->ModifyStyle(0, ES_NUMBER);
    }
    if (cell.type == kLabelCell) {
        table.SetItemText(row, column,
                          row == kAllRow ? LoadStringW(u"IDS_APPLY_ALL") : camera_name(row - 1));
    }
    auto* const box = cell.as<ComboBox>();
    if (!box) return;
    switch (kind_of(column)) {
        case kQuality:
            for (const uint16_t code : qualities_) box->AddItem(quality_text(code), code);
            break;
        case kResolution:
            for (const uint16_t code : resolutions_)
                box->AddItem(size_text(frame_size(code)), code);
            break;
        case kHours:
            for (int hours = 1; hours <= 24; ++hours) box->AddItem(format(u"%d h", hours), hours);
            break;
        case kCopy:
            if (row == kAllRow) box->ShowWindow(SW_HIDE);
            break;
        default:
            break;
    }
}

// ---- What it shows

bool CameraTable::is_editable(int camera) const {
    return camera < std::ssize(on_) && on_[camera] && may_see_camera(camera);
}

void CameraTable::show(std::vector<CameraRates> cameras, const std::vector<bool>& on) {
    GridChildCtrl* const table = grid();
    if (!table) return;
    asked_ = std::move(cameras);
    on_ = on;
    asked_.resize(std::max(0, table->GetItemCount() - 1));
    on_.resize(asked_.size());
    shown_ = asked_;
    plan();
    if (const int column = column_of(kCopy); column >= 0) {
        for (int i = 0; i < std::ssize(cameras_); ++i)
            fill_copy_list(*table, table->cell_at(i + 1, column).window->GetDlgCtrlID(), i);
    }
    refresh();
}

void CameraTable::enable(bool enabled) {
    enabled_ = enabled;
    refresh();
}

void CameraTable::plan() {
    cameras_ = asked_;
    most_of_.assign(cameras_.size(), most_);
    if (!board_) {
        for (CameraRates& camera : cameras_) camera.rate = std::clamp(camera.rate, 1, most_);
        return;
    }
    // A camera that is off takes no frames, whatever its row says.
    std::vector<CameraRates> planned = cameras_;
    for (size_t i = 0; i < planned.size(); ++i) planned[i].used = planned[i].used && on_[i];
    most_of_ = share_board(planned, *board_);
    for (size_t i = 0; i < planned.size(); ++i) {
        if (planned[i].used) cameras_[i] = planned[i];
    }
}

void CameraTable::refresh_rate(int row, Kind kind, int rate) {
    const int column = column_of(kind);
    if (column < 0) return;
    GridChildCtrl& table = *grid();
    table.SetItemRange(row, column, 0, most_ - 1);
    table.SetItemValue(row, column, rate - 1);
    int shown = 0;
    table.GetItemText(row, column + 1, shown);
    auto* const edit = table.cell_at(row, column + 1).as<Edit>();
    // Leaves an edit alone that the user has emptied to type a new number, or in which he has typed
    // a 0, perhaps the beginning of 05.
    if (edit && (!edit->IsFocus() || (shown && shown != rate))) edit->SetWndText(rate);
}

void CameraTable::refresh() {
    GridChildCtrl* const table = grid();
    if (!table) return;
    ++refreshing_;
    // The first row shows the highest rates among the cameras that it sets: the ticked ones, or all
    // when none is ticked.
    bool is_ticked = false;
    for (int i = 0; i < std::ssize(cameras_); ++i) is_ticked |= is_editable(i) && cameras_[i].used;
    if (all_is_for_used_) all_.used = is_ticked;
    all_.rate = all_.emergency_rate = 1;
    for (int i = 0; i < std::ssize(cameras_); ++i) {
        if (!is_editable(i) || cameras_[i].used != is_ticked) continue;
        all_.rate = std::max(all_.rate, cameras_[i].rate);
        all_.emergency_rate = std::max(all_.emergency_rate, cameras_[i].emergency_rate);
    }
    const int use = column_of(kUse);
    for (int row = 0; row < table->GetItemCount(); ++row) {
        const CameraRates& camera = row == kAllRow ? all_ : cameras_[row - 1];
        refresh_rate(row, kRate, camera.rate);
        refresh_rate(row, kEmergencyRate, camera.emergency_rate);
        table->SetItemCurSel(row, column_of(kQuality), place_of(qualities_, [&](uint16_t code) {
                                 return (code & kStepBits) == (camera.quality & kStepBits);
                             }));
        const SIZE size = frame_size(camera.resolution);
        table->SetItemCurSel(
            row, column_of(kResolution),
            place_of(resolutions_, [&](uint16_t code) { return frame_size(code) == size; }));
        table->SetItemCurSel(row, column_of(kHours), camera.hours - 1);
        const bool editable = enabled_ && (row == kAllRow || is_editable(row - 1));
        if (use >= 0) {
            table->SetItemCheck(row, use, camera.used);
            if (CWnd* const box = table->cell_at(row, use).window) box->EnableWindow(editable);
        }
        const bool is_free = row == kAllRow && !all_is_for_used_;
        table->EnableItem(row, editable && (is_free || camera.used));
    }
    --refreshing_;
}

// ---- What the user does

// Changes the camera of the row. The first row changes all cameras that the user may see, even
// those that are switched off.
template <class Change>
bool CameraTable::change(int row, const Change& change) {
    if (row == kAllRow) change(all_);
    for (int i = 0; i < std::ssize(asked_); ++i) {
        const bool is_meant = row == kAllRow ? may_see_camera(i) : row == i + 1;
        if (is_meant) change(asked_[i]);
    }
    plan();
    refresh();
    return true;
}

bool CameraTable::set_rate(int row, Kind kind, int rate) {
    const int most = row == kAllRow ? most_ : std::max(most_of_[row - 1], 1);
    rate = std::clamp(rate, 1, most);
    return change(row, [&](CameraRates& camera) {
        if (camera.used || &camera == &all_) rate_of(camera, kind) = rate;
    });
}

bool CameraTable::choose(int row, Kind kind, int column) {
    GridChildCtrl& table = *grid();
    if (kind == kCopy) {
        const uint32_t box = table.cell_at(row, column).window->GetDlgCtrlID();
        const CameraRates source = asked_[row - 1];
        for (const int target : take_copy_targets(table, box, row - 1)) {
            if (!may_see_camera(target)) continue;
            const bool used = asked_[target].used;
            asked_[target] = source;
            asked_[target].used = used;
        }
        plan();
        refresh();
        return true;
    }
    int item = -1, value = 0;
    table.GetItemCurSel(row, column, item);
    if (!table.GetItemData(row, column, item, value)) return false;
    return change(row, [&](CameraRates& camera) {
        if (!camera.used && &camera != &all_) return;
        if (kind == kQuality) camera.quality = static_cast<uint16_t>(value);
        if (kind == kResolution) camera.resolution = static_cast<uint16_t>(value);
        if (kind == kHours) camera.hours = value;
    });
}

// A slider that is let go stands where the user has left it, even when the board has fewer frames.
// So it is set once more.
bool CameraTable::follow(const NotifyEvent& event) {
    int row = 0, column = 0;
    GridChildCtrl* const table = grid();
    const bool is_slid =
        event.header->code == kSliderMoving || event.header->code == kSliderReleased;
    if (refreshing_ || !table || !is_slid || !table->FindItem(event.id, row, column)) return false;
    int value = 0;
    table->GetItemValue(row, column, value);
    return set_rate(row, kind_of(column), value + 1);
}

bool CameraTable::follow(const CmdEvent& event) {
    int row = 0, column = 0;
    GridChildCtrl* const table = grid();
    if (refreshing_ || !table || !table->FindItem(event.id, row, column)) return false;
    const GridCell cell = table->cell_at(row, column);
    const Kind kind = kind_of(column);
    if (cell.as<Edit>()) {
        if (event.code == EN_KILLFOCUS) refresh();
        std::u16string typed;
        table->GetItemText(row, column, typed);
        int rate = 0;
        table->GetItemText(row, column, rate);
        return event.code == EN_CHANGE && !typed.empty() && set_rate(row, kind, rate);
    }
    if (cell.as<ComboBox>()) return event.code == CBN_SELCHANGE && choose(row, kind, column);
    if (kind != kUse || event.code != BN_CLICKED) return false;
    uint32_t used = 0;
    table->GetItemCheck(row, column, used);
    return change(row, [&](CameraRates& camera) { camera.used = used; });
}

}  // namespace zn
