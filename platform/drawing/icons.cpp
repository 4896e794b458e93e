#include "platform/drawing/icons.h"

#include <cstring>
#include <map>

#include "platform/drawing/inside/context.h"
#include "platform/drawing/inside/files.h"
#include "platform/drawing/text/faces.h"

namespace platform {
namespace {

constexpr int kSystemCursors[] = {IDC_ARROW,    IDC_IBEAM,    IDC_WAIT,   IDC_CROSS,
                                  IDC_SIZENWSE, IDC_SIZENESW, IDC_SIZEWE, IDC_SIZENS,
                                  IDC_SIZEALL,  IDC_NO,       IDC_HAND};

// The font that shows a symbol in place of its name, in a square as high as the font.
constexpr char16_t kSymbolFace[] = u"Material Icons";

// How an icon or cursor file begins, up to the hot spot of its first picture.
struct IconFileStart {
    uint16_t reserved, kind, count;
    uint8_t width, height, colours, unused;
    uint16_t hot_x, hot_y;
};
static_assert(sizeof(IconFileStart) == 14);
constexpr uint16_t kIconFile = 1, kCursorFile = 2;

struct Icon : HandledObject {
    IconInfo info;
};

HICON make_icon(IconInfo info) {
    auto icon = std::make_shared<Icon>();
    icon->info = std::move(info);
    return static_cast<HICON>(add_handle(std::move(icon)));
}

std::shared_ptr<Picture> stretched(const Picture& picture, int width, int height) {
    auto result = std::make_shared<Picture>(width, height, 0);
    const HDC dc = make_dc({result, {}, result->bounds(), nullptr});
    draw_picture(dc, result->bounds(), picture, picture.bounds());
    DeleteDC(dc);
    return result;
}

HFONT symbol_font(int size) {
    static std::mutex lock;  // guards the fonts
    static auto& fonts = *new std::map<int, HFONT>;
    const std::lock_guard guard(lock);
    HFONT& font = fonts[size];
    return font ? font : font = create_font(kSymbolFace, size);
}

}  // namespace

HCURSOR LoadCursor(int id) {
    static const auto& cursors = *[] {
        auto* made = new std::map<int, HCURSOR>;
        for (int each : kSystemCursors) (*made)[each] = for_good(make_icon({nullptr, {}, each}));
        return made;
    }();
    const auto found = cursors.find(id);
    return found == cursors.end() ? nullptr : found->second;
}

HICON load_icon_file(const char16_t* path, int width, int height) {
    std::string bytes = whole_file(path);
    IconFileStart start{};
    if (bytes.size() < sizeof start) return nullptr;
    memcpy(&start, bytes.data(), sizeof start);
    const bool cursor = start.reserved == 0 && start.kind == kCursorFile;
    if (cursor) {
        // A cursor file is an icon file that has the hot spot where an icon has the numbers of its
        // colour planes and of its bits per pixel. This makes it a plain icon file (1 plane, bits
        // unknown), because the decoder recognises only those.
        IconFileStart plain = start;
        plain.kind = kIconFile, plain.hot_x = 1, plain.hot_y = 0;
        memcpy(bytes.data(), &plain, sizeof plain);
    }
    auto picture = decode_image(bytes.data(), bytes.size(), {width, height}).picture;
    if (!picture) return nullptr;
    const SIZE own{picture->width(), picture->height()};
    const SIZE size{width > 0 ? width : own.cx, height > 0 ? height : own.cy};
    if (size != own) picture = stretched(*picture, size.cx, size.cy);
    const POINT hot =
        cursor ? POINT{MulDiv(start.hot_x, size.cx, own.cx), MulDiv(start.hot_y, size.cy, own.cy)}
               : POINT{size.cx / 2, size.cy / 2};
    return make_icon({picture, hot});
}

HICON symbol_icon(const char16_t* name, int size, COLORREF colour) {
    const auto picture = std::make_shared<Picture>(size, size, 0);
    if (picture->width() == 0) return nullptr;
    const HDC dc = make_dc({picture, {}, picture->bounds(), nullptr});
    draw_symbol(dc, picture->bounds(), name, size, colour);
    DeleteDC(dc);
    return make_icon({picture, {size / 2, size / 2}});
}

bool DestroyIcon(HICON icon) { return remove_handle(icon); }

bool GetIconInfo(HICON handle, IconInfo* info) {
    const auto icon = find_object<Icon>(handle);
    if (icon) *info = icon->info;
    return icon != nullptr;
}

void draw_icon(HDC dc, POINT at, HICON icon) {
    IconInfo info;
    if (!GetIconInfo(icon, &info) || !info.picture) return;
    const RECT whole = info.picture->bounds();
    draw_picture(dc, moved(whole, at), *info.picture, whole);
}

void draw_symbol(HDC dc, const RECT& rect, const char16_t* name, int size, COLORREF colour) {
    const auto context = find_context(dc);
    if (!context) return;
    const Face face(symbol_font(size));
    const POINT at{(rect.left + rect.right - size) / 2,
                   (rect.top + rect.bottom - face.metrics().tmHeight) / 2};
    face.draw(*context, at, name, colour, kEverywhere);
}

}  // namespace platform
