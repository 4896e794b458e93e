#include "skin/tool/strips.h"

#include <QFontInfo>
#include <QGlyphRun>
#include <QPainter>
#include <QTextLayout>

namespace skin {
namespace {

// The length of the middle part of a picture that stretches. The skin engine repeats this part to
// fill a window, and a longer part needs fewer repeats.
constexpr int kMiddle = 32;
constexpr int kHoverFrame = 3;

QFont font_of(const QString& family, int size, QFont::Weight weight = QFont::Normal) {
    QFont font(family);
    font.setPixelSize(size);
    font.setWeight(weight);
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setStyleStrategy(QFont::StyleStrategy(QFont::NoFontMerging | QFont::NoSubpixelAntialias));
    if (QFontInfo(font).family() != family) throw Fault{"the font " + family + " is not installed"};
    return font;
}

// In the font of icons, the name of an icon is a ligature: it becomes a single glyph. A wrong name
// stays several glyphs.
void paint_icon(QPainter& painter, const QRect& cell, int size, const Frame& frame) {
    if (!frame.ink.isValid() || frame.icon == "-") return;
    painter.setPen(frame.ink);
    if (frame.icon.startsWith('"')) {
        painter.setFont(font_of("Inter", size * 3 / 4, QFont::Bold));
        painter.drawText(cell, Qt::AlignCenter, QString(frame.icon).remove('"'));
        return;
    }
    const bool mirrored = frame.icon.startsWith('<');
    QTextLayout layout(frame.icon.mid(mirrored), font_of("Material Icons", size));
    layout.beginLayout();
    const QTextLine line = layout.createLine();
    layout.endLayout();
    const QList<QGlyphRun> runs = layout.glyphRuns();
    if (runs.size() != 1 || runs[0].glyphIndexes().size() != 1)
        throw Fault{"there is no icon " + frame.icon};
    painter.translate(cell.x() + (cell.width() - size) / 2, cell.y() + (cell.height() - size) / 2);
    if (mirrored) painter.setTransform(QTransform(-1, 0, 0, 1, size, 0), true);
    layout.draw(&painter, {0, std::round((size - line.height()) / 2)});
}

void paint_box(QPainter& painter, const QRectF& box, double radius, const Frame& frame) {
    painter.setBrush(frame.fill.isValid() ? QBrush(frame.fill) : QBrush());
    painter.setPen(frame.line.isValid() ? QPen(frame.line) : QPen(Qt::NoPen));
    const double in = frame.line.isValid() ? 0.5 : 0;
    painter.drawRoundedRect(box.adjusted(in, in, -in, -in), radius - in, radius - in);
}

// Paints a division of the display: a square of `side` by `side` cells, where each of the first
// `large` views covers four cells.
void paint_grid(QPainter& painter, const QRect& cell, const Frame& frame) {
    const QMap<int, std::pair<int, int>> kDivisions = {{1, {1, 0}}, {4, {2, 0}},  {6, {3, 1}},
                                                       {9, {3, 0}}, {10, {4, 2}}, {13, {4, 1}},
                                                       {16, {4, 0}}};
    if (!kDivisions.contains(frame.icon.toInt())) throw Fault{"there is no division " + frame.icon};
    const auto [side, large] = kDivisions[frame.icon.toInt()];
    const int step = (cell.width() - 4) / side, start = (cell.width() - step * side + 1) / 2;
    const auto square = [&](int column, int row, int cells) {
        painter.fillRect(start + column * step, start + row * step, cells * step - 1,
                         cells * step - 1, frame.ink);
    };
    for (int i = 0; i < large; ++i) square(2 * i, 0, 2);
    for (int row = 0; row < side; ++row) {
        for (int column = row < 2 ? 2 * large : 0; column < side; ++column) square(column, row, 1);
    }
}

// The length at each end that keeps its size when the picture stretches. 0 in a direction in which
// the whole picture has a fixed size.
QSize ends_of(const Picture& picture) {
    const int size = picture.cell.width();
    if (picture.shape == "box" || picture.shape.startsWith("field"))
        return QSize(1, 1) * std::max(1, size + picture.extra);
    if (picture.shape == "rule") return {size, size};
    return {picture.shape == "track" ? (size + 1) / 2 : 0, 0};
}

QImage paint_frame(const Picture& picture, size_t number, QSize size, const Colours& colours) {
    const Frame& frame = picture.frames[number];
    const QString& shape = picture.shape;
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(shape.startsWith("field") ? colours["panel"] : Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRect all = image.rect();
    const int given = picture.cell.width(), least = std::min(size.width(), size.height());
    const auto icon = [&](int usual) {
        paint_icon(painter, all, picture.extra ? picture.extra : usual, frame);
    };
    // Makes up for the skin engine, which paints a button's icon one pixel up and left while the
    // mouse is on the button.
    if (picture.name.startsWith("ICO_") && number % (kHoverFrame + 1) == kHoverFrame)
        painter.translate(1, 1);

    if (shape == "box" || shape == "field") {
        paint_box(painter, all.marginsRemoved(QMargins() + picture.extra), given, frame);
    } else if (shape == "field_left") {
        paint_box(painter, all.adjusted(0, 0, 2 * given, 0), given, frame);
    } else if (shape == "field_right") {
        paint_box(painter, all.adjusted(-2 * given, 0, 0, 0), given, frame);
    } else if (shape == "track") {
        paint_box(painter, all, given / 2.0, frame);
    } else if (shape == "rule") {
        if (frame.fill.isValid()) painter.fillRect(all, frame.fill);
        if (frame.line.isValid())
            painter.fillRect(0, size.height() - given, size.width(), given, frame.line);
    } else if (shape == "icon") {
        paint_box(painter, all, least / 4, frame);
        icon(least * 5 / 6);
    } else if (shape == "disc" || shape == "badge") {
        paint_box(painter, all, least / 2.0, frame);
        icon(frame.fill.isValid() ? (least * 2 / 3 + 1) / 2 * 2 : least);
    } else if (shape == "grid") {
        paint_grid(painter, all, frame);
    } else if (shape == "plate") {
        paint_box(painter, all, 0, frame);
        icon(least / 5);
    } else {
        throw Fault{picture.name + ": there is no shape " + shape};
    }
    return image;
}

// The width or height of a frame. In the strip, a frame that stretches takes two pixels more than
// are painted: see cut().
struct Axis {
    int end, given;

    int painted() const { return end ? 2 * end + kMiddle : given; }
    // The engine cuts a picture at two marks, and leaves out the pixel before each.
    int cut() const { return painted() + (end ? 2 : 0); }
    std::array<int, 2> marks() const {
        return end ? std::array{end + 1, end + kMiddle + 2} : std::array{0, 0};
    }
    int painted_at(int place) const {
        return end ? place - (place > end) - (place > end + kMiddle + 1) : place;
    }
};

}  // namespace

Strip paint(const Picture& picture, const Colours& colours) {
    const QSize ends = ends_of(picture);
    const Axis across{ends.width(), picture.cell.width()},
        down{ends.height(), picture.cell.height()};
    const int count = picture.frames.size(), guide = picture.shape == "badge" ? 0 : 1;
    Strip strip{{}, {across.cut(), down.cut()}, across.cut() + guide, across.marks(), down.marks()};
    if (strip.frame.isEmpty()) throw Fault{picture.name + " has no size"};
    strip.image =
        QImage(strip.step * count - guide, down.cut(), QImage::Format_ARGB32_Premultiplied);
    strip.image.fill(Qt::transparent);
    for (int number = 0; number < count; ++number) {
        const QImage frame =
            paint_frame(picture, number, {across.painted(), down.painted()}, colours);
        for (int y = 0; y < down.cut(); ++y) {
            for (int x = 0; x < across.cut(); ++x) {
                strip.image.setPixel(number * strip.step + x, y,
                                     frame.pixel(across.painted_at(x), down.painted_at(y)));
            }
        }
    }
    return strip;
}

}  // namespace skin
