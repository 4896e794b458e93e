#include "server/engine/devices/ip_cameras/ip_camera_handler.h"

#include <gtest/gtest.h>

#include "config/records/cameras.h"

namespace zn {
namespace {

TEST(IpCamera, ItsRecordGivesAnAddressOfTheNetworkOrNone) {
    const std::pair<cfgSET_IPCAM_INFO, std::string> cases[] = {
        {{u"VORN PT", u" cam/main ", 554, u"a@b", u"p:/?ä"},
         "rtsp://a%40b:p%3A%2F%3F%C3%A4@cam:554/main"},
        {{u"tessaro", u"cam:8554", 80}, "rtsp://cam:8554"},
        {{u"ZavureRur I-400", u"[::1]", 80}, "http://[::1]:80"},
        {{u"VORN PT", u"HTTPS://cam/a?b=c", 80, u"u", u"p"}, "https://u:p@cam/a?b=c"},
        {{u"VORN PT", u"rtsp://own:login@cam", 80, u"u", u"p"}, "rtsp://own:login@cam"},
        {{u"VORN PT", u"udp://239.0.0.1:5000", 80, u"u", u"p"}, "udp://239.0.0.1:5000"},
        {{u"Other", u"cam", 554}, "none"},
        {{u"VORN PT", u"", 554}, "none"},
        {{u"VORN PT", u"/dev/video0", 554}, "none"},
        {{u"VORN PT", u"file://host/etc/passwd", 554}, "none"},
        {{u"VORN PT", u"concat:http://cam|/etc/passwd", 554}, "none"},
        {{u"VORN PT", u"cam/a\r\nHeader:1", 554}, "none"},
    };
    for (const auto& [camera, url] : cases) EXPECT_EQ(ip_camera_url(camera).value_or("none"), url);
    EXPECT_EQ(without_login(u"rtsp://ann:p@ss@cam/main"), u"rtsp://cam/main");
}

}  // namespace
}  // namespace zn
