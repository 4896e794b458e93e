#include "install/common/registry_path.h"

#include "platform/text/utf.h"

namespace zn {

std::optional<RegistryPath> ParseRegistryPath(std::string_view path) {
    static constexpr struct {
        std::string_view name;
        platform::HKEY root;
    } kRoots[] = {
        {"HKEY_CURRENT_USER", platform::HKEY_CURRENT_USER},
        {"HKEY_LOCAL_MACHINE", platform::HKEY_LOCAL_MACHINE},
        {"HKEY_CURRENT_CONFIG", platform::HKEY_CURRENT_CONFIG},
        {"HKEY_CLASSES_ROOT", platform::HKEY_CLASSES_ROOT},
        {"HKEY_USERS", platform::HKEY_USERS},
        {"HKEY_PERFORMANCE_DATA", platform::HKEY_PERFORMANCE_DATA},
        {"HKEY_DYN_DATA", platform::HKEY_DYN_DATA},
    };
    const size_t end = path.find('\\');
    if (end == path.npos) return {};
    for (const auto& row : kRoots) {
        if (path.substr(0, end) == row.name) {
            return RegistryPath{row.root, platform::to_utf16(path.substr(end + 1))};
        }
    }
    return {};
}

std::string ReadUninstallText(std::string_view product_key, std::string_view value) {
    const auto path =
        ParseRegistryPath(std::string(kUninstallKey) + '\\' + std::string(product_key));
    const auto found = platform::read_registry(path->root, path->key, platform::to_utf16(value));
    return found ? platform::to_utf8(found->text()) : "";
}

}  // namespace zn
