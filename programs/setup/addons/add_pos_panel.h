// The page for tills: their serial lines, and over which cameras their receipts are shown.
#pragma once

#include "config/records/devices.h"
#include "config/records/ptz.h"
#include "programs/setup/page/entry_page.h"
#include "services/packets/status_bodies.h"

namespace zn {

class AddPosPanel : public EntryPage<cfgSET_POS_SETTING_LIST> {
 public:
    AddPosPanel();
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void request() override;
    void show() override;
    void read() override;
    void enable(bool on) override;
    std::u16string no_room() const override {
        return ports_.ports.empty() ? u"IDS_POS_NEEDS_PORT" : u"";
    }
    EntryRow row_of(int number, const Item& till) const override;
    const SetupText* name_of(const Item& till) const override { return &till.szPosModel; }
    void begin_entry(Item& till) const override;
    void show_entry(const Item& till) override;
    void read_entry(Item& till) const override;
    std::u16string refusal(const Item& till, int index) const override;

    void fill_drives();
    void OnCamera();
    void OnShown();

    Shown<cfgSET_POS_FORMAT_LIST> formats_{*this};
    Shown<cfgSET_KEYPAD> keypads_{*this};
    Shown<cfgSET_PTZ_CAM> ptz_{*this};
    PKB_GET_COMPORT_RSP ports_;
    int camera_ = 0;  // the camera that was chosen last
};

}  // namespace zn
