#include "programs/webctl/install_check.h"

#include <fstream>
#include <optional>

#include "common/ciphers/signature.h"
#include "platform/files/paths.h"

namespace zn {

std::string version_in(const std::string& file) {
    constexpr std::string_view kKey = "version=";
    constexpr size_t kLongest = 1024;
    std::ifstream lines(file);
    bool is_in_section = false;
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        if (line.starts_with('[')) is_in_section = line == "[VERSION_INFO]";
        if (!is_in_section || !line.starts_with(kKey)) continue;
        const std::string version = line.substr(kKey.size(), kLongest);
        return version == "none" ? "" : version;
    }
    return "";
}

bool is_from_our_maker(const std::string& program, const std::string& signer) {
    std::string digits;
    std::ifstream(signer) >> digits;
    const std::optional<Key256> key = read_key(digits);
    return key && is_signed(platform::suite_path(program), *key);
}

}  // namespace zn
