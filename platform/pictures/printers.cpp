#include "platform/pictures/printing/module.h"
#include "platform/pictures/qt_painter.h"
#include "platform/programs/device_library.h"

namespace platform {
namespace {

template <class Function>
Function* printing_function(const char* name) {
    return reinterpret_cast<Function*>(device_function("znprinting", name));
}

}  // namespace

std::vector<std::u16string> QtPainter::printers() {
    std::vector<std::u16string> names;
    if (auto* const list = printing_function<decltype(zn_list_printers)>("zn_list_printers"))
        list(names);
    return names;
}

std::unique_ptr<PrintJob> QtPainter::print_job(const DEVMODEW& mode,
                                               const std::string& native_file) {
    auto* const make = printing_function<decltype(zn_make_print_job)>("zn_make_print_job");
    return std::unique_ptr<PrintJob>(make ? make(mode, native_file) : nullptr);
}

}  // namespace platform
