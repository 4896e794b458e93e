#include "server/engine/devices/ip_cameras/ip_camera_handler.h"

#include <gtest/gtest.h>

#include "config/records/cameras.h"

namespace zn {
namespace {

TEST(IpCamera, OnlyAddressesOfTheNetworkGiveAUrl) {
    const std::pair<cfgSET_IPCAM_INFO, std::string> cases[] = {
        {{u"VORN PT", u" cam/main ", 554, u"a@b", u"p:/?ä"},
         "rtsp://a%40b:p%3A%2F%3F%C3%A4@cam:554/main"},
        {{u"tessaro", u"cam:8554", 80}, "rtsp://cam:8554"},
        {{u"ZavureRur I-400", u"[::1]", 80}, "http://[::1]:80"},
        {{u"VORN PT", u"HTTPS://cam/a?b=c", 80, u"u", u"p"}, "https://u:p@cam/a?b=c"},
        {{u"VORN PT", u"rtsp://own:login@cam", 80, u"u", u"p"}, "rtsp://own:login@cam"},
        {{u"VORN PT", u"own:lo#g/in@cam", 554, u"u", u"p"}, "rtsp://own:lo%23g%2Fin@cam:554"},
        {{u"VORN PT", u"udp://239.0.0.1:5000", 80, u"u", u"p"}, "udp://239.0.0.1:5000"},
        {{u"Other", u"cam", 554}, "none"},
        {{u"VORN PT", u"", 554}, "none"},
        {{u"VORN PT", u"/dev/video0", 554}, "none"},
        {{u"VORN PT", u"file://host/etc/passwd", 554}, "none"},
        {{u"VORN PT", u"concat:http://cam|/etc/passwd", 554}, "none"},
        {{u"VORN PT", u"cam/a\r\nHeader:1", 554}, "none"},
    };
    for (const auto& [camera, url] : cases) EXPECT_EQ(ip_camera_url(camera).value_or("none"), url);
}

TEST(IpCameraHandler, ShowsAnAddressOnlyUpToItsHost) {
    constexpr std::pair<const char16_t*, const char16_t*> kCases[] = {
        {u"rtsp://ann:p@ss@cam:554/main", u"rtsp://cam:554"},
        {u"http://cam/live?user=ann&pwd=sesame", u"http://cam"},
        {u"cam?pwd=sesame", u"cam"},
        {u"rtsp://ann:s/same@cam/main", u"rtsp://"},
        {u"ann:sesame@cam", u"cam"},
        {u"192.168.0.20", u"192.168.0.20"},
    };
    for (const auto& [address, told] : kCases) EXPECT_EQ(up_to_host(address), told);
}

}  // namespace
}  // namespace zn
