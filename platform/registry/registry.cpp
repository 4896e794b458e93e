#include "platform/registry/registry.h"

#include <errno.h>
#include <stdlib.h>
#include <string.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <iterator>

#include "platform/files/entries.h"
#include "platform/files/names.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

// <root>/registry/80000002/SOFTWARE/ZORVANE/=TIMEOUT holds the type of the value in 4 bytes, then
// its data. Names are in upper case. A character that has a meaning in such a path is written as
// its code, for example "/" as %2F.
constexpr char kValueMark = '=';

std::string file_name(std::u16string_view name) {
    std::string text;
    for (const char c : to_utf8(upper_case(name))) {
        if (c == '/' || c == '%' || c == kValueMark || (c == '.' && text.empty())) {
            text += format("%%%02X", c);
        } else {
            text += c;
        }
    }
    return text;
}

std::u16string name_of(const std::string& file) {
    std::string name;
    for (size_t at = 0; at < file.size(); ++at) {
        const bool written = file[at] == '%' && at + 2 < file.size();
        name += written ? static_cast<char>(strtol(file.substr(at + 1, 2).c_str(), nullptr, 16))
                        : file[at];
        if (written) at += 2;
    }
    return to_utf16(name);
}

std::string key_folder(HKEY root, std::u16string_view key) {
    std::string folder = root_folder() + "/registry/" + format("%08X", root);
    while (!key.empty()) {
        const size_t end = std::min(key.find(u'\\'), key.size());
        if (end > 0) folder += '/' + file_name(key.substr(0, end));
        key.remove_prefix(std::min(end + 1, key.size()));
    }
    return folder;
}

std::string value_file(HKEY root, std::u16string_view key, std::u16string_view name) {
    return key_folder(root, key) + '/' + kValueMark + file_name(name);
}

}  // namespace

std::u16string RegistryValue::text() const {
    std::u16string text(type == RegistryType::kText ? data.size() / sizeof(char16_t) : 0, 0);
    memcpy(text.data(), data.data(), text.size() * sizeof(char16_t));
    return text.substr(0, text.find(u'\0'));
}

bool has_registry_key(HKEY root, std::u16string_view key) {
    return is_real_folder(key_folder(root, key));
}

bool make_registry_key(HKEY root, std::u16string_view key) {
    return make_folders(key_folder(root, key));
}

bool remove_registry_key(HKEY root, std::u16string_view key) {
    const std::string folder = key_folder(root, key);
    const std::vector<std::string> names = names_in(folder);
    for (const std::string& name : names) {
        if (name[0] != kValueMark && !is_beside(name)) return false;
    }
    for (const std::string& name : names) unlink((folder + '/' + name).c_str());
    return rmdir(folder.c_str()) == 0;
}

std::vector<std::u16string> registry_keys(HKEY root, std::u16string_view key) {
    std::vector<std::u16string> keys;
    for (const std::string& name : names_in(key_folder(root, key))) {
        if (name[0] != kValueMark && !is_beside(name)) keys.push_back(name_of(name));
    }
    std::ranges::sort(keys);
    return keys;
}

bool write_registry(HKEY root, std::u16string_view key, std::u16string_view name,
                    const RegistryValue& value) {
    std::string content(sizeof value.type, 0);
    memcpy(content.data(), &value.type, sizeof value.type);
    content += value.data;
    return make_registry_key(root, key) && replace_file(value_file(root, key, name), content);
}

bool remove_registry_value(HKEY root, std::u16string_view key, std::u16string_view name) {
    return unlink(value_file(root, key, name).c_str()) == 0 || errno == ENOENT;
}

std::optional<RegistryValue> read_registry(HKEY root, std::u16string_view key,
                                           std::u16string_view name) {
    std::ifstream file(value_file(root, key, name), std::ios::binary);
    std::string content{std::istreambuf_iterator<char>(file), {}};
    RegistryValue value;
    if (content.size() < sizeof value.type) return {};
    memcpy(&value.type, content.data(), sizeof value.type);
    value.data = content.substr(sizeof value.type);
    return value;
}

}  // namespace platform
