// Printing: a device context whose pages go to a printer or into a PDF file.
#pragma once

#include <string>
#include <vector>

#include "platform/drawing/objects.h"

namespace platform {

// What the user chose.
struct DEVMODEW {
    std::u16string printer;  // empty: into `file`
    std::u16string file;
    bool landscape = false;
    int copies = 1;
};

// The default printer comes first.
std::vector<std::u16string> printer_names();

// GetDeviceCaps tells the size of the part of a page that can be printed on. DeleteDC ends the
// context.
HDC create_printer_dc(const DEVMODEW& mode);
bool is_printer(HDC dc);

// Each answers 1, or 0 on failure. A page begins white, and is drawn on between its two calls.
int StartDoc(HDC dc, const char16_t* name);
int StartPage(HDC dc);
int EndPage(HDC dc);
int EndDoc(HDC dc);

}  // namespace platform
