#include "common/registry/registry.h"

#include <string.h>

namespace zn {
namespace {

using platform::RegistryType;
using platform::RegistryValue;

std::u16string_view view(const char16_t* text) { return text ? text : u""; }

int write(HKEY root, const char16_t* key, const char16_t* name, RegistryType type, const void* data,
          size_t size) {
    const RegistryValue value{type, {static_cast<const char*>(data), size}};
    return platform::write_registry(root, view(key), view(name), value);
}

std::optional<RegistryValue> read(HKEY root, const char16_t* key, const char16_t* name) {
    auto value = platform::read_registry(root, view(key), view(name));
    if (!value) platform::make_registry_key(root, view(key));
    return value;
}

}  // namespace

int set_reg_binary(HKEY root, const char16_t* key, const char16_t* name, const void* data,
                   uint32_t size) {
    return write(root, key, name, RegistryType::kBytes, data, size);
}

int get_reg_binary(HKEY root, const char16_t* key, const char16_t* name, void* data,
                   uint32_t* size) {
    const auto value = read(root, key, name);
    if (!value || !size) return 0;
    const bool fits = data && value->data.size() <= *size;
    *size = value->data.size();
    if (fits) memcpy(data, value->data.data(), value->data.size());
    return fits;
}

int set_reg_dword(HKEY root, const char16_t* key, const char16_t* name, uint32_t value) {
    return write(root, key, name, RegistryType::kNumber, &value, sizeof value);
}

int get_reg_dword(HKEY root, const char16_t* key, const char16_t* name, uint32_t* value) {
    const auto found = read(root, key, name);
    if (!found || found->data.size() != sizeof *value) return 0;
    memcpy(value, found->data.data(), sizeof *value);
    return 1;
}

int set_reg_str(HKEY root, const char16_t* key, const char16_t* name, const char16_t* text) {
    const std::u16string value(view(text));
    return write(root, key, name, RegistryType::kText, value.c_str(),
                 (value.size() + 1) * sizeof(char16_t));
}

int get_reg_str(HKEY root, const char16_t* key, const char16_t* name, char16_t* text,
                uint32_t size) {
    const auto value = read(root, key, name);
    if (!value || value->type != RegistryType::kText || size == 0) return 0;
    text[value->text().copy(text, size - 1)] = 0;
    return 1;
}

int remove_reg_val(HKEY root, const char16_t* key, const char16_t* name) {
    const std::u16string below = std::u16string(view(key)) + u'\\' + std::u16string(view(name));
    return *view(name).data() && platform::remove_registry_key(root, below);
}

}  // namespace zn
