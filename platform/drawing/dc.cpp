#include "platform/drawing/dc.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "platform/drawing/inner_dc.h"
#include "platform/drawing/inside/context.h"
#include "platform/drawing/screen_dc.h"

namespace platform {
namespace {

// What a context in memory has selected at first, so that its user has something to put back.
std::shared_ptr<Bitmap> no_bitmap() {
    static const void* const handle = for_good(add_handle(std::make_shared<Bitmap>()));
    return find_object<Bitmap>(handle);
}

template <class Value>
Value get(HDC dc, Value DcState::* field) {
    const auto context = find_context(dc);
    return context ? context->state.*field : Value{};
}

template <class Value>
Value set(HDC dc, Value DcState::* field, Value value) {
    const auto context = find_context(dc);
    return context ? std::exchange(context->state.*field, value) : Value{};
}

template <class Handle, class Kind>
Handle select(HDC dc, std::shared_ptr<Kind> DcState::* field, Handle handle) {
    const auto context = find_context(dc);
    auto object = find_object<Kind>(handle);
    if (!context || !object || !(context->state.*field)) return nullptr;
    return static_cast<Handle>(std::exchange(context->state.*field, std::move(object))->handle);
}

std::atomic<HDC (*)()> screen_dc_maker = nullptr;

SIZE first_screen() {
    const PainterUse painter;
    const std::vector<RECT> screens = painter ? painter->screens() : std::vector<RECT>();
    return screens.empty() ? SIZE{} : SIZE{width_of(screens[0]), height_of(screens[0])};
}

}  // namespace

Context::Context(DcPlace where) : place(std::move(where)) {
    static const HPEN black = for_good(CreatePen(PS_SOLID, 1, RGB(0, 0, 0)));
    static const HBRUSH white = for_good(CreateSolidBrush(RGB(255, 255, 255)));
    state.pen = find_object<Pen>(black);
    state.brush = find_object<Brush>(white);
    state.font = find_object<Font>(default_font());
    state.clip = place.clip;
}

void Context::paint(const RECT& rect, const PixelWriter& write) const {
    Picture* const target = picture();
    if (!target) return;
    const POINT by = shift();
    RECT changed{};
    {
        const std::lock_guard guard(target->lock());
        const RECT wanted = moved(intersection(rect, moved(target->bounds(), -by)), by);
        for (const RECT& open : state.clip.rects()) {
            const RECT part = intersection(open, wanted);
            if (is_empty(part)) continue;
            write(moved(part, -by), target->row(part.top) + part.left, target->width());
            changed = around(changed, part);
        }
    }
    if (place.drawn && !is_empty(changed)) place.drawn(changed);
}

RECT Context::clip_box() const {
    const Picture* const target = picture();
    if (!target) return {};
    const std::lock_guard guard(target->lock());
    const RECT box = intersection(state.clip.bounds(), target->bounds());
    return is_empty(box) ? box : moved(box, -shift());
}

HDC make_dc(DcPlace place) {
    const auto context = std::make_shared<Context>(std::move(place));
    return context->as_class.m_hDC = static_cast<HDC>(add_handle(context));
}

HDC make_inner_dc(HDC outer, POINT origin) {
    const auto context = find_context(outer);
    if (!context) return nullptr;
    const DcState& state = context->state;
    return make_dc({state.bitmap ? state.bitmap->picture : context->place.picture,
                    context->shift() + origin, state.clip, context->place.drawn});
}

HDC CreateCompatibleDC(HDC) {
    const HDC dc = make_dc({nullptr, {}, kEverywhere, nullptr});
    find_context(dc)->state.bitmap = no_bitmap();
    return dc;
}

bool DeleteDC(HDC dc) { return remove_handle(dc); }

void set_screen_dc_maker(HDC (*maker)()) { screen_dc_maker = maker; }

HDC make_screen_dc() {
    const auto make = screen_dc_maker.load();
    return make ? make() : nullptr;
}

HPEN SelectObject(HDC dc, HPEN pen) { return select(dc, &DcState::pen, pen); }
HBRUSH SelectObject(HDC dc, HBRUSH brush) { return select(dc, &DcState::brush, brush); }
HFONT SelectObject(HDC dc, HFONT font) { return select(dc, &DcState::font, font); }
HBITMAP SelectObject(HDC dc, HBITMAP bitmap) { return select(dc, &DcState::bitmap, bitmap); }

HFONT current_font(HDC dc) {
    const auto font = get(dc, &DcState::font);
    return font ? static_cast<HFONT>(font->handle) : nullptr;
}

COLORREF SetTextColor(HDC dc, COLORREF colour) { return set(dc, &DcState::text_colour, colour); }
COLORREF GetTextColor(HDC dc) { return get(dc, &DcState::text_colour); }
COLORREF SetBkColor(HDC dc, COLORREF colour) {
    return set(dc, &DcState::background_colour, colour);
}
int SetBkMode(HDC dc, int mode) { return set(dc, &DcState::background_mode, mode); }
int SetROP2(HDC dc, int mode) { return set(dc, &DcState::mix, mode); }
POINT SetWindowOrg(HDC dc, POINT origin) { return set(dc, &DcState::window_origin, origin); }
POINT SetViewportOrg(HDC dc, POINT origin) { return set(dc, &DcState::viewport_origin, origin); }
POINT GetViewportOrg(HDC dc) { return get(dc, &DcState::viewport_origin); }

void ExcludeClipRect(HDC dc, int left, int top, int right, int bottom) {
    if (const auto context = find_context(dc)) {
        context->state.clip.subtract(moved({left, top, right, bottom}, context->shift()));
    }
}

void IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    if (const auto context = find_context(dc)) {
        context->state.clip.intersect(moved({left, top, right, bottom}, context->shift()));
    }
}

bool GetClipBox(HDC dc, RECT* box) {
    const auto context = find_context(dc);
    *box = context ? context->clip_box() : RECT{};
    return !is_empty(*box);
}

bool RectVisible(HDC dc, const RECT* rect) {
    const auto context = find_context(dc);
    return context && context->state.clip.touches(
                          moved(intersection(*rect, context->clip_box()), context->shift()));
}

int SaveDC(HDC dc) {
    const auto context = find_context(dc);
    if (!context) return 0;
    context->saved.push_back(context->state);
    return static_cast<int>(context->saved.size());
}

bool RestoreDC(HDC dc, int saved) {
    const auto context = find_context(dc);
    if (!context) return false;
    const int count = static_cast<int>(context->saved.size());
    const int index = saved < 0 ? count + saved : saved - 1;
    if (index < 0 || index >= count) return false;
    context->state = std::move(context->saved[index]);
    context->saved.resize(index);
    return true;
}

int GetDeviceCaps(HDC dc, int what) {
    const auto context = find_context(dc);
    PrintJob* const job = context ? context->print_job.get() : nullptr;
    if (what == LOGPIXELSX || what == LOGPIXELSY) {
        return job ? PrintJob::kDotsPerInch : kScreenDotsPerInch;
    }
    const SIZE size = job ? job->page_size() : first_screen();
    return what == HORZRES ? size.cx : what == VERTRES ? size.cy : 0;
}

void write_pixels(HDC dc, const RECT& rect, const PixelWriter& write) {
    if (const auto context = find_context(dc)) context->paint(rect, write);
}

void draw_at_once(HDC dc, const std::function<void()>& draw) {
    const auto context = find_context(dc);
    if (!context) return;
    // Keeps the picture and its lock alive, because `draw` may select another bitmap.
    const auto picture =
        context->state.bitmap ? context->state.bitmap->picture : context->place.picture;
    if (!picture) return;
    const std::lock_guard guard(picture->lock());
    draw();
}

std::shared_ptr<Picture> read_pixels(HDC dc, const RECT& rect) {
    auto copy = std::make_shared<Picture>(width_of(rect), height_of(rect));
    const auto context = find_context(dc);
    const Picture* const source = context ? context->picture() : nullptr;
    if (!source || copy->width() == 0) return copy;
    const std::lock_guard guard(source->lock());
    const RECT wanted = moved(rect, context->shift());
    const RECT there = intersection(wanted, source->bounds());
    for (int y = there.top; y < there.bottom; ++y) {
        std::copy_n(source->row(y) + there.left, width_of(there),
                    copy->row(y - wanted.top) + there.left - wanted.left);
    }
    return copy;
}

}  // namespace platform
