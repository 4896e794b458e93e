// Requests that go on to a device.
#include "platform/board/board.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/devices/spot/spot_monitor.h"
#include "server/engine/devices/tills/pos_front.h"
#include "server/engine/devices/tills/transaction_store.h"
#include "server/engine/requests/handlers.h"
#include "server/engine/workers/server_workers.h"

namespace zn::requests {
namespace {

// Whether the user may see the camera's live picture. If not, he may neither turn the camera nor
// show it on a monitor of this PC. Programs on this PC may do both with every camera.
bool sees(const Request& request, uint32_t camera) {
    return camera < kMostCameras && request.access.Cameras(kShsLive) >> camera & 1;
}

}  // namespace

// Answered whether or not the camera can turn: otherwise the console would wait until its time
// limit.
bool turn_camera(Request& request, const PKB_PTZ_REQ& body) {
    if (!sees(request, body.camera)) return false;
    request.Answer(body);
    if (!request.client.has_ended()) {
        request.connection.hand().Send(body.command, body.camera, static_cast<int>(body.value));
    }
    return true;
}

// A recorder without tills answers neither this request nor get_receipt. Cameras count from 1
// here.
bool find_transactions(Request& request, const PKB_POS_TRS_REQ& body) {
    const auto store = request.ctx.tills().store();
    if (!store) return true;
    const uint64_t shown = uint64_t{request.access.Cameras(kShsQuery)} << 1;
    if (body.camera < 1 || body.camera > kMostCameras || !(shown >> body.camera & 1)) return false;
    return request.Answer(
        store->POSTrsTblSearch(body).value_or(PKB_POS_TRS_RSP{0, body.rows_per_page, {}, true}));
}

// Finds the transaction by its key alone. The till and the times in the request are not needed.
bool get_receipt(Request& request, const PKB_POS_TRS_ITEM_REQ& body) {
    const auto store = request.ctx.tills().store();
    return !store ||
           request.Answer(store->POSTrsItemSearch(body.key, request.access.Cameras(kShsQuery))
                              .value_or(PKB_POS_TRS_ITEM_RSP{body.key, {}, true}));
}

bool show_on_spot_output(Request& request, const PKB_SPOT_FULL_EVENT_REQ& body) {
    if (body.on && !sees(request, body.camera)) return false;
    return request.Done(request.ctx.workers().spot_outputs.SetThrSpotFullEvent(
        body.output, body.camera, body.state, body.dwell_seconds, body.on));
}

bool show_on_spot_monitor(Request& request, const PKB_SPOT_DISP_CAM_REQ& body) {
    std::vector<SpotMonitor::Place> places;
    for (const CAM_INFO& place : body.places) {
        if (sees(request, place.camera)) places.push_back({place.camera, place.position});
    }
    return request.Done(request.ctx.spot().SetExtSpotDisp(places));
}

bool note_top_application(Request& request, const uint16_t& application) {
    request.ctx.spot().console.top_app = application;
    return request.Answer();
}

bool note_selected_camera(Request& request, const int32_t& camera) {
    request.ctx.spot().console.selected_camera = camera;
    return request.Answer();
}

bool note_division(Request& request, const uint16_t& division) {
    request.ctx.spot().console.division = division;
    return request.Answer();
}

bool note_application_status(Request& request, const uint16_t& status) {
    request.ctx.spot().console.status = status;
    return request.Answer();
}

bool show_on_board(Request& request, const PKB_CAM_VIP_REQ& body) {
    platform::CaptureDevice* const board = request.ctx.capture().board();
    if (!board || body.places.size() > kMostCameraPlaces) return request.Answer(kResultFailed);
    std::vector<platform::VipItem> items;
    for (const CAM_INFO& place : body.places) {
        if (sees(request, place.camera)) items.push_back({place.camera, place.position});
    }
    board->SetCamVip(body.division, items);
    if (request.client.is_local()) request.ctx.spot().console.division = body.division;
    return request.Answer();
}

bool stop_showing_on_board(Request& request) {
    platform::CaptureDevice* const board = request.ctx.capture().board();
    return request.Done(board && board->StopVip() == 0);
}

bool adjust_picture(Request& request, const PKB_VID_ADJ_REQ& body) {
    using enum platform::VideoAdjustment;
    constexpr uint32_t kAutomaticGain = 512;
    constexpr std::pair<uint32_t, platform::VideoAdjustment> kItems[] = {
        {1, kBrightness}, {2, kContrast}, {4, kSaturation}, {8, kHue}};
    platform::CaptureDevice* const board = request.ctx.capture().board();
    if (!board) return request.Answer(kResultFailed);
    request.client.adjusts = true;
    if (body.item == kAutomaticGain) {
        return request.Done(board->SetVidAdjEx(body.camera, body.value) == 0);
    }
    for (const auto& [item, adjustment] : kItems) {
        if (item != body.item) continue;
        return request.Done(board->SetVidAdj(body.camera, adjustment, body.value) == 0);
    }
    return request.Answer(kResultFailed);
}

}  // namespace zn::requests
