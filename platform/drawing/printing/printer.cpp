#include "platform/drawing/printing/printer.h"

#include "platform/drawing/inside/context.h"
#include "platform/files/paths.h"

namespace platform {
namespace {

constexpr Pixel kPaper = pixel_of(RGB(255, 255, 255));
constexpr int kPrinterFontPoints = 10;
constexpr int kPointsPerInch = 72;

std::shared_ptr<Context> find_printer(HDC dc) {
    auto context = find_context(dc);
    return context && context->print_job ? context : nullptr;
}

}  // namespace

std::vector<std::u16string> printer_names() {
    const PainterUse painter;
    return painter ? painter->printers() : std::vector<std::u16string>();
}

HDC create_printer_dc(const DEVMODEW& mode) {
    const PainterUse painter;
    if (!painter) return nullptr;
    auto job = painter->print_job(mode, mode.file.empty() ? "" : find_path(mode.file));
    if (!job) return nullptr;
    static const HFONT font = for_good(
        create_font(u"Inter", MulDiv(kPrinterFontPoints, PrintJob::kDotsPerInch, kPointsPerInch)));
    const HDC dc = make_dc({nullptr, {}, kEverywhere, nullptr});
    find_context(dc)->print_job = std::move(job);
    SelectObject(dc, font);
    return dc;
}

bool is_printer(HDC dc) { return find_printer(dc) != nullptr; }

int StartDoc(HDC dc, const char16_t* name) {
    const auto printer = find_printer(dc);
    return printer && printer->print_job->begin(name ? name : u"");
}

int StartPage(HDC dc) {
    const auto printer = find_printer(dc);
    if (!printer) return 0;
    const SIZE size = printer->print_job->page_size();
    printer->place.picture = std::make_shared<Picture>(size.cx, size.cy, kPaper);
    return printer->place.picture->width() > 0;
}

int EndPage(HDC dc) {
    const auto printer = find_printer(dc);
    const auto page = printer ? std::move(printer->place.picture) : nullptr;
    return page && printer->print_job->add_page(*page);
}

int EndDoc(HDC dc) {
    const auto printer = find_printer(dc);
    return printer && printer->print_job->end();
}

}  // namespace platform
