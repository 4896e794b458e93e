// What the drawing functions leave to the module that uses Qt. Any thread may call it.
#pragma once

#include <string_view>

#include "platform/drawing/picture.h"
#include "platform/drawing/printing/printer.h"
#include "platform/drawing/text/text.h"

namespace platform {

// A line of text as the share of each pixel that its letters cover.
struct Lettering {
    RECT box{};  // from the line's top left corner; letters may reach beyond their line
    std::vector<uint8_t> coverage;
};

// One document on its way to a printer or a file.
class PrintJob {
 public:
    static constexpr int kDotsPerInch = 300;

    virtual ~PrintJob() = default;
    virtual SIZE page_size() = 0;
    virtual bool begin(std::u16string_view name) = 0;
    virtual bool add_page(const Picture& page) = 0;
    virtual bool end() = 0;
};

class Painter {
 public:
    // Faces are numbers; equal descriptions have the same.
    virtual int face(const LOGFONTW& description) = 0;
    virtual TEXTMETRICW metrics(int face) = 0;
    virtual int width(int face, std::u16string_view line) = 0;
    virtual std::vector<CaretStop> caret_stops(int face, std::u16string_view line) = 0;
    virtual Lettering lettering(int face, std::u16string_view line) = 0;
    virtual int add_fonts(std::string_view file_bytes) = 0;

    virtual DecodedImage decode(std::string_view file_bytes, SIZE wanted) = 0;
    virtual std::string encode_png(const Picture& picture) = 0;

    virtual std::vector<RECT> screens() = 0;  // the primary one first

    virtual std::vector<std::u16string> printers() = 0;
    // `native_file` is the native path of the mode's file, empty for a printer.
    virtual std::unique_ptr<PrintJob> print_job(const DEVMODEW& mode,
                                                const std::string& native_file) = 0;

 protected:
    ~Painter() = default;
};

// The types of the module's own functions. zn_run_pictures runs Qt on the calling thread, hands out
// its painter once Qt is up, and returns after zn_end_pictures was called.
using RunPictures = void(void (*started)(Painter*));
using EndPictures = void();

// Gives access to the painter for a few calls. The module does not end while this object lives.
class PainterUse {
 public:
    PainterUse();
    ~PainterUse();
    PainterUse(const PainterUse&) = delete;
    PainterUse& operator=(const PainterUse&) = delete;

    explicit operator bool() const { return painter_ != nullptr; }
    Painter* operator->() const { return painter_; }

 private:
    Painter* painter_;
};

}  // namespace platform
