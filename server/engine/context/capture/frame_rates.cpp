// Sharing out what the board can deliver among the cameras that are switched on.

#include "config/records/cameras.h"
#include "config/records/network.h"
#include "media/base/video_formats.h"
#include "platform/board/board.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/capture/frame_rate_control.h"

namespace zn {
namespace {

constexpr int kAllPaths = -1;
constexpr uint16_t kFormatBits = 0x0F00;
constexpr uint16_t kBoardSizes = 0x1010;  // the table of 352 and 704

uint16_t with_format(uint16_t code, uint16_t format) { return (code & ~kFormatBits) | format; }

// A camera that is to record in a size that the board does not have would record nothing.
uint16_t board_code(uint16_t code, uint16_t format) {
    constexpr int kSmallest = 2, kLargest = 4;
    const int size = size_class(code);
    return kBoardSizes | format | (size >= kSmallest && size <= kLargest ? size : kSmallest);
}

std::vector<int> enabled_cameras(ServerSettings& settings, const BoardCounts& counts) {
    const auto record = settings.Get<cfgSET_CAMERA>();
    std::vector<int> cameras;
    for (int i = 0; i < counts.cameras; i++) {
        if (record->items.get(i).bEnable) cameras.push_back(i);
    }
    return cameras;
}

void make_paths(FrmRateControl& planner, int cameras, const BoardCounts& counts) {
    planner.SetMaxCamCnt(cameras);
    planner.CreatePath(counts.chips, counts.cameras / counts.chips);
}

void fit_preset(SetupList<cfgSET_FRAME_INFO>& frames, std::vector<int> cameras,
                const BoardCounts& counts, uint16_t format, bool force) {
    std::erase_if(cameras, [&](int camera) { return camera >= frames.size(); });
    FrmRateControl planner;
    make_paths(planner, cameras.size(), counts);
    for (int camera : cameras) {
        const cfgSET_FRAME_INFO& frame = frames[camera];
        planner.AddCam(camera, frame.uFrameRate, board_code(frame.vrfResFmt, format));
    }
    for (int camera : cameras) {
        if (force || (frames[camera].vrfResFmt & kFormatBits) != format) {
            planner.SetCamFrm(camera, frames[camera].uFrameRate, 0);
        }
    }
    for (int camera = 0; camera < std::min(counts.cameras, frames.size()); camera++) {
        cfgSET_FRAME_INFO& frame = frames[camera];
        frame.vrfResFmt = with_format(frame.vrfResFmt, format);
        if (!planner.IsExistCam(camera)) continue;
        frame.vrfResFmt = planner.GetCamVrf(camera);
        frame.uWidth = frame_size(frame.vrfResFmt).cx;
        frame.uHeight = frame_size(frame.vrfResFmt).cy;
        frame.uFrameRate = planner.GetCamFrm(camera);
        frame.uFrameRateX = std::min<int>(frame.uFrameRateX, planner.GetCamMaxFrm(camera));
    }
}

}  // namespace

int Capture::SetCamFrameRate(int camera, uint64_t emergency) { return Plan(camera, emergency); }

int Capture::SetCamFrameRate() {
    SchdStatus1* scheduler = context_.scheduler();
    CsGuard guard(planning_lock_);
    uint64_t emergency = 0;
    for (int camera = 0; scheduler && camera < counts_.cameras; camera++) {
        if (scheduler->IsEmgcRec(camera)) emergency |= uint64_t{1} << camera;
    }
    return Plan(kAllPaths, emergency);
}

int Capture::Plan(int only_camera, uint64_t emergency) {
    SchdStatus1* scheduler = context_.scheduler();
    if (!board_ || !scheduler) return 0;
    CsGuard guard(planning_lock_);
    const std::vector<int> cameras = enabled_cameras(context_.settings(), counts_);
    FrmRateControl planner;
    make_paths(planner, cameras.size(), counts_);
    for (int camera : cameras) {
        planner.AddCam(camera, scheduler->GetFrameRate(camera),
                       board_code(scheduler->GetResolution(camera), GetVidFmt()));
    }
    for (int camera : cameras) {
        const int rate = emergency >> camera & 1 ? scheduler->GetEmgcFrameRate(camera)
                                                 : scheduler->GetFrameRate(camera);
        planner.SetCamFrm(camera, rate, 0);
    }
    for (int path = 0; path < counts_.chips; path++) {
        if (only_camera != kAllPaths && planner.GetPathId(only_camera) != path) continue;
        std::vector<platform::PlannedCamera> planned;
        for (const PathCamera& each : planner.path_cameras(path)) {
            planned.push_back({each.camera, each.resolution, each.rate});
        }
        board_->SetPathReg(path, planned);
    }
    return 1;
}

void Capture::ResetCamFrame(uint16_t format, bool force) {
    ServerSettings& settings = context_.settings();
    const std::vector<int> cameras = enabled_cameras(settings, counts_);
    settings.Update<cfgSET_CAMABILITY>([&](cfgSET_CAMABILITY& presets) {
        for (auto& preset : presets.items)
            fit_preset(preset.frames, cameras, counts_, format, force);
    });
    settings.Update<cfgSET_NETSTREAM>([&](cfgSET_NETSTREAM& streams) {
        if ((streams.items.get(0).vrfResolution & kFormatBits) == format) return;
        for (auto& stream : streams.items) {
            stream.vrfResolution = size_class(stream.vrfResolution) | format | kBoardSizes;
        }
    });
}

}  // namespace zn
