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
// None when it does not begin with the name of a root.
std::optional<RegistryPath> ParseRegistryPath(std::string_view path);

// Below it every product has a key that tells how to remove it.
constexpr char kUninstallKey[] =
    "HKEY_LOCAL_MACHINE\\SoftWare\\Microsoft\\Windows\\CurrentVersion\\Uninstall";

// A text below the uninstall key; "" when there is none.
std::string ReadUninstallText(std::string_view product_key, std::string_view value);

}  // namespace zn
