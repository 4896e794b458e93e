// One element of a drawing: a colour, a gradation, an image, a pattern, an icon, or an image that
// keeps its ends when it is stretched. An alpha of 0 to 255 is the opacity, -1 is opaque.
#pragma once

#include <array>
#include <memory>

#include "common/drawing/icons.h"
#include "common/drawing/images.h"

namespace zn {

enum DrawItemType : uint32_t {
    kColorItem = 1,
    kGradationItem = 2,
    kImageItem = 4,
    kPatternItem = 8,
    kIconItem = 16,
    kRszImageItem = 32,
};

class DrawItem {
 public:
    virtual ~DrawItem() = default;

    uint32_t GetType() const { return type_; }
    uint32_t IsType(uint32_t bits) const { return type_ & bits; }

    virtual COLORREF GetColor() const { return 0; }
    virtual COLORREF GetColor2() const { return 0; }
    virtual void SetColor(COLORREF) {}
    virtual SIZE GetSize() const { return {}; }
    // The width of a column and the height of a row of a resizable image.
    virtual SIZE GetPieceSize(int /*column*/, int /*row*/) const { return {}; }
    virtual int IsHasAlpha() const { return 0; }

    virtual void Draw(HDC dc, const RECT& rect, int alpha) const = 0;
    // Paints an image or icon at its own size. Colours, gradations and patterns paint nothing.
    virtual void DrawAt(HDC, POINT, int /*alpha*/) const {}

 protected:
    explicit DrawItem(DrawItemType type) : type_(type) {}

 private:
    DrawItemType type_;
};

using SharedImg = std::shared_ptr<Image>;

// Where the second and each later piece of a resizable image begin, counted from the left or top
// edge of `part`: two marks for three pieces, four for five, none for one. The pixel before each
// mark is a guide and is not painted.
using RszMarks = std::array<int, 4>;

// Null when there is nothing to paint with. A null or empty part is the whole image.
std::unique_ptr<DrawItem> make_color_item(COLORREF colour);
std::unique_ptr<DrawItem> make_gradation_item(COLORREF start, COLORREF end, uint32_t direction);
std::unique_ptr<DrawItem> make_image_item(SharedImg image, const RECT* part);
std::unique_ptr<DrawItem> make_pattern_item(SharedImg image, const RECT* part);
std::unique_ptr<DrawItem> make_icon_item(HICON icon, bool owned);
std::unique_ptr<DrawItem> make_rsz_image_item(SharedImg image, const RECT* part, RszMarks horz,
                                              RszMarks vert);

}  // namespace zn
