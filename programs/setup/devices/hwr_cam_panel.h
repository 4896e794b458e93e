// The page for cameras: the live picture and how it is adjusted, the name, where the picture comes
// from, how the camera is steered, and the alarms that record it.
#pragma once

#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/events.h"
#include "config/records/ptz.h"
#include "config/records/schedules.h"
#include "programs/setup/page/setup_panel.h"
#include "services/packets/status_bodies.h"

namespace zn {

class HwrCamPanel : public SetupPanel {
 public:
    HwrCamPanel() : SetupPanel(PMS_SET_CAM) {}

    int UseCamBar() const override { return 1; }
    void OnFront(int front) override;
    int OnCommand(CmdEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void request() override;
    void show() override;
    void read() override;
    void enable(bool on) override;
    bool check() override;
    void on_dropped() override;

    std::u16string camera_name() const;
    void show_ptz(const cfgSET_PTZINFO& ptz);
    void show_recording();
    void enable_buttons();

    // The recorder shows each adjustment at once, and keeps it only when the page is saved.
    void adjust();
    void OnReset();
    void OnCopy();

    void OnNetworkCamera();
    void OnAddress();
    void OnPtz();
    void OnPtzSettings();

    Edited<cfgSET_CAMERA> cameras_{*this};
    Edited<cfgSET_PTZ_CAM> ptz_{*this};
    Edited<cfgSET_PTZ_LIST> models_{*this};
    Edited<cfgSET_EVT_ARMIN> alarms_{*this};
    Shown<cfgSET_KEYPAD> keypads_{*this};
    Shown<cfgSET_POS_SETTING_LIST> tills_{*this};
    Shown<cfgSET_CAMABILITY> types_{*this};
    Shown<cfgSET_CAMSCHD> plan_{*this};
    Shown<cfgSET_RECSCHD> hours_{*this};
    Shown<cfgSET_HOLIDAY> holidays_{*this};
    PKB_GET_COMPORT_RSP ports_;
};

}  // namespace zn
