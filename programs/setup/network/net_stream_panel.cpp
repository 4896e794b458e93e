#include "programs/setup/network/net_stream_panel.h"

#include "programs/setup/page/list_items.h"

namespace zn {
namespace {

constexpr CameraTable::Column kColumns[] = {{CameraTable::kUse, 40, u"IDS_TRS_LIMIT"},
                                            {CameraTable::kCamera, 108, u"IDS_CAMERA"},
                                            {CameraTable::kRate, 470, u"IDS_CRS_FRAME"},
                                            {CameraTable::kResolution, 220, u"IDS_CRS_RESOLUTION"},
                                            {CameraTable::kQuality, 236, u"IDS_CRS_QUALITY"}};

}  // namespace

NetStreamPanel::NetStreamPanel()
    : SetupPanel(PMS_SET_STREAM), table_(*this, u"IDC_GRIDCHILD", kColumns, 28) {}

void NetStreamPanel::show() {
    shown_ = streams_->items;
    table_.make(PictureUse::kStream, streams_->items.get(0).vrfResolution & kVideoStandard);
    std::vector<CameraRates> cameras;
    for (int i = 0; i < setup_line().GetCamCount(); ++i) {
        const cfgSET_NETSTREAM_ITEM& stream = streams_->items.get(i);
        cameras.push_back({.used = stream.bUse != 0,
                           .rate = stream.uFrameRate,
                           .resolution = stream.vrfResolution,
                           .quality = stream.vqtQuality});
    }
    table_.tie_all_to_used();
    table_.show(cameras, std::vector(cameras.size(), true));
}

void NetStreamPanel::read() {
    streams_->items = shown_;
    for (int i = 0; i < std::ssize(table_.cameras()); ++i) {
        if (!table_.is_changed(i)) continue;
        const CameraRates& camera = table_.cameras()[i];
        put_item(streams_->items, i,
                 {.bUse = camera.used,
                  .uFrameRate = static_cast<uint16_t>(camera.rate),
                  .vrfResolution = camera.resolution,
                  .vqtQuality = camera.quality});
    }
}

void NetStreamPanel::enable(bool on) {
    SetupPanel::enable(on);
    table_.enable(on);
}

int NetStreamPanel::OnNotify(NotifyEvent* event) {
    return table_.follow(*event) || SetupPanel::OnNotify(event);
}

int NetStreamPanel::OnCommand(CmdEvent* event) {
    return table_.follow(*event) || SetupPanel::OnCommand(event);
}

}  // namespace zn
