#include "gui/engine/drawings/fonts.h"

#include "gui/res/node.h"

namespace zn {

HFONT CreateFontW(const char16_t* face, int height, int bold, int italic, int underline,
                  int strike_out, int width) {
    if (!face || std::u16string_view(face).size() >= LF_FACESIZE) return nullptr;
    LOGFONTW font{.lfHeight = height,
                  .lfWidth = width == -1 ? 0 : width,
                  .lfWeight = bold ? FW_BOLD : FW_NORMAL,
                  .lfItalic = italic != 0,
                  .lfUnderline = underline != 0,
                  .lfStrikeOut = strike_out != 0,
                  .lfCharSet = DEFAULT_CHARSET,
                  .lfFaceName = {}};
    std::u16string_view(face).copy(font.lfFaceName, LF_FACESIZE - 1);
    return CreateFontIndirectW(&font);
}

HFONT DuplicateFont(HFONT font) {
    LOGFONTW description;
    return GetObject(font, &description) ? CreateFontIndirectW(&description) : nullptr;
}

int FontSet::AddFont(uint32_t id, HFONT font) {
    const auto [place, is_new] = fonts_.try_emplace(id);
    is_new ? place->second.Attach(font) : DeleteObject(font);
    return is_new;
}

HFONT FontSet::GetFont(uint32_t id) const {
    const auto found = fonts_.find(id);
    return found == fonts_.end() ? nullptr : found->second.GetSafeHandle();
}

int FontRes::AddFontRes(const char16_t* path) {
    if (const int known = FindFontRes(path); known >= 0) return known;
    if (!path || add_font_file(path) == 0) return -1;
    paths_.push_back(path);
    return static_cast<int>(paths_.size()) - 1;
}

int FontRes::FindFontRes(const char16_t* path) const {
    for (size_t i = 0; path && i < paths_.size(); ++i) {
        if (res::same_word(paths_[i].c_str(), path)) return static_cast<int>(i);
    }
    return -1;
}

FontRes& font_res() {
    static FontRes files;
    return files;
}

}  // namespace zn
