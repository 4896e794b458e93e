// The hours in which a camera watches each of its areas for motion, as bars over the day. As a
// popup it edits them:
//
//     MotSchdSetPanel panel;
//     panel.SetCurSchdMode(day), panel.AddZoneItem(camera, zones);
//     if (panel.DoModal() == IDOK) zones = panel.zones();
//
// Inside a page it only shows the hours of all cameras.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "config/records/events.h"

namespace zn {

constexpr COLORREF kAreaColours[kMotionAreas] = {RGB(255, 0, 0), RGB(0, 255, 255), RGB(255, 255, 0),
                                                 RGB(50, 150, 100), RGB(255, 0, 255)};
std::u16string area_name(int area);

class MotSchdSetPanel : public OkCancelPanel {
 public:
    using Zones = SetupList<cfgSET_MD_ZONE_ITEM>;

    explicit MotSchdSetPanel(int popup = 1, ControlId id = u"IDP_MOTSCHD") : OkCancelPanel(id) {
        SetPopup(popup);
    }

    // While the panel is shown, call SetDlgItem() after these.
    void SetCurSchdMode(int day) { day_ = day; }  // see schedule_day() in config/rules.h
    void RemAllZoneItems() { cameras_.clear(); }
    void AddZoneItem(int camera, const Zones& zones) { cameras_.push_back({camera, zones}); }
    void SetDlgItem();

    const Zones& zones() const { return cameras_.front().zones; }  // the first camera's

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    int OnNotify(NotifyEvent* event) override;

 private:
    struct Camera {
        int number;
        Zones zones;
    };

    cfgSET_MD_ZONE_ITEM* edited(int area);  // null when the camera lacks that area
    void show_plan();
    void show_times(int area);
    void read_times(int area);

    std::vector<Camera> cameras_;
    int day_ = 0;
};

}  // namespace zn
