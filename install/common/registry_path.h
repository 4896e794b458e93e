// Registry keys as scripts and lists name them: "HKEY_LOCAL_MACHINE\SOFTWARE\Zorvane".
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/registry/registry.h"

namespace zn {

struct RegistryPath {
    platform::HKEY root;
    std::u16string key;
};
// Nothing unless the path begins with the name of a root and a backslash.
std::optional<RegistryPath> ParseRegistryPath(std::string_view path);

// Each product has a key of its own below this one, which tells how to remove the product.
constexpr char kUninstallKey[] =
    "HKEY_LOCAL_MACHINE\\SoftWare\\Microsoft\\Windows\\CurrentVersion\\Uninstall";

// A text value of a product's key below kUninstallKey; "" when there is none.
std::string ReadUninstallText(std::string_view product_key, std::string_view value);

}  // namespace zn
