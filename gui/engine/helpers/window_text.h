// Reads and sets the text of a window, as a string or as a number.
#pragma once

#include <string>

#include "gui/engine/desktop.h"
#include "platform/text/scan.h"

namespace zn {

template <class Ch>
class ZnString;
using ZnStringW = ZnString<char16_t>;

// A text or number that SetWndText writes into a window.
class WndText {
 public:
    WndText(const char16_t* text) : text_(text ? text : u"") {}
    WndText(std::u16string text) : text_(std::move(text)) {}
    WndText(const ZnStringW& text);
    template <std::signed_integral T>
    WndText(T number) : text_(of(int64_t{number})) {}
    template <std::unsigned_integral T>
    WndText(T number) : text_(of(uint64_t{number})) {}
    WndText(double number);  // with six digits after the point

    const std::u16string& str() const { return text_; }

 private:
    static std::u16string of(int64_t number);
    static std::u16string of(uint64_t number);

    std::u16string text_;
};

// The variable that gets a window's text. A number keeps its value unless the text begins with a
// number.
class WndTextTarget {
 public:
    WndTextTarget(std::u16string& text) : plain_(&text) {}
    WndTextTarget(ZnStringW& text) : string_(&text) {}
    template <class T>
    requires std::is_arithmetic_v<T>
    WndTextTarget(T& number) : number_(&number) {}

    void store(const std::u16string& text) const;

 private:
    std::u16string* plain_ = nullptr;
    ZnStringW* string_ = nullptr;
    ScanTarget number_{static_cast<int*>(nullptr)};
};

int GetWndTextLen(HWND window);
// Both answer 0 for an empty text. The buffer gets what fits, and its terminator.
int GetWndText(HWND window, WndTextTarget target);
int GetWndText(HWND window, char16_t* buffer, int size);
int SetWndText(HWND window, const WndText& text);

}  // namespace zn
