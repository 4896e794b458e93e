// The page for sound: which input each camera has, the input's name, whether it can be heard live,
// and whether it is recorded.
#pragma once

#include "config/records/devices.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class HwrAudPanel : public SetupPanel {
 public:
    HwrAudPanel() : SetupPanel(PMS_SET_AUD) {}

    int UseCamBar() const override { return 1; }
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void show() override;
    void read() override;
    void enable(bool on) override;

    int input_of(int camera) const;  // -1 without sound
    void show_list();
    void enable_fields();

    void OnRow(NMHDR* change, Param*);
    void OnInput();
    void OnDetail();

    Edited<cfgSET_MIC> inputs_{*this};
};

}  // namespace zn
