// The table with a row for each camera, in which pages set its frames, its picture and what else
// they need. The first row sets all cameras at once. A page says which columns there are; the
// numbers live here, and the cells only show them.
//
//     CameraTable table_{*this, u"IDC_GRID_CAMFRAME", kColumns};
//
//     show:      table_.make(PictureUse::kRecording, standard); table_.show(...);
//     OnNotify:  table_.follow(*event);       OnCommand: the same
//     read:      take those of table_.cameras() that is_changed() names
#pragma once

#include <optional>
#include <span>

#include "gui/controls/grid/grid_child_ctrl.h"
#include "programs/setup/page/cameras/camera_rates.h"
#include "programs/setup/page/cameras/pictures.h"

namespace zn {

class CameraTable {
 public:
    enum Kind { kUse, kCamera, kRate, kEmergencyRate, kQuality, kResolution, kHours, kCopy };
    struct Column {
        Kind kind;
        int width;  // a rate has a slider of this width, and an edit beside it
        const char16_t* title_id;
    };

    CameraTable(const SkinEngine& panel, const char16_t* grid, std::span<const Column> columns,
                int gap = 10)
        : panel_(panel), id_(grid), columns_(columns), gap_(gap) {}

    // Gives the table its columns, rows and lists, unless it has them already.
    void make(PictureUse use, uint16_t standard);
    // With a board, the cameras share it, and the table shows the frames that it can deliver for
    // each. Without one, each can have all frames of the video standard.
    void share(Board board) { board_ = board; }
    // The first row is ticked, and can be set, as long as a camera is ticked.
    void tie_all_to_used() { all_is_for_used_ = true; }
    // Shows the cameras. One that is not `on` cannot be set by itself, but the first row sets it,
    // too, so that it has these settings once it is switched on. To set a camera, the user also
    // needs the right to see it.
    void show(std::vector<CameraRates> cameras, const std::vector<bool>& on);
    void enable(bool enabled);

    const std::vector<CameraRates>& cameras() const { return cameras_; }
    // Whether the user has changed the camera since it was shown.
    bool is_changed(int camera) const { return asked_[camera] != shown_[camera]; }

    // Called with the panel's events. True when the user has changed something.
    bool follow(const NotifyEvent& event);
    bool follow(const CmdEvent& event);

 private:
    GridChildCtrl* grid() const { return panel_.GetCtrl<GridChildCtrl>(id_); }
    int column_of(Kind kind) const;  // in the grid, where a rate has two; -1 for none
    Kind kind_of(int grid_column) const;
    void fill_cell(int row, int grid_column);
    bool is_editable(int camera) const;
    void plan();
    void refresh();
    void refresh_rate(int row, Kind kind, int rate);
    template <class Change>
    bool change(int row, const Change& change);
    bool set_rate(int row, Kind kind, int rate);
    bool choose(int row, Kind kind, int grid_column);

    const SkinEngine& panel_;
    const char16_t* const id_;
    const std::span<const Column> columns_;
    const int gap_;
    std::vector<uint16_t> qualities_, resolutions_;
    std::optional<Board> board_;
    int most_ = 30;  // frames a second, by the video standard

    // `cameras_` is what the cameras get. `asked_` is what was asked for, which the board may not
    // deliver just now. `shown_` is what was asked for when the table was shown.
    std::vector<CameraRates> cameras_, asked_, shown_;
    std::vector<bool> on_;
    std::vector<int> most_of_;                    // frames a second that each could have
    CameraRates all_{.used = false, .hours = 0};  // the first row
    bool all_is_for_used_ = false;
    bool enabled_ = true;
    int refreshing_ = 0;
};

}  // namespace zn
