#include "services/capture/frame_rate_control.h"

#include <algorithm>

#include "media/base/video_formats.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

int full_rate(uint16_t resolution) { return is_ntsc(resolution) ? 30 : 25; }
// A field is a quarter of a full picture here, as in path_pattern.h.
int fields_a_second(uint16_t resolution) { return 4 * full_rate(resolution); }

// How many fields one picture takes.
int weight(uint16_t resolution) {
    const int size = size_class(resolution);
    return size == 2 ? 1 : size == 3 ? 2 : 4;
}

// How many frames these fields take, rounded up, because a chip captures only whole frames. A frame
// is two fields here, which is half a full picture.
int whole_frames(int fields) { return (fields + 1) / 2; }

}  // namespace

// ---- Paths

int FrmRateControl::CreatePath(int count, int channels) {
    if (count < 1 || !paths_.empty()) return 0;
    paths_.resize(count);
    for (int i = 0; i < count; ++i) {
        SetPathMaxChCnt(i, std::min(max_cameras_ / count + (i < max_cameras_ % count), channels));
    }
    return 1;
}

void FrmRateControl::RemAllPath() { paths_.clear(); }
int FrmRateControl::GetPathCnt() const { return paths_.size(); }
int FrmRateControl::IsExistPath(int path) const { return path >= 0 && path < GetPathCnt(); }

int FrmRateControl::GetPathMaxChCnt(int path) const {
    return IsExistPath(path) ? paths_[path].max_cameras : -1;
}

int FrmRateControl::SetPathMaxChCnt(int path, int count) {
    if (!IsExistPath(path) || count < 1 || count < std::ssize(paths_[path].cameras)) return 0;
    paths_[path].max_cameras = count;
    return 1;
}

int FrmRateControl::GetPathId(int32_t camera) const {
    for (int i = 0; i < GetPathCnt(); ++i) {
        if (std::ranges::count(paths_[i].cameras, static_cast<uint32_t>(camera))) return i;
    }
    return -1;
}

int FrmRateControl::GetCamPath(int32_t camera) const { return GetPathId(camera); }

const uint32_t* FrmRateControl::GetPathCamList(int path, int& count) {
    count = 0;
    if (!IsExistPath(path)) return nullptr;
    std::vector<uint32_t>& cameras = paths_[path].cameras;
    cameras.reserve(1);  // so that data() isn't null for an empty list
    count = cameras.size();
    return cameras.data();
}

std::vector<PathCamera> FrmRateControl::path_cameras(int path) const {
    std::vector<PathCamera> cameras;
    if (!IsExistPath(path)) return cameras;
    for (const uint32_t camera : paths_[path].cameras) cameras.push_back(channels_.at(camera));
    return cameras;
}

const uint8_t* FrmRateControl::GetPathReg(int path, int& length) {
    length = 0;
    if (!IsExistPath(path)) return nullptr;
    std::vector<uint8_t>& pattern = paths_[path].pattern;
    pattern = path_pattern(path_cameras(path), paths_[path].max_cameras);
    length = pattern.size();
    return length ? pattern.data() : nullptr;
}

// ---- Cameras

int FrmRateControl::SetMaxCamCnt(int count) {
    return count < 0 ? -1 : max_cameras_ = std::max(count, GetCamCnt());
}

int FrmRateControl::GetMaxCamCnt() const { return max_cameras_; }
int FrmRateControl::GetCamCnt() const { return channels_.size(); }
int FrmRateControl::IsExistCam(int32_t camera) const { return channels_.contains(camera); }

const FrmRateControl::Channel* FrmRateControl::find(int32_t camera) const {
    const auto found = channels_.find(camera);
    return found == channels_.end() ? nullptr : &found->second;
}

int FrmRateControl::AddCam(int32_t camera, int rate, uint16_t resolution) {
    if (GetCamCnt() >= max_cameras_ || IsExistCam(camera)) return 0;
    channels_[camera] = {{camera, resolution, rate, 0}};
    return SetCam(camera, rate, resolution, 0);
}

int FrmRateControl::AddCam(int32_t camera, int rate, int width, int height) {
    return AddCam(camera, rate, resolution_code({width, height}));
}

int FrmRateControl::RemCam(int32_t camera) {
    for (Path& path : paths_) std::erase(path.cameras, static_cast<uint32_t>(camera));
    return channels_.erase(camera);
}

int FrmRateControl::RemAllCam() {
    for (Path& path : paths_) path.cameras.clear();
    channels_.clear();
    return 1;
}

int FrmRateControl::SetCam(int32_t camera, int rate, uint16_t resolution, int limit) {
    if (!IsExistCam(camera)) return 0;
    Channel& channel = channels_.at(camera);
    channel.resolution = resolution;
    if (!channel.fixed) {
        DeterminePath(limit);
        channel.rate = limit ? std::min(rate, channel.max_rate) : rate;
    } else if (rate <= channel.max_rate) {
        channel.rate = rate;
    } else {
        make_room(channel, rate);
    }
    return 1;
}

int FrmRateControl::SetCam(int32_t camera, int rate, int width, int height) {
    return SetCam(camera, rate, resolution_code({width, height}), 1);
}

int FrmRateControl::SetCamFrm(int32_t camera, int rate, int fix) {
    SetFixFrm(camera, fix);
    return SetCam(camera, rate, GetCamVrf(camera), 1);
}

int FrmRateControl::SetCamVrf(int32_t camera, uint16_t resolution) {
    return SetCam(camera, GetCamFrm(camera), resolution, 1);
}

int FrmRateControl::SetCamRes(int32_t camera, int width, int height) {
    return SetCam(camera, GetCamFrm(camera), width, height);
}

int FrmRateControl::GetCamFrm(int32_t camera) const {
    const Channel* channel = find(camera);
    return channel ? channel->rate : 0;
}

int FrmRateControl::GetCamMaxFrm(int32_t camera) const {
    const Channel* channel = find(camera);
    return channel ? channel->max_rate : 0;
}

uint16_t FrmRateControl::GetCamVrf(int32_t camera) const {
    const Channel* channel = find(camera);
    return channel ? channel->resolution : kNoCamera;
}

int FrmRateControl::GetCamRes(int32_t camera, int& width, int& height) const {
    const Channel* channel = find(camera);
    if (!channel) return 0;
    const SIZE size = frame_size(channel->resolution);
    width = size.cx;
    height = size.cy;
    return 1;
}

int FrmRateControl::GetMaxFrm(int width, int height) {
    const uint16_t resolution = resolution_code({width, height});
    if (!resolution) return -1;
    return full_rate(resolution) / (size_class(resolution) == 1 ? 1 : weight(resolution));
}

// ---- Planning

int FrmRateControl::AddChtoPath(int32_t camera, int path, int limit) {
    if (!IsExistCam(camera) || !IsExistPath(path)) return 0;
    std::vector<uint32_t>& cameras = paths_[path].cameras;
    if (std::ranges::count(cameras, static_cast<uint32_t>(camera))) return 1;
    if (std::ssize(cameras) >= paths_[path].max_cameras) {
        const auto size_of = [&](int32_t number) { return size_class(GetCamVrf(number)); };
        const auto smallest = std::ranges::min_element(cameras, {}, size_of);
        if (smallest == cameras.end() || size_of(*smallest) >= size_of(camera)) return 0;
        cameras.erase(smallest);
    }
    cameras.push_back(camera);
    share_out(paths_[path], limit);
    return 1;
}

// Large pictures first, so that they share their paths with each other.
void FrmRateControl::DeterminePath(bool limit) {
    for (Path& path : paths_) path.cameras.clear();
    std::vector<int32_t> cameras;
    for (const auto& [number, channel] : channels_) cameras.push_back(number);
    std::ranges::stable_sort(cameras, std::greater(),
                             [&](int32_t camera) { return size_class(GetCamVrf(camera)); });
    int path = 0;
    for (const int32_t camera : cameras) {
        if (!AddChtoPath(camera, path, limit)) AddChtoPath(camera, ++path, limit);
    }
}

// All cameras of a path get the same maximum rate: the number of rounds in a second, where each
// round has one picture of every camera.
void FrmRateControl::share_out(const Path& path, bool limit) {
    // A copy, because the owner may change the path when it gets an event.
    const std::vector<uint32_t> cameras = path.cameras;
    int fields = 0;
    for (const uint32_t camera : cameras) fields += weight(GetCamVrf(camera));
    const int rate = fields_a_second(GetCamVrf(cameras.back())) / (2 * whole_frames(fields));
    for (const uint32_t camera : cameras) set_maximum(channels_.at(camera), rate, limit);
}

void FrmRateControl::set_maximum(Channel& channel, int rate, bool limit) {
    const int maximum = std::min(rate, full_rate(channel.resolution));
    const bool changed = maximum != channel.max_rate;
    channel.max_rate = maximum;
    if (limit) channel.rate = std::min(channel.rate, maximum);
    const auto message = messages_.find(kMaxRateChanged);
    if (changed && owner_ && message != messages_.end() && message->second) {
        platform::send_message(owner_, message->second, channel.camera, maximum);
    }
}

void FrmRateControl::SetFixFrm(int32_t camera, bool fix) {
    for (const PathCamera& other : path_cameras(GetPathId(camera))) {
        channels_.at(other.camera).fixed = fix && other.camera == camera;
    }
}

void FrmRateControl::make_room(Channel& fixed, int rate) {
    constexpr int kFieldsLeft = 13, kOtherCameras = 3, kLongestPattern = 120;
    std::vector<PathCamera> cameras = path_cameras(GetPathId(fixed.camera));
    std::ranges::sort(cameras, {}, &PathCamera::camera);
    int fields = 0;
    for (const PathCamera& camera : cameras) fields += weight(camera.resolution);

    const int capacity = fields_a_second(fixed.resolution), own = weight(fixed.resolution);
    rate = std::min({rate, (capacity - kFieldsLeft) / own,
                     kLongestPattern / std::max(whole_frames(fields), 1)});
    fixed.rate = rate;
    set_maximum(fixed, rate, true);

    const int share = (capacity - own * rate) / kOtherCameras;
    for (const PathCamera& camera : cameras) {
        if (camera.camera == fixed.camera) continue;
        Channel& other = channels_.at(camera.camera);
        const int left = std::min(share / weight(other.resolution), full_rate(other.resolution));
        if (other.rate >= left) set_maximum(other, left, true);
        other.rate = left;
    }
}

// ---- The owner

int FrmRateControl::SetEvt(uint32_t kind, uint32_t message) {
    messages_[kind] = message;
    return 1;
}

void FrmRateControl::SetOwnerWnd(platform::HWND window) { owner_ = window; }
platform::HWND FrmRateControl::GetOwnerWnd() const { return owner_; }

}  // namespace zn
