/*
 * Draws text with a black outline from pictures that are made once and then reused. A line is
 * first drawn white on black, then turned into a coloured picture with transparency, and kept
 * under its font, text, width and colour. A clock's milliseconds have a store of their own, so
 * their many pictures do not push out the other lines.
 */
#include "client/media/display/drawing/outlined_text.h"

#include "platform/drawing/drawing.h"

namespace zn {
namespace {

using namespace platform;

// Enough for the pictures of a clock's milliseconds, ".000" to ".999", in the font of small views.
constexpr size_t kMostBytes = 5 << 19;
// As a width, stands for the text's own width.
constexpr int kUncut = 0;

// White on black, with a rim of one pixel for the outline.
std::shared_ptr<Picture> letters(HFONT font, const std::u16string& text, int width) {
    const int height = font_metrics(font).tmHeight;
    auto picture = std::make_shared<Picture>(width + 2, height + 2);
    const HDC dc = make_dc({picture, {1, 1}, picture->bounds(), nullptr});
    SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, RGB(255, 255, 255));
    DrawText(dc, text, {0, 0, width, height}, DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    DeleteDC(dc);
    return picture;
}

// The letters in black, moved by a pixel to each side, and over that in their colour.
std::shared_ptr<Picture> outlined(const Picture& letters, COLORREF colour) {
    // The letters are white on black, so any one colour byte tells how much of the pixel they
    // cover. Outside the picture there is no ink.
    const auto ink = [&](int x, int y) {
        return contains(letters.bounds(), {x, y}) ? letters.row(y)[x] >> 8 & 0xFF : 0;
    };
    auto picture = std::make_shared<Picture>(letters.width(), letters.height(), 0);
    for (int y = 0; y < letters.height(); ++y) {
        for (int x = 0; x < letters.width(); ++x) {
            const uint32_t own = ink(x, y);
            uint32_t clear = 255 - own;
            for (const uint32_t beside :
                 {ink(x - 1, y), ink(x + 1, y), ink(x, y - 1), ink(x, y + 1)})
                clear = clear * (255 - beside) / 255;
            Pixel& pixel = picture->row(y)[x] = (255 - clear) << 24;
            // The colour is already multiplied by the ink, and so never exceeds the alpha.
            for (const int shift : {0, 8, 16})
                pixel |= (pixel_of(colour) >> shift & 0xFF) * own / 255 << shift;
        }
    }
    return picture;
}

}  // namespace

const Picture& OutlinedText::Lines::get(HFONT font, const std::u16string& text, int width,
                                        COLORREF colour) {
    // Empties the whole store once it is full, so a returned reference holds only until the next
    // call on the same store.
    if (bytes_ >= kMostBytes) *this = {};
    std::shared_ptr<Picture>& picture = pictures_[{font, text, width, colour}];
    if (picture) return *picture;
    picture =
        outlined(*letters(font, text, width == kUncut ? text_width(font, text) : width), colour);
    bytes_ += picture->width() * picture->height() * sizeof(Pixel);
    return *picture;
}

void OutlinedText::draw(HDC dc, HFONT font, const std::u16string& text, const RECT& rect,
                        COLORREF colour, bool centred) {
    int left = rect.left;
    const auto put = [&](Lines& kept, const std::u16string& piece, int width) {
        const Picture& picture = kept.get(font, piece, width, colour);
        // The picture is 2 wider than its letters: for a rect of 100 and a picture of 42, the
        // letters start at (102 - 42) / 2 = 30.
        if (centred) left += (width_of(rect) + 2 - picture.width()) / 2;
        draw_picture(dc, moved(picture.bounds(), {left - 1, rect.top - 1}), picture,
                     picture.bounds());
        // Leaves out the rim, so that the tail's letters join directly onto the head's.
        left += picture.width() - 2;
    };
    // After the last full stop stand a clock's milliseconds, which differ from frame to frame.
    const size_t stop = centred ? text.npos : text.rfind(u'.');
    // The tail keeps its full stop; without one the head is the whole text.
    const std::u16string head = text.substr(0, stop), tail = text.substr(head.size());
    const int head_width = lines_.get(font, head, kUncut, colour).width() - 2;
    const int tail_width =
        tail.empty() ? 0 : milliseconds_.get(font, tail, kUncut, colour).width() - 2;
    // Text that is too wide is drawn in one piece, so that the ellipsis falls at its end.
    if (head_width + tail_width > width_of(rect)) return put(lines_, text, width_of(rect));
    put(lines_, head, kUncut);
    if (!tail.empty()) put(milliseconds_, tail, kUncut);
}

}  // namespace zn
