// The planner of the capture board. Each chip of the board ("path") switches between its cameras
// field by field, so the rate that a camera can have depends on the others on its path. The
// recorder plans with this class, and the setup console shows what is possible. Not thread-safe.
#pragma once

#include <map>
#include <vector>

#include "platform/windows/window.h"
#include "services/capture/path_pattern.h"

namespace zn {

class FrmRateControl {
 public:
    // The only kind of event. wParam: the camera, lParam: its new maximum rate.
    static constexpr uint32_t kMaxRateChanged = 1;
    static constexpr uint16_t kNoCamera = 0xFFFF;  // in place of a resolution code

    virtual ~FrmRateControl() = default;

    // Makes `count` paths, unless there are some. The allowed number of cameras is divided among
    // them, at most `channels` to a path.
    int CreatePath(int count, int channels);
    int GetPathCnt() const;
    int IsExistPath(int path) const;
    int SetPathMaxChCnt(int path, int count);

    // The limit is never lower than the number of cameras. Returns the new limit, or -1.
    int SetMaxCamCnt(int count);
    int GetCamCnt() const;
    int IsExistCam(int32_t camera) const;

    // AddCam plans all paths anew. It keeps the given rate, even above the camera's maximum.
    int AddCam(int32_t camera, int rate, uint16_t resolution);
    int AddCam(int32_t camera, int rate, int width, int height);

    // Plans all paths anew, unless SetCamFrm has fixed this camera. If `limit` is set, each camera
    // whose rate is above its new maximum gets that maximum.
    //
    // A fixed camera comes first on its path: when it asks for more than its maximum, it gets as
    // much of that as possible, and the other cameras share the rest.
    int SetCam(int32_t camera, int rate, uint16_t resolution, int limit);
    // With `fix`, makes the camera the fixed one of its path. Without, the path has none.
    int SetCamFrm(int32_t camera, int rate, int fix);

    int GetCamFrm(int32_t camera) const;     // 0 for no camera
    int GetCamMaxFrm(int32_t camera) const;  // 0 also before it was on a path
    uint16_t GetCamVrf(int32_t camera) const;

    int GetPathId(int32_t camera) const;  // -1 for none
    // Adds a camera to a path. A full path drops the camera with the smallest pictures if the new
    // camera's pictures are larger.
    int AddChtoPath(int32_t camera, int path, int limit);

    // The path's cameras in the order of its list, with the sizes and rates of the pattern.
    std::vector<PathCamera> path_cameras(int path) const;

    // ---- Only for programs outside the suite
    void RemAllPath();
    int GetPathMaxChCnt(int path) const;  // -1 for no path
    int GetMaxCamCnt() const;
    int RemCam(int32_t camera);  // the others keep their plan
    int RemAllCam();
    int SetCamVrf(int32_t camera, uint16_t resolution);
    int SetCamRes(int32_t camera, int width, int height);
    int GetCamRes(int32_t camera, int& width, int& height) const;
    int GetCamPath(int32_t camera) const;
    // As the other SetCam with `limit` set. Mind the third argument: uint16_t is a resolution code,
    // int a width.
    int SetCam(int32_t camera, int rate, int width, int height);
    // The highest rate for pictures of this size when four cameras with such pictures share a path.
    // The full rate for the smallest size (class 1), -1 for a size that the board does not know.
    static int GetMaxFrm(int width, int height);

    // For a board whose chips are programmed with these; the suite's own board takes the rates. The
    // pointers are null when there is no such path, and valid until the planner is changed or the
    // same function is called again.
    const uint32_t* GetPathCamList(int path, int& count);
    const uint8_t* GetPathReg(int path, int& length);  // null also for a path without cameras

    // Events are sent, not posted. While paths are planned anew, each step sends one, not only the
    // last.
    int SetEvt(uint32_t kind, uint32_t message);
    void SetOwnerWnd(platform::HWND window);
    platform::HWND GetOwnerWnd() const;

 private:
    struct Channel : PathCamera {
        bool fixed = false;
    };
    struct Path {
        std::vector<uint32_t> cameras;  // all of them are in channels_
        int max_cameras = 0;
        std::vector<uint8_t> pattern;
    };

    const Channel* find(int32_t camera) const;
    void DeterminePath(bool limit);
    void SetFixFrm(int32_t camera, bool fix);
    void share_out(const Path& path, bool limit);
    void set_maximum(Channel& channel, int rate, bool limit);
    void make_room(Channel& fixed, int rate);

    std::map<uint32_t, uint32_t> messages_;  // by kind of event
    int max_cameras_ = 16;
    std::map<int32_t, Channel> channels_;
    std::vector<Path> paths_;
    platform::HWND owner_ = nullptr;
};

}  // namespace zn
