// The page for cameras, with its popups.
#include "config/records/cameras.h"
#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "config/ptz_scripts.h"
#include "config/records/events.h"
#include "config/records/ptz.h"
#include "programs/setup/devices/ip_cam_set_panel.h"
#include "programs/setup/devices/ptz_setup_panel.h"
#include "tests/setup/page_aid.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

TEST(CamerasPage, KeepsTheEditsOfEachCameraAndSavesThemTogether) {
    PageHost host(u"IDP_HWR_CAM");
    host.give_the_rest();
    keep_picture(host, "cameras.png");
    host.user.click("IDC_CAM_NAME_EDIT");
    host.user.key("Ctrl+A");
    host.user.type("Yard");
    host.user.click("IDC_PIC_HUE_EDIT");
    host.user.key("Ctrl+A");
    host.user.type("-200");
    EXPECT_EQ(host.user.text("IDC_PIC_HUE_EDIT"), "-127");
    host.user.click("IDC_PIC_APPLYTO_COMBO");
    for (const char* const key : {"Escape", "Down", "Escape"}) host.user.key(key);
    host.user.wheel("IDC_PIC_APPLYTO_COMBO", -1);  // none of this copies the hue to all cameras
    host.user.key("Escape");
    host.user.click("IDC_CAM_ALARMS", platform::POINT{60, 10});
    host.user.click("IDC_CAM_03");
    EXPECT_EQ(host.user.text("IDC_PIC_HUE_EDIT"), "0");
    choose_item(host, "IDC_CAM_USE_COMB", "Down");
    host.user.click("IDC_CAM_01");
    EXPECT_EQ(host.user.text("IDC_CAM_TITLE"), "Yard");
    EXPECT_EQ(host.leave(IDYES), 1);

    const cfgSET_CAMERA cameras = host.saved<cfgSET_CAMERA>();
    EXPECT_EQ(cameras.items[0].szName, u"Yard");
    EXPECT_EQ(cameras.items[0].btHue, 0);
    EXPECT_EQ(cameras.items[0].btContrast, 127);
    EXPECT_TRUE(cameras.items[0].bEnable && !cameras.items[2].bEnable);
    const cfgSET_EVT_ARMIN alarms = host.saved<cfgSET_EVT_ARMIN>();
    EXPECT_TRUE(alarms.items[1].cbLinkCam & 1 && alarms.items[1].bUse);
    EXPECT_EQ(host.saves.size(), 2u);
}

TEST(CamerasPage, TakesFourNetworkCameras) {
    PageHost host(u"IDP_HWR_CAM");
    cfgSET_CAMERA cameras;
    cameras.items.resize(5);
    for (int i = 1; i < 5; ++i) cameras.items[i].bUseIpCam = 1;
    host.give(cameras);
    host.give_the_rest();
    BoxReader box(host);
    choose_item(host, "IDC_CAM_IPCAM_COMB", "Up");
    EXPECT_THAT(box.told(), testing::HasSubstr("Four network cameras"));
    EXPECT_EQ(host.user.text("IDC_CAM_IPCAM_COMB"), "Off");
    host.user.click("IDC_CAM_02");
    EXPECT_EQ(host.user.text("IDC_CAM_IPCAM_COMB"), "On");
    EXPECT_TRUE(host.user.enabled("IDC_CAM_IPCAM_SET_BTN"));
    EXPECT_EQ(host.leave(), 1);
}

TEST(CamerasPage, ANetworkCameraNeedsItsAddress) {
    PageHost host(u"IDP_HWR_CAM");
    host.give_the_rest();
    choose_item(host, "IDC_CAM_IPCAM_COMB", "Up");
    EXPECT_EQ(host.leave(), 0);
    EXPECT_THAT(host.told(), testing::HasSubstr("address of the camera"));
}

TEST(NetworkCameraPopup, TakesACompleteAddressOnly) {
    PageHost host(u"IDP_HWR_CAM");
    IpCamSetPanel panel(u"Yard", {.szIpCamAddr = u"192.168.0.31/live", .uIpCamPort = 70000});
    const zntest::Meanwhile meanwhile([&] {
        keep_picture(host, "network-camera.png");
        BoxReader box(host);
        host.user.click("IDC_OK");
        EXPECT_THAT(box.told(), testing::HasSubstr("65535"));
        host.user.click("IDC_IPCAM_PORT");
        host.user.key("Ctrl+A");
        host.user.type("554");
        host.user.click("IDC_IPCAM_ID");
        host.user.type("a");
        host.user.click("IDC_IPCAM_PW");
        host.user.type("b");
        host.user.click("IDC_OK");
    });
    EXPECT_EQ(panel.DoModal(), IDOK);
    EXPECT_TRUE(panel.info() == (cfgSET_IPCAM_INFO{.szIpCamModel = u"VORN PT",
                                                   .szIpCamAddr = u"192.168.0.31/live",
                                                   .uIpCamPort = 554,
                                                   .szIpCamId = u"a",
                                                   .szIpCamPw = u"b"}));
}

TEST(NetworkCameraPopup, NeedsNoLoginForAWholeAddress) {
    PageHost host(u"IDP_HWR_CAM");
    IpCamSetPanel panel(u"Yard", {.szIpCamAddr = u"udp://192.168.0.31:5000"});
    const zntest::Meanwhile meanwhile([&] {
        keep_picture(host, "network-camera-whole.png");
        EXPECT_FALSE(host.user.enabled("IDC_IPCAM_PORT")) << "the address says it";
        host.user.click("IDC_OK");
    });
    EXPECT_EQ(panel.DoModal(), IDOK);
}

TEST(NetworkCameraPopup, FindsTheWebPageOfTheCamera) {
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"192.168.0.20/stream", u"http://192.168.0.20"},
        {u"http://cam:8080/a", u"http://cam:8080"},
        {u"rtsp://ann:pw@cam:554/x", u"http://cam"},
        {u"rtsp://[fe80::1]/x", u"http://[fe80::1]"},
        {u"--help me", u""},
        {u"rtsp://", u""}};
    for (const auto& [address, page] : cases) EXPECT_EQ(camera_web_page(address), page);
}

TEST(PtzPopup, AddsScriptsButWritesOverNoneOfAListedModel) {
    SetupManager::SetRepositoryName(u"C:\\suite\\setup");
    fs_mak_dir(u"C:\\suite\\PTZ");
    fs_mak_dir(u"C:\\new");
    const auto write = [](const char16_t* path, std::string_view text) {
        fs_replace_file(path, text.data(), text.size());
    };
    write(u"C:\\suite\\PTZ\\dome.lua", "-- #Dome\n");
    write(u"C:\\new\\dome.lua", "-- #Other dome\n");
    write(u"C:\\new\\eye.lua", "-- #Eye\n");
    write(u"C:\\new\\text.lua", "print(1)\n");
    write(u"C:\\new\\eye2.lua", "-- #Eye\nprint(2)\n");
    cfgSET_PTZ_LIST models = {.items = {{u"Eye"}}};  // which has lost its script
    for (int i = 0; i < 2; ++i) EXPECT_EQ(add_ptz_script(u"C:\\new\\eye.lua", models), nullptr);
    EXPECT_EQ(std::u16string(add_ptz_script(u"C:\\new\\eye2.lua", models)), u"IDS_PTZ_HAS_SCRIPT");
    EXPECT_EQ(add_ptz_script(u"C:\\suite\\PTZ\\dome.lua", models), nullptr);
    EXPECT_EQ(std::u16string(add_ptz_script(u"C:\\new\\dome.lua", models)), u"IDS_PTZ_FILE_TAKEN");
    EXPECT_EQ(std::u16string(add_ptz_script(u"C:\\new\\text.lua", models)), u"IDS_FAIL_PTZFILE");
    ASSERT_EQ(models.items.size(), 2);
    EXPECT_EQ(read_ptz_model(u"C:\\suite\\PTZ\\eye.lua"), u"Eye");
    EXPECT_EQ(read_ptz_model(u"C:\\suite\\PTZ\\dome.lua"), u"Dome");
    // When the user has added a script and not saved the page, the list of models lacks that model.
    // He may then replace the script by a corrected one.
    models = {};
    write(u"C:\\new\\eye.lua", "-- #Eye\nprint(2)\n");
    EXPECT_EQ(add_ptz_script(u"C:\\new\\eye.lua", models), nullptr);
    EXPECT_EQ(read_setup_file(u"C:\\suite\\PTZ\\eye.lua"), read_setup_file(u"C:\\new\\eye2.lua"));

    write(u"C:\\new\\mast.lua.txt", "-- #Mast\n");
    EXPECT_EQ(add_ptz_script(u"C:\\new\\mast.lua.txt", models), nullptr);
    EXPECT_NE(find_ptz_script(u"C:\\suite\\PTZ", u"Mast"), u"") << "the recorder has it, too";
}

TEST(PtzPopup, ALookChangesNothing) {
    PageHost host(u"IDP_HWR_CAM");
    const cfgSET_PTZINFO stored = {.szPTZModelName = u"Gone",
                                   .nPTZBps = 49664,
                                   .nPTZAddress = 7,
                                   .uPort = 9,
                                   .uDatabit = 4,
                                   .uStopbit = 2};
    cfgSET_PTZ_LIST models = {.items = {{u"My dome"}, {u"samsung"}, {u"Pelco D"}}};
    const cfgSET_PTZ_LIST before = models;
    PKB_GET_COMPORT_RSP ports;
    ports.ports.resize(1);
    ports.ports[0].number = 3;
    ports.ports[0].name = u"COM3";
    PtzSetupPanel panel(u"Yard", stored, models, ports);
    const zntest::Meanwhile meanwhile([&] {
        EXPECT_EQ(host.user.text("IDC_PTZ_BPS"), "115200");
        EXPECT_EQ(host.user.text("IDC_PTZ_STOPBIT"), "1.5");
        keep_picture(host, "ptz.png");
        host.user.click("IDC_OK");
    });
    EXPECT_EQ(panel.DoModal(), IDOK);
    EXPECT_TRUE(panel.info() == stored);
    EXPECT_TRUE(models == before);
}

}  // namespace
}  // namespace zn
