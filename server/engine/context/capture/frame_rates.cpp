// Shares the pictures that the board can deliver among the cameras in use. The rates in the
// settings stay as they are, because other cameras may be in use tomorrow.
#include <bit>

#include "config/records/cameras.h"
#include "config/records/network.h"
#include "media/base/video_formats.h"
#include "platform/board/board.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/capture/frame_rate_control.h"

namespace zn {
namespace {

constexpr int kAllPaths = -1;
constexpr uint16_t kFormatBits = 0x0F00;
constexpr uint16_t kBoardSizes = 0x1010;  // selects the sizes with widths of 352 and 704

// Replaces a size that the board does not have: a camera would record nothing in it.
uint16_t board_code(uint16_t code, uint16_t format) {
    constexpr int kSmallest = 2, kLargest = 4;
    const int size = size_class(code);
    return kBoardSizes | format | (size >= kSmallest && size <= kLargest ? size : kSmallest);
}

std::vector<int> cameras_of(uint64_t set) {
    std::vector<int> cameras;
    for (; set; set &= set - 1) cameras.push_back(std::countr_zero(set));
    return cameras;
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
    const uint64_t used = context_.states().GetUsedCam();
    const std::vector<int> cameras = cameras_of(used);
    FrmRateControl planner;
    planner.SetMaxCamCnt(cameras.size());
    planner.CreatePath(counts_.chips, counts_.cameras / counts_.chips);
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
        // `used` leaves out cameras whose inputs on the board are switched off. They get a picture
        // a second, so that it is noticed when one is switched on again.
        const uint64_t off = path == 0 ? context_.states().GetEnabledCam() & ~used : 0;
        for (int camera : cameras_of(off))
            planned.push_back({camera, board_code(0, GetVidFmt()), 1});
        board_->SetPathReg(path, planned);
    }
    return 1;
}

void Capture::ResetCamFrame(uint16_t format) {
    ServerSettings& settings = context_.settings();
    settings.Update<cfgSET_CAMABILITY>([&](cfgSET_CAMABILITY& presets) {
        for (auto& preset : presets.items) {
            for (cfgSET_FRAME_INFO& frame : preset.frames) {
                frame.vrfResFmt = board_code(frame.vrfResFmt, format);
                frame.uWidth = frame_size(frame.vrfResFmt).cx;
                frame.uHeight = frame_size(frame.vrfResFmt).cy;
            }
        }
    });
    settings.Update<cfgSET_NETSTREAM>([&](cfgSET_NETSTREAM& streams) {
        if ((streams.items.get(0).vrfResolution & kFormatBits) == format) return;
        for (auto& stream : streams.items) {
            stream.vrfResolution = size_class(stream.vrfResolution) | format | kBoardSizes;
        }
    });
}

}  // namespace zn
