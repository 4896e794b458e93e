// The grid over the camera's picture. The page searches the picture with the same detectors as the
// recorder, but with the blocks and the sensitivity that the page shows, even when they are not
// saved.
#include "app/panels/shared/panel_help.h"
#include "app/panels/shared/value_field.h"
#include "common/time/utime.h"
#include "gui/controls/cameras/mot_set_ctrl.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "media/base/video_formats.h"
#include "media/records/camera_states.h"
#include "programs/setup/events/mot_panel.h"

namespace zn {
namespace {

constexpr ValueField kLevel{u"IDC_MOTION_RESPONSE_SLIDER", u"IDC_MOTION_RESPONSE_EDIT", 1, 100};
constexpr char16_t kSlider[] = u"IDC_MOTION_BLOCKS_SLIDER";
constexpr int kSides[] = {2, 4, 8, 16, 32}, kLastSide = std::size(kSides) - 1;

// How long an object stays marked. The recorder's detector reports it for one picture only.
constexpr utime kObjectMarks = kSecond;

constexpr std::pair<uint32_t, const char16_t*> kPlates[] = {
    {kCameraCovert, u"IDB_DISP_COVERT"},
    {kCameraOff, u"IDB_DISP_NONE"},
    {kCameraVideoLoss, u"IDB_DISP_NOSIGNAL"}};

}  // namespace

MotSetCtrl* MotPanel::grid() const { return GetCtrl<MotSetCtrl>(u"IDC_MOTION_AREA"); }

MotPanel::Blocks MotPanel::marked_blocks() const {
    Blocks blocks;
    if (!grid()) return blocks;
    blocks.side = grid()->GetBlockCount(0);
    grid()->GetBlock(0, blocks.rows.data(), blocks.side);
    return blocks;
}

void MotPanel::show_blocks(const Blocks& blocks) {
    if (!grid()) return;
    grid()->SetBlockCount(0, blocks.side, 0, 0);
    grid()->SetBlock(0, blocks.rows.data(), blocks.side);
    show_marks({});
    SetChildWndText(u"IDC_MOTION_BLOCKS_EDIT", format(u"%d×%d", blocks.side, blocks.side));
}

MotPanel::Blocks MotPanel::blocks_of(const WatchZone& area) {
    constexpr int kMost = std::tuple_size_v<BlockRows>;
    Blocks blocks{{}, std::clamp<int>(area.blocks, 1, kMost)};
    for (int row = 0; row < blocks.side; ++row)
        blocks.rows[row] = area.rows[row] & ((uint64_t{1} << blocks.side) - 1);
    return blocks;
}

void MotPanel::show_area(const WatchZone& area) {
    painted_ = blocks_of(area);
    show_blocks(painted_);
    show_value(*this, kLevel, area.level);
    if (auto* const slider = GetCtrl<SliderCtrl>(kSlider)) {
        slider->SetRange(0, kLastSide);
        slider->SetPos(static_cast<int>(std::ranges::lower_bound(kSides, painted_.side) - kSides));
    }
}

// Changes only what the user has changed, because some controls cannot show every stored value.
WatchZone MotPanel::read_area(WatchZone area) const {
    const Blocks blocks = marked_blocks();
    if (blocks != blocks_of(area)) {
        area.blocks = static_cast<uint16_t>(blocks.side);
        area.rows = blocks.rows;
    }
    const int level = value_of(*this, kLevel, area.level);
    if (level != std::clamp<int>(area.level, kLevel.least, kLevel.most))
        area.level = static_cast<uint16_t>(level);
    return area;
}

void MotPanel::OnGrid(NMHDR*, Param*) {
    const auto* const slider = GetCtrl<SliderCtrl>(kSlider);
    if (!slider) return;
    const int side = kSides[std::clamp(slider->GetPos(), 0, kLastSide)];
    show_blocks({scaled_blocks(painted_.rows, painted_.side, side), side});
}

void MotPanel::OnMarkAll() {
    if (grid()) grid()->SetAll(0);
    painted_ = marked_blocks();
}

void MotPanel::OnClearAll() {
    if (grid()) grid()->Reset(0);
    painted_ = marked_blocks();
}

int MotPanel::OnNotify(NotifyEvent* event) {
    return follow_slider(*this, kLevel, *event) || SetupPanel::OnNotify(event);
}

int MotPanel::OnCommand(CmdEvent* event) {
    return (!is_showing() && follow_edit(*this, kLevel, *event)) || SetupPanel::OnCommand(event);
}

// ---- The live picture

// The plate that says why the camera shows no picture: the user may not see it, it is off, or it
// has no signal. Null for all other cameras.
static const char16_t* plate_for(int camera) {
    const AppCtx* const recorder = current_ctx();
    for (const auto& [state, name] : kPlates) {
        if (recorder && recorder->GetCamState(camera) & state) return name;
    }
    return nullptr;
}

void MotPanel::show_plate() {
    if (!grid()) return;
    grid()->RemImg();
    const char16_t* const name = plate_for(curCam);
    plate_.reset(name ? LoadResImg(name) : nullptr);
    if (!plate_) return;
    grid()->SetImg(
        [this](HDC dc, const RECT& where) {
            platform::draw_plate(dc, where, *GetImgPicture(plate_.get()));
        },
        {16, 9});
}

// Looks regularly whether the camera needs a plate, because a camera that is switched off or loses
// its signal may send no further picture.
int MotPanel::OnTimer(TimerEvent* event) {
    if (event->id != kPlateTimer) return SetupPanel::OnTimer(event);
    if (is_loaded() && !plate_ && plate_for(curCam)) show_plate(), show_marks({});
    return 1;
}

void MotPanel::show_marks(const BlockRows& rows) {
    grid()->SetTestBlock(0, rows.data(), grid()->GetBlockCount(0));
}

void MotPanel::OnPicture(const MdLivePicture& picture) {
    const SIZE size = frame_size(picture.format.resolution);
    if (!grid() || !is_loaded() || picture.camera.camera != curCam || !size.cx) return;
    if (plate_for(curCam)) return;  // without a signal, the picture would be green
    const SIZE square = square_size(picture.format.resolution);
    const RECT shown = grid()->place_for(square);
    if (scaler_.scale(0, picture.data, size, {0, 0, size.cx, size.cy},
                      {width_of(shown), height_of(shown)})) {
        grid()->SetImg([this](HDC dc, const RECT& where) { scaler_.draw(dc, where); }, square);
        plate_.reset();  // the grid has drawn it until now
    }

    const Blocks blocks = marked_blocks();
    const WatchZone area{static_cast<uint16_t>(blocks.side),
                         static_cast<uint16_t>(value_of(*this, kLevel, kLevel.most)), blocks.rows};
    const uint16_t resolution = picture.format.resolution;
    if (for_objects_) {
        if (object_look_.GetObjectWatch(picture.data, resolution, area, picture.time)) {
            show_marks(object_look_.moved());
            marks_end_ = picture.time + kObjectMarks;
        } else if (picture.time >= marks_end_) {
            show_marks({});
        }
    } else {
        const int moved =
            motion_look_.GetMotionDetect(picture.data, resolution, area, picture.time);
        if (moved >= 0) show_marks(moved ? motion_look_.moved() : BlockRows{});
    }
}

}  // namespace zn
