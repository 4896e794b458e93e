// The desktop's clipboard. Data that is copied there or dragged to a window is an Offer.
#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace platform {

// The same thing in several forms: bytes by the name of their format.
using Offer = std::map<std::string, std::string>;

// A number for a format of the suite's own, the same in all programs of the PC; 0 on failure.
uint16_t register_clipboard_format(const std::u16string& name);
// The format's name in an offer; empty for a number that this program has not registered.
std::string format_name(uint16_t format);

// An empty offer empties the clipboard.
void set_clipboard(const Offer& offer);
Offer clipboard();

void set_clipboard_text(const std::u16string& text);
std::u16string clipboard_text();

}  // namespace platform
