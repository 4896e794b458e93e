// The system's printers, and PDF files in their place.

#include <QFile>
#include <QPainter>
#include <QPrinter>
#include <QPrinterInfo>

#include "platform/pictures/printing/module.h"
#include "platform/pictures/qt_painter.h"

namespace platform {
namespace {

constexpr double kMarginMillimetres = 10;

class QtPrintJob final : public PrintJob {
 public:
    QtPrintJob(const DEVMODEW& mode, const std::string& native_file) {
        if (mode.printer.empty()) {
            printer_.setOutputFormat(QPrinter::PdfFormat);
            printer_.setOutputFileName(QFile::decodeName(native_file.c_str()));
        } else {
            printer_.setPrinterName(qt_text(mode.printer));
            printer_.setCopyCount(mode.copies);
        }
        printer_.setResolution(kDotsPerInch);
        printer_.setPageOrientation(mode.landscape ? QPageLayout::Landscape
                                                   : QPageLayout::Portrait);
        printer_.setPageMargins(QMarginsF() + kMarginMillimetres, QPageLayout::Millimeter);
    }

    SIZE page_size() override {
        const QRect page = printer_.pageLayout().paintRectPixels(kDotsPerInch);
        return {page.width(), page.height()};
    }

    bool begin(std::u16string_view name) override {
        printer_.setDocName(qt_text(name));
        pages_ = 0;
        if (!painter_.begin(&printer_)) return false;
        painter_.setRenderHint(QPainter::LosslessImageRendering);
        return true;
    }

    bool add_page(const Picture& page) override {
        if (!painter_.isActive() || (pages_++ > 0 && !printer_.newPage())) return false;
        const double scale = static_cast<double>(printer_.resolution()) / kDotsPerInch;
        painter_.drawImage(QRectF(0, 0, page.width() * scale, page.height() * scale),
                           qt_view(page, QImage::Format_RGB32));
        return true;
    }

    bool end() override {
        return painter_.isActive() && painter_.end() &&
               printer_.printerState() != QPrinter::Error && is_whole();
    }

 private:
    // Whether the PDF file is complete. Qt doesn't report a full disk, so this looks for the end of
    // the file, and deletes one that lacks it.
    bool is_whole() const {
        if (printer_.outputFormat() != QPrinter::PdfFormat) return true;
        constexpr QByteArrayView kEnd = "%%EOF\n";
        QFile file(printer_.outputFileName());
        const bool whole = file.open(QFile::ReadOnly) && file.seek(file.size() - kEnd.size()) &&
                           file.readAll() == kEnd;
        if (!whole) file.remove();
        return whole;
    }

    QPrinter printer_;
    QPainter painter_;
    int pages_ = 0;
};

}  // namespace

void zn_list_printers(std::vector<std::u16string>& names) {
    const QString usual = QPrinterInfo::defaultPrinterName();
    for (const QString& name : QPrinterInfo::availablePrinterNames()) {
        names.insert(name == usual ? names.begin() : names.end(), name.toStdU16String());
    }
}

PrintJob* zn_make_print_job(const DEVMODEW& mode, const std::string& native_file) {
    const bool exists = mode.printer.empty()
                            ? !native_file.empty()
                            : QPrinterInfo::availablePrinterNames().contains(qt_text(mode.printer));
    return exists ? new QtPrintJob(mode, native_file) : nullptr;
}

}  // namespace platform
