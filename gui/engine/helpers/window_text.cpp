#include "gui/engine/helpers/window_text.h"

#include "common/text/zn_string.h"

namespace zn {
namespace {

template <class Number>
std::u16string written(const char16_t* pattern, Number number) {
    ZnStringW text;
    text.format(pattern, number);
    return text.str();
}

}  // namespace

WndText::WndText(const ZnStringW& text) : text_(text.str()) {}
WndText::WndText(double number) : text_(written(u"%f", number)) {}
std::u16string WndText::of(int64_t number) { return written(u"%I64d", number); }
std::u16string WndText::of(uint64_t number) { return written(u"%I64u", number); }

void WndTextTarget::store(const std::u16string& text) const {
    if (plain_) {
        *plain_ = text;
    } else if (string_) {
        *string_ = text;
    } else {
        const bool real = number_.kind() == ScanTarget::Kind::kReal;
        scan_fields(text.c_str(), real ? u"%f" : u"%I64d", {&number_, 1});
    }
}

int GetWndTextLen(HWND window) { return static_cast<int>(window_title(window).size()); }

int GetWndText(HWND window, WndTextTarget target) {
    const std::u16string text = window_title(window);
    target.store(text);
    return !text.empty();
}

int GetWndText(HWND window, char16_t* buffer, int size) {
    if (!buffer || size <= 0) return 0;
    const size_t length = window_title(window).copy(buffer, size - 1);
    buffer[length] = 0;
    return length > 0;
}

int SetWndText(HWND window, const WndText& text) {
    return window && set_window_title(window, text.str());
}

}  // namespace zn
