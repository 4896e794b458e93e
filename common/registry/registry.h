// Reads and writes registry values with one call each. Both reading and writing make the key when
// it is missing. Functions return 1 or 0.
#pragma once

#include "platform/registry/registry.h"

namespace zn {

using enum platform::HKEY;
using platform::HKEY;

int set_reg_binary(HKEY root, const char16_t* key, const char16_t* name, const void* data,
                   uint32_t size);
// Reads a value of any type. `size` is the room in `data`, and afterwards the length of the value,
// even if it did not fit.
int get_reg_binary(HKEY root, const char16_t* key, const char16_t* name, void* data,
                   uint32_t* size);
int set_reg_dword(HKEY root, const char16_t* key, const char16_t* name, uint32_t value);
int get_reg_dword(HKEY root, const char16_t* key, const char16_t* name, uint32_t* value);
int set_reg_str(HKEY root, const char16_t* key, const char16_t* name, const char16_t* text);
// `text` has room for `size` characters with the terminator. A longer text is cut.
int get_reg_str(HKEY root, const char16_t* key, const char16_t* name, char16_t* text,
                uint32_t size = 260);
// Removes the key `name` below `key` with all its values, not a value of that name. The removed key
// must have no keys below it.
int remove_reg_val(HKEY root, const char16_t* key, const char16_t* name);

}  // namespace zn
