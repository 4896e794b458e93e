// Cameras of the network. The board reads their streams and delivers them like any other input, so
// all there is to do here is to tell it the addresses. They hold passwords: nobody logs one.
#pragma once

#include <map>
#include <mutex>
#include <optional>
#include <string>

namespace zn {

class DvrSvrCtx;
struct cfgSET_IPCAM_INFO;

// Where the camera's stream is, with its login. The record's address is a URL, or a host with
// perhaps a path, which the model and the port make one. None for an unknown model, and for
// anything that is not on the network.
std::optional<std::string> ip_camera_url(const cfgSET_IPCAM_INFO& camera);

// A record's address without what may be a login: that stands before the host, or anywhere behind
// it.
std::u16string up_to_host(const std::u16string& address);

// Any thread may call.
class IpCamHandler {
 public:
    explicit IpCamHandler(DvrSvrCtx& context) : context_(context) {}

    // Before capturing starts and after it has stopped. An IP camera's channel never shows the
    // board's own input, which is mostly the same camera with a login of before.
    void Start();
    void Stop();
    // Follows the camera record. Cameras whose entry is the same keep their connection.
    void UpdateSetupIpCam();

 private:
    void Connect(int camera, const std::string& address);

    DvrSvrCtx& context_;
    std::recursive_mutex lock_;  // guards the two below
    bool running_ = false;
    std::map<int, std::string> addresses_;  // that the board was given
};

}  // namespace zn
