// Passwords that the suite must be able to read again, protected with a random key that never
// leaves this PC (the file "pc.key" in the root). A file that holds them and is copied elsewhere
// doesn't reveal them.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

// The secret as a text for files: letters, digits and "+/=", different each time. An empty secret
// stays empty. None when the key cannot be had.
std::optional<std::u16string> protect_secret(std::u16string_view secret);
// None when the text was not protected on this PC or was changed since, or when the key cannot be
// had.
std::optional<std::u16string> reveal_secret(std::u16string_view protected_text);

// Both convert a field of fixed size in its place; the size is a multiple of 16. There is no room
// for a check: what was not protected on this PC comes out as noise. False leaves the field as it
// was.
bool protect_field(void* field, size_t size);
bool reveal_field(void* field, size_t size);

// Puts the last good copy in the place of a "pc.key" that is missing or damaged, and returns a
// sentence that says so. "" when it has replaced nothing.
std::string mend_pc_key();

}  // namespace platform
