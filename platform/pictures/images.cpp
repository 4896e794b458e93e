// Image files, and the screens that show them.

#include <QBuffer>
#include <QGuiApplication>
#include <QImageReader>
#include <QScreen>
#include <cstring>

#include "platform/pictures/application.h"
#include "platform/pictures/qt_painter.h"

namespace platform {
namespace {

constexpr double kMetresPerInch = 0.0254;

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

}  // namespace

DecodedImage QtPainter::decode(std::string_view file_bytes, SIZE wanted) {
    QByteArray bytes = QByteArray::fromRawData(file_bytes.data(), file_bytes.size());
    QBuffer file(&bytes);
    QImageReader reader(&file);
    const QImage image = nearest_picture(reader, wanted);
    const QImage pixels = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    auto picture = std::make_shared<Picture>(pixels.width(), pixels.height());
    if (picture->width() == 0) return {};
    for (int y = 0; y < picture->height(); ++y) {
        memcpy(picture->row(y), pixels.constScanLine(y), picture->width() * sizeof(Pixel));
    }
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
