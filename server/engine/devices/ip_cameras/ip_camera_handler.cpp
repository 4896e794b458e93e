#include "server/engine/devices/ip_cameras/ip_camera_handler.h"

#include <algorithm>
#include <utility>

#include "config/records/cameras.h"
#include "media/base/models.h"
#include "platform/board/board.h"
#include "platform/board/camera_protocols.h"
#include "platform/text/login_text.h"
#include "platform/text/utf.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/settings/source_names.h"

namespace zn {
namespace {

constexpr char kOwnInput[] = "", kNoSignal[] = "off";

// The protocol that a camera model speaks, for its URL. Empty for an unknown model.
std::string scheme_of_model(const char16_t* model) {
    enum ModelType { kRtspCamera = 1, kHttpCamera = 2 };
    for (const char16_t* offered : kOfferedIpCamModels) {
        if (ZnStringW(offered).compare_nocase(model) == 0) return "rtsp";
    }
    const uint32_t type = GetIpCamModelType(model);
    return type == kRtspCamera ? "rtsp" : type == kHttpCamera ? "http" : "";
}

std::string escaped(const char16_t* text) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string result;
    for (const unsigned char c : platform::to_utf8(text)) {
        if ((c < 0x80 && std::isalnum(c)) || c == '-' || c == '.' || c == '_') {
            result += c;
        } else {
            result += {'%', kDigits[c >> 4], kDigits[c & 15]};
        }
    }
    return result;
}

}  // namespace

std::optional<std::string> ip_camera_url(const cfgSET_IPCAM_INFO& camera) {
    std::string scheme = scheme_of_model(camera.szIpCamModel);
    std::string rest = platform::to_utf8(camera.szIpCamAddr.c_str());
    rest.erase(rest.find_last_not_of(' ') + 1).erase(0, rest.find_first_not_of(' '));
    rest = platform::with_escaped_login(rest);
    const auto is_no_letter = [](unsigned char c) { return c <= ' '; };
    if (scheme.empty() || std::ranges::any_of(rest, is_no_letter)) return std::nullopt;

    const size_t mark = rest.find("://");
    const bool is_url = mark != rest.npos;
    if (is_url) {
        scheme = rest.substr(0, mark);
        for (char& c : scheme) c = std::tolower(static_cast<unsigned char>(c));
        rest.erase(0, mark + 3);
    }
    const auto known =
        std::ranges::find(platform::kCameraProtocols, scheme, &platform::CameraProtocol::name);
    std::string host = rest.substr(0, rest.find_first_of("/?#"));
    const std::string path = rest.substr(host.size());
    if (known == std::end(platform::kCameraProtocols) || host.empty()) return std::nullopt;

    const size_t last_mark = host.find_last_of(":]@");
    const bool has_port = last_mark != host.npos && host[last_mark] == ':';
    if (!is_url && !has_port && camera.uIpCamPort) host += ':' + std::to_string(camera.uIpCamPort);
    if (known->has_login && *camera.szIpCamId.c_str() && host.find('@') == host.npos) {
        host = escaped(camera.szIpCamId) + ':' + escaped(camera.szIpCamPw) + '@' + host;
    }
    return scheme + "://" + host + path;
}

std::u16string up_to_host(const std::u16string& address) {
    const size_t mark = address.find(u"://");
    const size_t start = mark == address.npos ? 0 : mark + 3;
    const size_t end = std::min(address.find_first_of(u"/?#", start), address.size());
    const size_t at = address.rfind(u'@');
    const bool has_login = at != address.npos && at >= start;
    // The "@" stands after a slash. That may be one in the password, and then nobody knows where
    // the host begins.
    if (has_login && at > end) return address.substr(0, start);
    return address.substr(0, start) +
           address.substr(has_login ? at + 1 : start, end - (has_login ? at + 1 : start));
}

void IpCamHandler::Start() {
    std::lock_guard guard(lock_);
    running_ = true;
    UpdateSetupIpCam();
}

void IpCamHandler::Stop() {
    std::lock_guard guard(lock_);
    running_ = false;
}

void IpCamHandler::UpdateSetupIpCam() {
    std::lock_guard guard(lock_);
    if (!running_) return;
    const auto cameras = context_.settings().Get<cfgSET_CAMERA>();
    for (int i = 0; i < context_.GetCamCount(); i++) {
        const cfgSET_CAM_INFO& camera = cameras->items.get(i);
        const cfgSET_IPCAM_INFO& source = camera.ipcameras.get(0);
        // Stands for the address when the entry can't be used: the board refuses this text, and the
        // camera has no signal. Each unusable entry gets a text of its own, because Connect logs it
        // only when the text has changed.
        const std::string unusable = kNoSignal + platform::to_utf8(source.szIpCamModel.c_str()) +
                                     platform::to_utf8(source.szIpCamAddr.c_str());
        Connect(i, camera.bUseIpCam ? ip_camera_url(source).value_or(unusable) : kOwnInput);
    }
}

void IpCamHandler::Connect(int camera, const std::string& address) {
    if (std::exchange(addresses_[camera], address) == address) return;
    if (context_.capture().board()->SetNetworkInput(camera, address) == 0) return;
    context_.log().WriteLog(kLogCritical, kLogVideo,
                            u"%s: the model or the address of this IP camera cannot be used.",
                            camera_text(context_.settings(), camera));
}

}  // namespace zn
