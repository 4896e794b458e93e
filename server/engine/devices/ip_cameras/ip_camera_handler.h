// Tells the board the addresses of network cameras. The board reads their streams and delivers them
// like any other input. The addresses hold passwords: never log one.
#pragma once

#include <map>
#include <mutex>
#include <optional>
#include <string>

namespace zn {

class DvrSvrCtx;
struct cfgSET_IPCAM_INFO;

// The URL of the camera's stream, with its login. The record's address may be a whole URL, or only
// a host and perhaps a path. To a host, this adds the protocol of the camera's model and the
// record's port. Returns nothing when the model, the protocol or the address cannot be used.
std::optional<std::string> ip_camera_url(const cfgSET_IPCAM_INFO& camera);

// A record's address without its login, which may stand before the host or anywhere after it. So
// nothing after the host and its port is left. If a slash may belong to the password, as in
// "rtsp://admin:pa/ss@10.0.0.5", nobody knows where the host begins, and only the protocol is left.
std::u16string up_to_host(const std::u16string& address);

// Any thread may call.
class IpCamHandler {
 public:
    explicit IpCamHandler(DvrSvrCtx& context) : context_(context) {}

    // Start tells the board the cameras' addresses. Call it before capturing starts: otherwise the
    // board first tries those that its file "cameras" has for the same channels. They often have an
    // old login, and many cameras lock a user out after some wrong logins. After Stop, changes of
    // the camera record are no longer followed.
    void Start();
    void Stop();
    // Follows the camera record. Cameras whose entry is the same keep their connection.
    void UpdateSetupIpCam();

 private:
    void Connect(int camera, const std::string& address);

    DvrSvrCtx& context_;
    std::recursive_mutex lock_;  // guards the two below
    bool running_ = false;
    std::map<int, std::string> addresses_;  // what the board was told last
};

}  // namespace zn
