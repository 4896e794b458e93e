// The page for motion: where in a camera's picture the recorder looks for motion or objects, and
// what it does when it finds some. The blocks in which it would find some now are marked on the
// live picture.
#pragma once

#include "client/media/display/drawing/picture_scaler.h"
#include "gui/controls/cameras/mot_set_ctrl.h"
#include "platform/drawing/classes/image_list.h"
#include "programs/setup/events/motion_rules.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class MotPanel : public SetupPanel {
 public:
    MotPanel() : SetupPanel(PMS_SET_MOTION) {}

    int UseCamBar() const override { return 1; }
    void OnPicture(const MdLivePicture& picture) override;
    int OnCommand(CmdEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    // mot_panel.cpp: the camera's settings
    void prepare() override;
    void show() override;
    void read() override;
    void enable(bool on) override;

    void open_area();
    void enable_hours();
    void enable_copying();
    int zone() const { return for_objects_ ? 0 : area_.zone(); }
    template <class Record>
    void show_item(const Record& record);
    template <class Record>
    void read_item(Record& record);
    template <class Record>
    void copy_item(Record& record, const std::vector<int>& targets);
    void OnMode();
    void OnArea();
    void OnHours();
    void OnColour();
    void OnCopy();

    static constexpr uint32_t kPlateTimer = 1, kPlateMs = 1000;

    // mot_area.cpp: the grid over the picture, and what is seen in it
    struct Blocks {
        BlockRows rows{};
        int side = 0;
        bool operator==(const Blocks&) const = default;
    };
    static Blocks blocks_of(const WatchZone& area);  // without marks outside the grid
    MotSetCtrl* grid() const;
    Blocks marked_blocks() const;
    void show_blocks(const Blocks& blocks);
    void show_area(const WatchZone& area);
    WatchZone read_area(WatchZone area) const;
    void show_marks(const BlockRows& rows);
    void show_plate();
    void OnPainted(NMHDR*, Param*) { painted_ = marked_blocks(); }
    void OnGrid(NMHDR*, Param*);
    void OnMarkAll();
    void OnClearAll();

    Edited<cfgSET_MOTION> motion_{*this};
    Edited<cfgSET_OBJWCH> objects_{*this};
    Shown<cfgSET_HOLIDAY> holidays_{*this};

    platform::CImageList area_colours_;
    int opened_ = -1;  // the camera that `for_objects_` and `area_` were chosen for
    bool for_objects_ = false;
    AreaOfDay area_{};

    // The blocks as the user has marked them. When the slider changes the grid, the new blocks are
    // calculated from these, so that no marks are lost on the way back.
    Blocks painted_;

    OwnedImg plate_;
    PictureScaler scaler_;  // has the newest picture
    MotionDetectControl motion_look_;
    ObjWchControl object_look_;
    utime marks_end_ = 0;
};

}  // namespace zn
