/*
 * Implements the drawing items: a colour, a gradation, an icon, an image, a repeated pattern and
 * an image that is resized by pieces. The classes are private, and callers get them from the make_
 * functions as DrawItem pointers. The three image kinds share an image and the part cut from it.
 * RszImageItem divides that part with Cuts, once when it is built, and spreads the pieces over the
 * target at each drawing.
 */
#include "gui/engine/drawings/draw_item.h"

#include "common/drawing/shapes.h"
#include "platform/geometry.h"

namespace zn {
namespace {

using platform::height_of;
using platform::width_of;

class ColorItem : public DrawItem {
 public:
    explicit ColorItem(COLORREF colour) : DrawItem(kColorItem), colour_(colour) {}
    COLORREF GetColor() const override { return colour_; }
    void SetColor(COLORREF colour) override { colour_ = colour; }
    void Draw(HDC dc, const RECT& rect, int alpha) const override {
        DrawAlphaBlend(dc, &rect, colour_, alpha);
    }

 private:
    COLORREF colour_;
};

class GradationItem : public DrawItem {
 public:
    GradationItem(COLORREF start, COLORREF end, uint32_t direction)
        : DrawItem(kGradationItem), start_(start), end_(end), direction_(direction) {}
    COLORREF GetColor() const override { return start_; }
    COLORREF GetColor2() const override { return end_; }
    void Draw(HDC dc, const RECT& rect, int alpha) const override {
        DrawGradation(dc, &rect, start_, end_, direction_, 0, alpha);
    }

 private:
    COLORREF start_, end_;
    uint32_t direction_;
};

class IconItem : public DrawItem {
 public:
    // An owned icon is destroyed together with the item. One that is not owned must outlive the
    // item, which keeps just the handle.
    IconItem(HICON icon, bool owned) : DrawItem(kIconItem), icon_(icon), owned_(owned) {}
    ~IconItem() override {
        if (owned_) platform::DestroyIcon(icon_);
    }
    SIZE GetSize() const override { return {GetIconWidth(icon_), GetIconHeight(icon_)}; }
    // Uses the top left corner alone. The size of the rectangle and the alpha have no effect on an
    // icon.
    void Draw(HDC dc, const RECT& rect, int) const override {
        DrawAt(dc, {rect.left, rect.top}, -1);
    }
    void DrawAt(HDC dc, POINT at, int) const override { DrawIcon(dc, &at, icon_); }

 private:
    HICON icon_;
    bool owned_;
};

class ImageItem : public DrawItem {
 public:
    ImageItem(SharedImg image, const RECT* part, DrawItemType type = kImageItem)
        : DrawItem(type), image_(std::move(image)) {
        // An empty part stands for the whole image. The image is asked for its size here, which is
        // why the make_ functions turn a null image away beforehand.
        part_ = platform::IsRectEmpty(part)
                    ? RECT{0, 0, GetImgWidth(image_.get()), GetImgHeight(image_.get())}
                    : *part;
    }
    SIZE GetSize() const override { return {width_of(part_), height_of(part_)}; }
    int IsHasAlpha() const override { return IsImgFlag(image_.get(), kImgHasAlpha); }
    void Draw(HDC dc, const RECT& rect, int alpha) const override {
        DrawImage(dc, &rect, image_.get(), &part_, alpha);
    }
    void DrawAt(HDC dc, POINT at, int alpha) const override {
        DrawImage(dc, &at, image_.get(), &part_, alpha);
    }

 protected:
    SharedImg image_;
    RECT part_;
};

class PatternItem : public ImageItem {
 public:
    PatternItem(SharedImg image, const RECT* part)
        : ImageItem(std::move(image), part, kPatternItem) {}
    void Draw(HDC dc, const RECT& rect, int alpha) const override {
        DrawPattern(dc, &rect, image_.get(), &part_, alpha);
    }
    // A pattern needs an area to fill, and a point gives none, so nothing is drawn.
    void DrawAt(HDC, POINT, int) const override {}
};

// How an image is cut along one axis: into one, three or five pieces. Pieces 0, 2 and 4 keep
// their length; 1 and 3 are repeated to fill what is left.
class Cuts {
 public:
    // Marks count from the edge of the part, and the pixel just before a mark belongs to no piece.
    // Marks 10 and 20 on a length of 30 give pieces that start at 0, 10 and 20 with lengths 9, 9
    // and 10.
    Cuts(const RszMarks& marks, int pieces, int length) : count_(pieces) {
        for (int i = 0; i < count_; ++i) {
            start_[i] = i > 0 ? marks[i - 1] : 0;
            end_[i] = i + 1 < count_ ? marks[i] - 1 : length;
        }
    }

    int count() const { return count_; }
    int start(int piece) const { return start_[piece]; }
    int length(int piece) const { return end_[piece] - start_[piece]; }

    // Where each piece begins between `from` and `to`, followed by `to`.
    std::array<int, 6> spread(int from, int to) const {
        // The last piece is set against `to`. With lengths 9, 9 and 10, a target from 0 to 100
        // gives 0, 9, 90, 100, and piece 1 fills 9 to 90. If the target is shorter than both end
        // pieces, `last` falls before the end of piece 0, and draw_piece() skips the piece between
        // them.
        const int last = to - length(count_ - 1);
        if (count_ == 1) return {from, to};
        if (count_ == 3) return {from, from + length(0), last, to};
        // Puts piece 2 about midway between the outer ones. Marks 10, 20, 30 and 40 on a length of
        // 50, spread from 0 to 100, give 0, 9, 44, 53, 90, 100.
        const int middle = (last - from - 1 - start(1)) / 2 - (length(2) + 1) / 2 + start(1) + from;
        return {from, from + length(0), middle, middle + length(2), last, to};
    }

 private:
    int count_;
    int start_[5], end_[5];
};

// The number of pieces along an axis, given the marks of the other.
int count_pieces(const RszMarks& own, const RszMarks& other) {
    // A mark of 0 counts as not set, and without the first two the axis stays whole.
    if (!own[0] || !own[1]) return 1;
    // Once the other axis has a mark, three pieces are the limit, and both axes need their first
    // two marks. So the result is three by three or no cut at all.
    if (other != RszMarks{}) return other[0] && other[1] ? 3 : 1;
    // Five pieces need all four marks. A third without a fourth, or the reverse, leaves the axis
    // whole.
    return own[2] && own[3] ? 5 : own[2] || own[3] ? 1 : 3;
}

class RszImageItem : public ImageItem {
 public:
    // The cuts are measured on part_, which the base class has already set when these members are
    // built.
    RszImageItem(SharedImg image, const RECT* part, const RszMarks& horz, const RszMarks& vert)
        : ImageItem(std::move(image), part, kRszImageItem),
          columns_(horz, count_pieces(horz, vert), width_of(part_)),
          rows_(vert, count_pieces(vert, horz), height_of(part_)) {}

    // A negative index gives 0 for that axis. An index past the end wraps round: with three
    // columns, column 4 has the width of column 1.
    SIZE GetPieceSize(int column, int row) const override {
        return {column < 0 ? 0 : columns_.length(column % columns_.count()),
                row < 0 ? 0 : rows_.length(row % rows_.count())};
    }

    void Draw(HDC dc, const RECT& rect, int alpha) const override {
        if (platform::is_empty(rect)) return;
        // Without cuts the whole part is drawn into the rectangle, as for a plain image.
        if (columns_.count() * rows_.count() == 1) return ImageItem::Draw(dc, rect, alpha);
        const auto x = columns_.spread(rect.left, rect.right);
        const auto y = rows_.spread(rect.top, rect.bottom);
        for (int row = 0; row < rows_.count(); ++row) {
            for (int column = 0; column < columns_.count(); ++column)
                draw_piece(dc, column, row, {x[column], y[row], x[column + 1], y[row + 1]}, alpha);
        }
    }

 private:
    void draw_piece(HDC dc, int column, int row, const RECT& target, int alpha) const {
        const platform::CRect piece(
            POINT{part_.left + columns_.start(column), part_.top + rows_.start(row)},
            GetPieceSize(column, row));
        if (piece.IsRectEmpty() || platform::is_empty(target)) return;
        // An odd index on either axis marks a piece that is repeated to fill its target. The
        // others are drawn once at the target's top left corner.
        if (column % 2 || row % 2) return DrawPattern(dc, &target, image_.get(), &piece, alpha);
        // Pieces that reach this line in an image cut along both axes are drawn with -1 in place
        // of the caller's alpha. In an image cut along one axis they keep that alpha.
        const bool corner = columns_.count() > 1 && rows_.count() > 1;
        const POINT at{target.left, target.top};
        DrawImage(dc, &at, image_.get(), &piece, corner ? -1 : alpha);
    }

    Cuts columns_, rows_;
};

}  // namespace

std::unique_ptr<DrawItem> make_color_item(COLORREF colour) {
    return std::make_unique<ColorItem>(colour);
}

std::unique_ptr<DrawItem> make_gradation_item(COLORREF start, COLORREF end, uint32_t direction) {
    return std::make_unique<GradationItem>(start, end, direction);
}

std::unique_ptr<DrawItem> make_image_item(SharedImg image, const RECT* part) {
    return image ? std::make_unique<ImageItem>(std::move(image), part) : nullptr;
}

std::unique_ptr<DrawItem> make_pattern_item(SharedImg image, const RECT* part) {
    return image ? std::make_unique<PatternItem>(std::move(image), part) : nullptr;
}

std::unique_ptr<DrawItem> make_icon_item(HICON icon, bool owned) {
    return icon ? std::make_unique<IconItem>(icon, owned) : nullptr;
}

// The marks of each axis also decide how the other is cut, see count_pieces().
std::unique_ptr<DrawItem> make_rsz_image_item(SharedImg image, const RECT* part, RszMarks horz,
                                              RszMarks vert) {
    return image ? std::make_unique<RszImageItem>(std::move(image), part, horz, vert) : nullptr;
}

}  // namespace zn
