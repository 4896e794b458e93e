// The painter that drawing asks, made of Qt's fonts, image readers and printers.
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
    // Fonts are used on one thread, for which the others wait: Qt keeps their insides for each
    // thread, and loses track of a font that several share. It is not the main thread, since
    // whoever writes text may hold a picture that the main thread waits for.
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
