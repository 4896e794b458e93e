// The fonts of a window, and the font files that a skin brings along.
#pragma once

#include <map>
#include <string>

#include "gui/engine/desktop.h"

namespace zn {

// The caller owns the font, and frees it with DeleteObject. Null for a face name of 32 characters
// or more. A negative height is the height of the characters alone.
HFONT CreateFontW(const char16_t* face, int height, int bold = 0, int italic = 0, int underline = 0,
                  int strike_out = 0, int width = 0);
HFONT DuplicateFont(HFONT font);

// Fonts by their font id (IDFTI_).
class FontSet {
 public:
    // Takes ownership of the font. 0, and the font is deleted, when the id already has one.
    int AddFont(uint32_t id, HFONT font);
    HFONT GetFont(uint32_t id) const;
    uint32_t GetCount() const { return fonts_.size(); }

 private:
    std::map<uint32_t, CFont> fonts_;
};

// The faces of a file stay known until the program ends, so each file is read once.
class FontRes {
 public:
    // Both answer the file's index; -1 when it is no font file, or was not added.
    int AddFontRes(const char16_t* path);
    int FindFontRes(const char16_t* path) const;

 private:
    std::vector<std::u16string> paths_;
};
FontRes& font_res();

}  // namespace zn
