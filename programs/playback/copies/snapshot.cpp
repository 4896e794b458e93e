#include "programs/playback/copies/snapshot.h"

#include "app/panels/shared/panel_help.h"
#include "client/media/backup/backup_files.h"
#include "client/media/display/display.h"
#include "common/files/bitmap_file.h"
#include "common/files/file_io.h"
#include "common/time/utime.h"
#include "gui/engine/dialogs/file_panel.h"
#include "gui/engine/helpers/utilities.h"
#include "media/image/jpeg.h"
#include "media/image/watermark.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

constexpr char16_t kFilters[] = u"BMP Format (*.bmp)|*.bmp|JPG Format (*.jpg)|*.jpg||";
constexpr int kBitsOfPixel = 24, kJpegQuality = 95;
constexpr uint32_t kNoDrive = 0xFFFFFFFF;

struct Bitmap {
    SIZE size;
    std::vector<uint8_t> pixels;  // the lowest row first
};

// When the newest picture on show was taken; 0 without any.
utime time_on_show(MdDisp& display) {
    const auto time_at = [&](int position) {
        const uint8_t* picture = nullptr;
        utime time = 0;
        return display.GetViewImg(position, picture, nullptr, &time) && picture ? time : 0;
    };
    if (display.IsFullView()) return time_at(display.GetFullViewPos());
    utime newest = 0;
    for (int position = 0; position < display.GetCurPageDiv(); ++position)
        newest = std::max(newest, time_at(position));
    return newest;
}

// Paints the display anew, so that nothing that lies over it on the screen gets into the picture.
// For a camera that is shown alone, leaves out the black beside its picture.
Bitmap capture(MdDisp& display) {
    display.SetUnselPos();  // hides the selection's frame until the next idle update
    CRect whole;
    display.GetDispRect(whole);
    CRect rect = whole;
    display.GetScaleViewRect(rect);
    Bitmap shot{rect.Size(), std::vector<uint8_t>(bitmap_stride(rect.Width()) * rect.Height())};
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, rect.Width(), rect.Height());
    SelectObject(dc, bitmap);
    SetWindowOrg(dc, rect.TopLeft() - whole.TopLeft());
    display.onPaint(dc);
    DeleteDC(dc);
    BITMAPINFO* const info = CreateBitmapInfoStruct(rect.Width(), rect.Height(), kBitsOfPixel, 1);
    if (!info || !GetDIBits(bitmap, info, shot.pixels.data())) shot.pixels.clear();
    free(info);
    DeleteObject(bitmap);
    return shot;
}

// These return whether the whole picture was written.
bool write_bmp(const std::u16string& path, Bitmap& shot) {
    return WriteBitmapFile(path.c_str(), shot.pixels.data(), shot.size.cx, shot.size.cy,
                           kBitsOfPixel, 1);
}

bool write_jpeg(const std::u16string& path, Bitmap& shot) {
    std::vector<uint8_t> jpeg(jpeg_capacity(shot.size.cx, shot.size.cy));
    int length = 0;
    FileIO file;
    return RGB24_to_JPEG(shot.pixels.data(), jpeg.data(), length, shot.size.cx, shot.size.cy,
                         kJpegQuality) &&
           file.Open(path.c_str(), kFileWrite | kFileCreateAlways) &&
           static_cast<int>(file.Write(jpeg.data(), length)) == length;
}

// In the order of the filters.
constexpr std::pair<const char16_t*, decltype(&write_bmp)> kFormats[] = {{u".bmp", write_bmp},
                                                                         {u".jpg", write_jpeg}};

std::u16string proposed_name(utime taken) {
    ZnStringW time;
    dir_utimetostmstr(&time, taken, nullptr);
    return format(u"SnapShot[%s]", time.c_str());
}

}  // namespace

void save_snapshot(MdDisp& display) {
    const utime taken = time_on_show(display);
    if (taken == 0) return void(warn(u"IDS_SNAPSHOT_NOIMG", MB_OK));
    Bitmap shot = capture(display);
    if (shot.pixels.empty()) return;

    char16_t first_root[4] = {};
    const uint32_t hidden = StgDevice::GetDriveMask(1, 1, 1, 1, 1, first_root);
    if (hidden == kNoDrive) return void(warn(u"IDS_DEVICE_NOT_FOUND_MSG"));
    FilePanel panel(kFileSave, proposed_name(taken).c_str(), visitor_flags(), kFilters, 0);
    panel.SetActiveDBMask(hidden);
    panel.SetCurDir(first_root);
    if (panel.DoModal() != IDOK) return;

    const auto& [extension, write] = kFormats[panel.GetCurFilter()];
    const std::u16string path = panel.GetSelPath() + extension;
    const char16_t* failure = nullptr;
    {
        const WaitCursor waiting;
        if (!FileIO().Open(path.c_str(), kFileWrite | kFileCreateAlways)) {
            failure = u"IDS_OPEN_FAILED";
        } else if (!write(path, shot) || !WmarkImg(path.c_str()) || !flush_file(path) ||
                   !platform::flush_disk_of(find_path(path))) {
            failure = u"IDS_WRITE_FAILED";
        }
    }
    if (failure) warn(failure, MB_OK);
}

}  // namespace zn
