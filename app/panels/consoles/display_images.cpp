#include "app/panels/consoles/display_images.h"

#include "client/media/display/display.h"
#include "gui/engine/loaders/loaders.h"

namespace zn {
namespace {

constexpr std::pair<MdDisp::ImgType, const char16_t*> kPlates[] = {
    {MdDisp::kImgNotInUse, u"IDB_DISP_NONE"},
    {MdDisp::kImgNoSignal, u"IDB_DISP_NOSIGNAL"},
    {MdDisp::kImgNotConnected, u"IDB_DISP_NOTCON"},
    {MdDisp::kImgCovert, u"IDB_DISP_COVERT"},
    {MdDisp::kImgLogo, u"IDB_DISP_LOGO"},
    {MdDisp::kImgAllCovert, u"IDB_DISP_COVERT_LARGE"},
};

constexpr std::pair<MdDisp::IconSize, const char16_t*> kStrips[] = {
    {MdDisp::kIconSmall, u"IDB_DISP_ICON_SMALL"},
    {MdDisp::kIconMedium, u"IDB_DISP_ICON_MEDIUM"},
    {MdDisp::kIconLarge, u"IDB_DISP_ICON_LARGE"},
};

// A strip has ten icons for each of three types of camera, then an empty place, and then the icons
// of kLastPlaces. The display numbers the icons of the first type from 100 on, those of the second
// from 200 on, and those of the third from 300 on.
constexpr int kCameraTypes = 3, kIconsOfCameraType = 100;
// Which of the ten icons each of the display's record types has.
constexpr int kPlaces[] = {0, 1, 3, 2, 9, 4, 5, 6, 7, 8};
constexpr int kRecordTypes = std::size(kPlaces);
constexpr std::pair<MdDisp::IconType, int> kLastPlaces[] = {
    {MdDisp::kIconMarked, 31}, {MdDisp::kIconSound, 32}, {MdDisp::kIconPlayback, 33}};

}  // namespace

void load_display_images(MdDisp& display) {
    for (const auto& [type, name] : kPlates) {
        const HIMG image = LoadResImg(name);
        display.SetImgType(type, image);
        DestroyImg(image);
    }
    for (const auto& [size, name] : kStrips) {
        const HIMG strip = LoadResImg(name);
        display.SetIconImg(size, strip, {GetImgHeight(strip), GetImgHeight(strip)});
        DestroyImg(strip);
    }
    for (int camera = 0; camera < kCameraTypes; ++camera) {
        for (int type = 0; type < kRecordTypes; ++type)
            display.SetIconType((camera + 1) * kIconsOfCameraType + type,
                                camera * kRecordTypes + kPlaces[type]);
    }
    for (const auto& [icon, place] : kLastPlaces) display.SetIconType(icon, place);
}

}  // namespace zn
