// The part of QtPainter that reads and writes image files, and lists the screens.

#include <QBuffer>
#include <QGuiApplication>
#include <QImageReader>
#include <QScreen>
#include <algorithm>

#include "platform/pictures/application.h"
#include "platform/pictures/qt_painter.h"

namespace platform {
namespace {

constexpr double kMetresPerInch = 0.0254;
constexpr std::string_view kPngSignature = "\x89PNG";

QImage nearest_picture(QImageReader& reader, SIZE wanted) {
    const auto distance = [&](const QImage& image) {
        return std::abs(image.width() - wanted.cx) + std::abs(image.height() - wanted.cy);
    };
    QImage best = reader.read();
    if (wanted == SIZE{}) return best;
    for (int index = 1; index < reader.imageCount() && reader.jumpToImage(index); ++index) {
        const QImage other = reader.read();
        if (!other.isNull() && distance(other) < distance(best)) best = other;
    }
    return best;
}

// Most files are read with 32 bits a pixel, and then need no copy in between.
std::shared_ptr<Picture> picture_of(const QImage& image) {
    const QImage pixels = image.format() == QImage::Format_RGB32
                              ? image
                              : image.convertToFormat(QImage::Format_ARGB32);
    auto picture = std::make_shared<Picture>(pixels.width(), pixels.height());
    for (int y = 0; y < picture->height(); ++y) {
        const auto* const row = reinterpret_cast<const QRgb*>(pixels.constScanLine(y));
        std::transform(row, row + picture->width(), picture->row(y),
                       [](QRgb pixel) { return pixel >= kOpaque ? pixel : qPremultiply(pixel); });
    }
    return picture;
}

}  // namespace

DecodedImage QtPainter::decode(std::string_view file_bytes, SIZE wanted) {
    QByteArray bytes = QByteArray::fromRawData(file_bytes.data(), file_bytes.size());
    QBuffer file(&bytes);
    // Left to guess, the reader loads the plug-ins of all formats and asks each.
    QImageReader reader(&file, file_bytes.starts_with(kPngSignature) ? "png" : "");
    const QImage image = nearest_picture(reader, wanted);
    auto picture = picture_of(image);
    if (picture->width() == 0) return {};
    return {.picture = std::move(picture),
            .has_alpha = image.hasAlphaChannel(),
            .grey = image.pixelFormat().colorModel() == QPixelFormat::Grayscale,
            .dots_per_inch = {qRound(image.dotsPerMeterX() * kMetresPerInch),
                              qRound(image.dotsPerMeterY() * kMetresPerInch)}};
}

std::string QtPainter::encode_png(const Picture& picture) {
    QBuffer file;
    if (!qt_view(picture, QImage::Format_ARGB32_Premultiplied).save(&file, "PNG")) return {};
    return file.data().toStdString();
}

std::vector<RECT> QtPainter::screens() {
    std::vector<RECT> rects;
    wait_for_main_thread([&] {
        for (const QScreen* screen : QGuiApplication::screens()) {
            const QRect r = screen->geometry();
            rects.push_back({r.x(), r.y(), r.x() + r.width(), r.y() + r.height()});
        }
    });
    return rects;
}

}  // namespace platform
