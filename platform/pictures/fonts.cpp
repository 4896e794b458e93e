// The part of QtPainter that finds fonts, measures text, and draws a line of text as coverage.

#include <QFontDatabase>
#include <QFontMetricsF>
#include <QPainter>
#include <QTextLayout>
#include <cmath>

#include "platform/pictures/qt_painter.h"

namespace platform {
namespace {

constexpr char16_t kUsualFamily[] = u"Inter";
constexpr char16_t kMediumSuffix[] = u" Medium";
constexpr int kUsualPixels = 13;
constexpr int kMostPixels = 2000;

void choose_family(QFont& font, QString family) {
    // Some systems list the medium weight as a family of its own, others don't. So it is always
    // asked for as a weight of the plain family.
    if (family.endsWith(QStringView(kMediumSuffix), Qt::CaseInsensitive)) {
        family.chop(QStringView(kMediumSuffix).size());
        font.setWeight(std::max(font.weight(), QFont::Medium));
    }
    const bool usable = family.compare(u"Arial", Qt::CaseInsensitive) != 0 &&
                        QFontDatabase::families().contains(family, Qt::CaseInsensitive);
    font.setFamily(usable ? family : qt_text(kUsualFamily));
}

void choose_size(QFont& font, int height, int width) {
    const int pixels = std::abs(std::clamp(height, -kMostPixels, kMostPixels));
    font.setPixelSize(pixels ? pixels : kUsualPixels);
    if (height > 0) {
        const double share = pixels / QFontMetricsF(font).height();
        font.setPixelSize(std::max(1, static_cast<int>(pixels * share)));
    }
    if (width > 0) {
        const double stretch = 100.0 * width / QFontMetricsF(font).horizontalAdvance(u'x');
        font.setStretch(static_cast<int>(std::clamp(stretch, 25.0, 400.0)));
    }
}

// Lays the text out as one line, from left to right whatever its first letter.
QTextLine one_line(QTextLayout& layout) {
    QTextOption option;
    option.setWrapMode(QTextOption::NoWrap);
    option.setFlags(QTextOption::IncludeTrailingSpaces);
    option.setTextDirection(Qt::LeftToRight);
    layout.setTextOption(option);
    layout.setCacheEnabled(true);
    layout.beginLayout();
    const QTextLine line = layout.createLine();
    layout.endLayout();
    return line;
}

TEXTMETRICW metrics_of(const QFont& font) {
    const QFontMetricsF exact(font);
    const int ascent = qRound(exact.ascent()), descent = qRound(exact.descent());
    return {.tmHeight = ascent + descent,
            .tmAscent = ascent,
            .tmDescent = descent,
            .tmInternalLeading = ascent + descent - font.pixelSize(),
            .tmExternalLeading = std::max(0, qRound(exact.leading())),
            .tmAveCharWidth = std::max(1, qRound(exact.horizontalAdvance(u'x')))};
}

Lettering inked_part(const QImage& sheet, POINT origin) {
    const auto alpha = [&](int x, int y) {
        return qAlpha(reinterpret_cast<const QRgb*>(sheet.constScanLine(y))[x]);
    };
    RECT ink{};
    for (int y = 0; y < sheet.height(); ++y) {
        int left = 0, right = sheet.width();
        while (left < right && !alpha(left, y)) ++left;
        while (left < right && !alpha(right - 1, y)) --right;
        ink = around(ink, {left, y, right, y + 1});
    }
    Lettering result{moved(ink, -origin), {}};
    result.coverage.reserve(width_of(ink) * height_of(ink));
    for (int y = ink.top; y < ink.bottom; ++y) {
        for (int x = ink.left; x < ink.right; ++x) result.coverage.push_back(alpha(x, y));
    }
    return result;
}

}  // namespace

template <class Work>
auto QtPainter::with_fonts(const Work& work) {
    decltype(work()) result{};
    QMetaObject::invokeMethod(
        &on_font_thread_, [&] { result = work(); }, Qt::BlockingQueuedConnection);
    return result;
}

QtPainter::QtPainter() {
    font_thread_.setObjectName("fonts");
    on_font_thread_.moveToThread(&font_thread_);
    font_thread_.start();
    // Finding the installed fonts takes long; meanwhile the program can load its images.
    QMetaObject::invokeMethod(&on_font_thread_, [] { QFontDatabase::families(); });
}

QtPainter::~QtPainter() {
    with_fonts([&] { return std::exchange(faces_, {}).size(); });
    font_thread_.quit();
    font_thread_.wait();
}

int QtPainter::face(const LOGFONTW& description) {
    return with_fonts([&] {
        QFont font;
        const int weight = description.lfWeight > 0 ? description.lfWeight : FW_NORMAL;
        font.setWeight(static_cast<QFont::Weight>(std::min(weight, 1000)));
        font.setItalic(description.lfItalic);
        font.setUnderline(description.lfUnderline);
        font.setStrikeOut(description.lfStrikeOut);
        font.setStyleStrategy(
            QFont::StyleStrategy(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
        font.setHintingPreference(QFont::PreferVerticalHinting);
        choose_family(font, qt_text(description.lfFaceName));
        choose_size(font, description.lfHeight, description.lfWidth);

        auto known = std::find(faces_.begin(), faces_.end(), font);
        if (known == faces_.end()) known = faces_.insert(known, font);
        return static_cast<int>(known - faces_.begin());
    });
}

TEXTMETRICW QtPainter::metrics(int face) {
    return with_fonts([&] { return metrics_of(faces_[face]); });
}

int QtPainter::width(int face, std::u16string_view line) {
    return with_fonts([&] {
        QTextLayout layout(qt_text(line), faces_[face]);
        return qRound(one_line(layout).naturalTextWidth());
    });
}

std::vector<CaretStop> QtPainter::caret_stops(int face, std::u16string_view line) {
    return with_fonts([&] {
        QTextLayout layout(qt_text(line), faces_[face]);
        const QTextLine laid = one_line(layout);
        std::vector<CaretStop> stops;
        for (int index = 0; index <= static_cast<int>(line.size()); ++index) {
            if (index == 0 || layout.isValidCursorPosition(index)) {
                stops.push_back({index, qRound(laid.cursorToX(index))});
            }
        }
        return stops;
    });
}

Lettering QtPainter::lettering(int face, std::u16string_view line) {
    return with_fonts([&] {
        const TEXTMETRICW sizes = metrics_of(faces_[face]);
        QTextLayout layout(qt_text(line), faces_[face]);
        const QTextLine laid = one_line(layout);
        const int margin = sizes.tmHeight / 2 + 1;
        QImage sheet(static_cast<int>(std::ceil(laid.naturalTextWidth())) + 2 * margin,
                     sizes.tmHeight + 2 * margin, QImage::Format_ARGB32_Premultiplied);
        if (sheet.isNull()) return Lettering();
        sheet.fill(Qt::transparent);
        QPainter painter(&sheet);
        painter.setPen(Qt::white);
        // Letters of other scripts come from other faces, but stand on this one's base line.
        laid.draw(&painter, QPointF(margin, margin + sizes.tmAscent - laid.ascent()));
        painter.end();
        return inked_part(sheet, {margin, margin});
    });
}

// Fonts are never taken away again: faces that were made of them may still be in use.
int QtPainter::add_fonts(std::string_view file_bytes) {
    return with_fonts([&] {
        const int id = QFontDatabase::addApplicationFontFromData(
            QByteArray(file_bytes.data(), file_bytes.size()));
        return id < 0 ? 0 : static_cast<int>(QFontDatabase::applicationFontFamilies(id).size());
    });
}

}  // namespace platform
