// Implements Painter, which platform/drawing calls, with Qt's fonts, image readers and printers.
#pragma once

#include <QFont>
#include <QImage>
#include <QString>
#include <QThread>

#include "platform/drawing/module/painter.h"

namespace platform {

class QtPainter final : public Painter {
 public:
    // fonts.cpp
    QtPainter();
    ~QtPainter();
    int face(const LOGFONTW& description) override;
    TEXTMETRICW metrics(int face) override;
    int width(int face, std::u16string_view line) override;
    std::vector<CaretStop> caret_stops(int face, std::u16string_view line) override;
    Lettering lettering(int face, std::u16string_view line) override;
    int add_fonts(std::string_view file_bytes) override;

    // images.cpp
    DecodedImage decode(std::string_view file_bytes, SIZE wanted) override;
    std::string encode_png(const Picture& picture) override;
    std::vector<RECT> screens() override;

    // printers.cpp
    std::vector<std::u16string> printers() override;
    std::unique_ptr<PrintJob> print_job(const DEVMODEW& mode,
                                        const std::string& native_file) override;

 private:
    // Runs `work` on the only thread that uses fonts, and waits for it. Qt keeps data of fonts for
    // each thread, and fails when threads share a font. The main thread can't be that thread,
    // because it may be waiting for a picture that the caller holds.
    template <class Work>
    auto with_fonts(const Work& work);
    QThread font_thread_;
    QObject on_font_thread_;
    std::vector<QFont> faces_;
};

inline QString qt_text(std::u16string_view text) { return QStringView(text).toString(); }

// The picture's own pixels, not a copy.
inline QImage qt_view(const Picture& picture, QImage::Format format) {
    return {reinterpret_cast<const uchar*>(picture.row(0)), picture.width(), picture.height(),
            format};
}

}  // namespace platform
