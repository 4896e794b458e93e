#include "programs/watch/pages/status_panel.h"

#include <algorithm>

#include "app/panels/drives/eject_usb_panel.h"
#include "common/disks/usb_drive.h"
#include "gui/controls/signs/label.h"
#include "gui/controls/signs/picture.h"
#include "gui/controls/storage/pie3d_ctrl.h"
#include "gui/engine/dialogs/news_box.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/pages/log_panel.h"

namespace zn {
namespace {

constexpr char16_t kRing[] = u"IDC_PIE_HDD";
constexpr uint32_t kUsbTimer = 0x4000, kUsbPeriodMs = 1000;  // no message tells of new drives
enum Slice { kWhole, kNormal, kEvents };
enum Gradation { kGradationFree, kGradationUsed, kGradationEvents, kGradationFull };

}  // namespace

WchSvrStsPanel* GetSvrStsPanel() { return find_panel<WchSvrStsPanel>(u"IDP_SVRSTS"); }

const MessageMap* WchSvrStsPanel::GetMessageMap() const {
    static const MessageMap map{
        Panel::GetMessageMap(),
        {on_notify(Pie3dCtrl::kDoubleClicked, kRing, &WchSvrStsPanel::OnRingDblClk),
         on_notify(kPictureDblClicked, u"IDC_USB", &WchSvrStsPanel::OnUsbDblClk)}};
    return &map;
}

void WchSvrStsPanel::OnInit(InitEvent* event) {
    constexpr double kTwelveOClock = 90;
    Panel::OnInit(event);
    StartTimer(kUsbTimer, kUsbPeriodMs);
    if (auto* const ring = GetCtrl<Pie3dCtrl>(kRing)) {
        ring->Set3dHeight(8);
        ring->AddPie(kTwelveOClock, ring->GetTotalValue(), 1, kGradationFree);
        ring->AddPie(kTwelveOClock, 0, 1, kGradationUsed);
        ring->AddPie(kTwelveOClock, 0, 0, kGradationEvents);
    }
}

void WchSvrStsPanel::onIdleUpdUI() { enable_ctrl(*this, kRing, has_right(PMS_SVR_DBALLOC)); }

int WchSvrStsPanel::OnTimer(TimerEvent* event) {
    if (event->id != kUsbTimer) return Panel::OnTimer(event);
    return show_sign(u"IDC_USB", IsExistUsbDrive()), 1;
}

void WchSvrStsPanel::show_sign(const char16_t* id, bool on) {
    auto* const sign = GetCtrl<zn::Picture>(id);
    if (sign && sign->GetState() != on) sign->SetState(on);
}

void WchSvrStsPanel::SetDbOverwrite(int on) {
    gauge_.set_overwriting(on == 1);
    show_sign(u"IDC_DBO", on);
}

void WchSvrStsPanel::SetHealth(const StoreHealth& health) {
    const StoreHealth before = std::exchange(health_, health);
    if (before == health) return;
    write_log(health.trouble ? health.words : kRecordsAgain, u"");
    show_health();
    if (health.trouble == kNothingRecorded) {
        show_stopped();
    } else if (current_session()) {
        current_session()->GetDbStgInfo();  // the ring is right again at once
    }
    if (warning_ == before.words) warning_.clear();
    if (health.trouble >= kStoreFull) warn_of(health.words);
}

// Warns in a box, so that somebody who sees nothing but the pictures notices, too. There is only
// one box, and it closes when its text is no longer true: a drive that comes and goes all night
// must not leave a pile of them.
void WchSvrStsPanel::warn_of(const std::u16string& trouble) {
    warning_ = trouble;
    if (std::exchange(warns_, true)) return;
    WchSvrStsPanel* panel = this;
    for (int answer = 0; panel && !panel->warning_.empty() && !answer;) {
        const std::u16string words = panel->warning_;
        const auto is_true = [&] {
            const WchSvrStsPanel* const now = GetSvrStsPanel();
            return now && now->warning_ == words;
        };
        answer = NewsBox(is_true, words.c_str(), LoadStringW(u"IDS_WARNING"), MB_ICONERROR);
        panel = GetSvrStsPanel();
    }
    if (panel) panel->warns_ = false;
}

void WchSvrStsPanel::show_health() {
    SetChildWndText(u"IDC_HDD_LBL",
                    LoadStringW(health_.trouble == kNothingRecorded ? u"IDS_WCH_RECORDING"
                                                                    : u"IDS_WCH_RECORDED"));
    if (LiveFrame* const frame = GetLiveFrame()) frame->show_trouble(health_.words);
}

void WchSvrStsPanel::show_stopped() {
    show_ring(0, {.normal = {}, .events = {}, .alarming = true, .warning = nullptr});
    show_share(u"IDC_HDD_SIZE", u"IDC_HDD_PERC", {}, look::kStorageFull);
    show_share(u"IDC_HDD_SIZE_EVT", u"IDC_HDD_PERC_EVT", {}, look::kStorageEvents);
    SetChildWndText(u"IDC_HDD_SIZE", LoadStringW(u"IDS_WCH_STOPPED"));
}

void WchSvrStsPanel::SetDbStorage(int64_t total, int64_t used, int64_t by_events) {
    if (health_.trouble == kNothingRecorded) return show_stopped();
    const StorageGauge::Reading reading = gauge_.read(total, used, by_events);
    show_ring(total, reading);
    show_share(u"IDC_HDD_SIZE", u"IDC_HDD_PERC", reading.normal,
               reading.alarming ? look::kStorageFull : look::kStorageUsed);
    show_share(u"IDC_HDD_SIZE_EVT", u"IDC_HDD_PERC_EVT", reading.events, look::kStorageEvents);
    if (reading.warning && health_.trouble < kStoreFull) warn_of(LoadStringW(reading.warning));
}

void WchSvrStsPanel::forget_recorder() {
    SetDbOverwrite(0);
    SetRemote(0);
    health_ = {};
    warning_.clear();
    show_health();
    show_ring(1, {});
    show_share(u"IDC_HDD_SIZE", u"IDC_HDD_PERC", {}, look::kStorageUsed);
    show_share(u"IDC_HDD_SIZE_EVT", u"IDC_HDD_PERC_EVT", {}, look::kStorageEvents);
}

void WchSvrStsPanel::show_ring(int64_t total, const StorageGauge::Reading& reading) {
    auto* const ring = GetCtrl<Pie3dCtrl>(kRing);
    if (!ring) return;
    const int64_t whole = std::max<int64_t>(total, 1);
    ring->SetTotalValue(whole);
    ring->SetPieValue(kWhole, whole);
    ring->SetPieValue(kNormal, total ? reading.normal.bytes : whole);
    ring->SetPieGrdt(kNormal, reading.alarming ? kGradationFull : kGradationUsed);
    ring->SetPieValue(kEvents, reading.events ? reading.events->bytes : 0);
}

void WchSvrStsPanel::show_share(const char16_t* size_id, const char16_t* percent_id,
                                const std::optional<StorageGauge::Share>& share, COLORREF colour) {
    const auto show = [&](const char16_t* id, const std::u16string& text) {
        auto* const label = GetCtrl<Label>(id);
        if (!label) return;
        label->SetTextColor(colour);
        label->SetWndText(text);
        label->Redraw(1, 0);
    };
    show(size_id, share ? size_text(share->bytes) : u"");
    show(percent_id, share ? format(u"(%d%%)", share->percent) : u"");
}

void WchSvrStsPanel::OnRingDblClk(NMHDR*, Param*) {
    SendCmd(kCmdBackToLive);
    if (WchFrame* const frame = GetWchFrame()) frame->drives.ask();
}

void WchSvrStsPanel::OnUsbDblClk(NMHDR*, Param*) { EjectUsbPanel().DoModal(); }

}  // namespace zn
