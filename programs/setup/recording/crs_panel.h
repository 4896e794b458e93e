// The page for camera recording: five schedule types with the frames, size and quality of each
// camera, and the plan that says which type holds when.
#pragma once

#include "config/records/cameras.h"
#include "config/records/schedules.h"
#include "programs/setup/page/cameras/camera_table.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class CrsPanel : public SetupPanel {
 public:
    CrsPanel();

    int OnNotify(NotifyEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void show() override;
    void read() override;
    void enable(bool on) override;

    const cfgSET_CAMABL_INFO& type() const { return types_->items.get(type_); }
    void show_type();
    void show_plan();
    void read_type();
    void read_plan();

    void OnType();
    void OnName();
    void OnColour();
    void OnHours(NMHDR*, Param*);

    Edited<cfgSET_CAMSCHD> plan_{*this};
    Edited<cfgSET_CAMABILITY> types_{*this};
    CameraTable table_;
    int type_ = 0;
    // What the record held for the cameras of `type_` when the page last showed them.
    decltype(cfgSET_CAMABL_INFO::frames) frames_;
};

}  // namespace zn
