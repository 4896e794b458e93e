// What stands behind the handles, and the one way by which all drawing reaches a picture.
#pragma once

#include <atomic>
#include <optional>

#include "platform/drawing/classes/cdc.h"
#include "platform/drawing/inside/handles.h"
#include "platform/drawing/module/painter.h"

namespace platform {

struct Pen : HandledObject {
    LOGPEN description;
};

struct Brush : HandledObject {
    COLORREF colour;  // CLR_INVALID: paints nothing
};

struct Font : HandledObject {
    LOGFONTW description;
    // The painter's number for the font, and its measures. They are asked for at the first use, so
    // that making a font doesn't load the module.
    std::once_flag resolved;
    int face = -1;
    TEXTMETRICW metrics{};
};

struct Bitmap : HandledObject {
    std::shared_ptr<Picture> picture;
};

struct DcState {
    std::shared_ptr<Pen> pen;
    std::shared_ptr<Brush> brush;
    std::shared_ptr<Font> font;
    std::shared_ptr<Bitmap> bitmap;  // of a context in memory
    COLORREF text_colour = RGB(0, 0, 0);
    COLORREF background_colour = RGB(255, 255, 255);
    int background_mode = OPAQUE;
    int mix = R2_COPYPEN;
    POINT window_origin{}, viewport_origin{}, position{};
    Area clip;  // in the picture's coordinates
};

struct Context : HandledObject {
    explicit Context(DcPlace where);
    ~Context() override { as_class.m_hDC = nullptr; }

    // Null while there is nothing to draw on.
    Picture* picture() const {
        return state.bitmap ? state.bitmap->picture.get() : place.picture.get();
    }
    // From logical coordinates to the picture's.
    POINT shift() const { return place.origin + state.viewport_origin - state.window_origin; }

    // Calls `row(pixels, x, y, count)` for each run of the rectangle that may be drawn on, with the
    // logical place of its first pixel.
    template <class Row>
    void paint_rows(const RECT& rect, const Row& row) const {
        paint(rect, [&](const RECT& part, Pixel* pixels, int stride) {
            for (int y = part.top; y < part.bottom; ++y, pixels += stride) {
                row(pixels, part.left, y, width_of(part));
            }
        });
    }
    void paint(const RECT& rect, const PixelWriter& write) const;
    RECT clip_box() const;  // logical

    DcPlace place;
    DcState state;
    std::vector<DcState> saved;
    std::unique_ptr<PrintJob> print_job;
    CDC as_class;
};

// Larger than any picture, and small enough to add to without overflow.
constexpr RECT kEverywhere{-(1 << 28), -(1 << 28), 1 << 28, 1 << 28};

inline std::shared_ptr<Context> find_context(HDC dc) { return find_object<Context>(dc); }

}  // namespace platform
