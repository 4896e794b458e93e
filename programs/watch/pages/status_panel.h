// IDP_SVRSTS: how full the current recorder's store is, and three signs: a USB drive on this PC,
// overwriting, consoles on other PCs.
#pragma once

#include "config/records/system.h"
#include "gui/engine/panels/panel.h"
#include "programs/watch/pages/gauge.h"
#include "services/packets/store_health.h"

namespace zn {

class WchSvrStsPanel : public Panel {
 public:
    // These two take effect at the next SetDbStorage().
    void SetWriteType(uint16_t type) { gauge_.set_stops_when_full(type == kStopWhenFull); }
    void SetEventProtect(int on) { gauge_.set_protects_events(on); }
    // Shows what is wrong with the recorder's store. A change is also written into the list of
    // events (log_panel.h), and a box warns when nothing is recorded.
    void SetHealth(const StoreHealth& health);
    // In bytes. May show a warning.
    void SetDbStorage(int64_t total, int64_t used, int64_t by_events);
    void SetDbOverwrite(int on);
    void SetRemote(uint32_t count) { show_sign(u"IDC_REM", count); }
    void forget_recorder();

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    int OnTimer(TimerEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void show_sign(const char16_t* id, bool on);
    void show_ring(int64_t total, const StorageGauge::Reading& reading);
    void show_share(const char16_t* size_id, const char16_t* percent_id,
                    const std::optional<StorageGauge::Share>& share, COLORREF colour);
    void OnRingDblClk(NMHDR*, Param*);
    void OnUsbDblClk(NMHDR*, Param*);

    void show_health();
    void warn_of(const std::u16string& trouble);
    void show_stopped();

    StorageGauge gauge_;
    StoreHealth health_;
    std::u16string warning_;  // the text of the warning box; empty when there is nothing to warn of
    bool warns_ = false;
};

WchSvrStsPanel* GetSvrStsPanel();  // null when the frame has none

}  // namespace zn
