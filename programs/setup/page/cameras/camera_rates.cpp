#include "programs/setup/page/cameras/camera_rates.h"

#include <algorithm>
#include <cmath>

#include "media/base/video_formats.h"
#include "programs/setup/page/cameras/pictures.h"
#include "services/capture/frame_rate_control.h"

namespace zn {
namespace {

constexpr int kDaysOfMonth = 30;

// Bytes of one picture in each quality, from the best on.
constexpr struct {
    SIZE size;
    int bytes[5];
} kPictures[] = {
    {{352, 240}, {20464, 16460, 7059, 6109, 5690}},
    {{352, 288}, {24474, 19602, 8056, 6982, 6511}},
    {{704, 240}, {35327, 29064, 11409, 9525, 8730}},
    {{704, 288}, {42851, 34720, 12498, 10015, 8949}},
    {{704, 480}, {66593, 53732, 18140, 14502, 13030}},
    {{704, 576}, {81307, 65230, 21872, 16356, 14037}},
};

int64_t bytes_of_picture(const CameraRates& camera) {
    const SIZE size = frame_size(camera.resolution);
    const size_t step = (camera.quality & kStepBits) - 1;
    for (const auto& picture : kPictures) {
        if (picture.size == size) return step < std::size(picture.bytes) ? picture.bytes[step] : 0;
    }
    return 0;
}

}  // namespace

std::vector<int> share_board(std::vector<CameraRates>& cameras, Board board) {
    const int count = static_cast<int>(cameras.size());
    FrmRateControl planner;
    planner.SetMaxCamCnt(static_cast<int>(std::ranges::count(cameras, true, &CameraRates::used)));
    planner.CreatePath(board.chips, board.inputs);
    for (int i = 0; i < count; ++i) {
        const SIZE size = frame_size(cameras[i].resolution);
        if (cameras[i].used) planner.AddCam(i, cameras[i].rate, size.cx, size.cy);
    }
    for (int i = 0; i < count; ++i) {
        if (cameras[i].used) planner.SetCamFrm(i, cameras[i].rate, 0);
    }
    std::vector<int> most(count);
    for (int i = 0; i < count; ++i) {
        if (!planner.IsExistCam(i)) continue;
        most[i] = planner.GetCamMaxFrm(i);
        cameras[i].rate = planner.GetCamFrm(i);
        cameras[i].emergency_rate = std::min(cameras[i].emergency_rate, most[i]);
    }
    return most;
}

double gigabytes_a_day(const std::vector<CameraRates>& cameras) {
    int64_t megabytes = 0;
    for (const CameraRates& camera : cameras) {
        if (!camera.used) continue;
        const int64_t kilobytes_a_second = bytes_of_picture(camera) * camera.rate / 1000;
        megabytes += kilobytes_a_second * camera.hours * 3600 / 1000;
    }
    return static_cast<double>(megabytes) * 0.001;
}

// Only what has changed is recorded anew, so twice the pictures, or twice as large ones, need less
// than twice the room. The exponents fit all sizes and 1 to 25 pictures a second within a tenth.
double street_gigabytes_a_day(const std::vector<CameraRates>& cameras) {
    constexpr double kBytesASecond[] = {102e3, 74e3, 59e3, 36e3, 25e3};  // from the best quality on
    constexpr double kMeasuredPixels = 704 * 480, kMeasuredRate = 25;
    double bytes = 0;
    for (const CameraRates& camera : cameras) {
        const SIZE size = frame_size(camera.resolution);
        const size_t step = (camera.quality & kStepBits) - 1;
        if (!camera.used || step >= std::size(kBytesASecond)) continue;
        bytes += kBytesASecond[step] * std::pow(camera.rate / kMeasuredRate, 0.38) *
                 std::pow(size.cx * size.cy / kMeasuredPixels, 0.75) * camera.hours * 3600;
    }
    return bytes / 1e9;
}

DiskTime time_of_disk(double gigabytes, double a_day) {
    if (gigabytes <= 0 || a_day <= 0) return {};
    const double days = gigabytes / a_day;
    const int whole_days = static_cast<int>(std::min(days, 1e6));
    DiskTime time{.days = whole_days, .hours = (std::min(days, 1e6) - whole_days) * 24};
    if (whole_days) time.total_hours = 24 * whole_days + time.hours;
    if (days > kDaysOfMonth) {
        time.months = whole_days / kDaysOfMonth;
        time.days = whole_days % kDaysOfMonth;
    }
    return time;
}

}  // namespace zn
