#include "upgrade/package/setup_info.h"

#include <fstream>

#include "common/text/zn_string.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr size_t kLongestLine = 1023;

bool take_line(int number, const char16_t* line, SetupInfo& info) {
    int numbers[6];
    int* const n = numbers;
    std::u16string word;
    switch (number) {
        case 0:
            return platform::scan(line, u"%s", &info.oem) == 1;
        case 1:
            info.version = line;
            return platform::scan(line, u"%d.%d.%d.%d.%d", n, n + 1, n + 2, n + 3, n + 4) == 5;
        case 2:
            info.date = line;
            return platform::scan(line, u"%d-%d-%d %d:%d:%d", n, n + 1, n + 2, n + 3, n + 4,
                                  n + 5) == 6;
        case 3:
            return platform::scan(line, u"MODEL=%s", &word) == 1;
        default:
            return platform::scan(line, u"TYPE=%s", &word) == 1 &&
                   ZnStringW(word).compare_nocase(u"SERVER") == 0;
    }
}

}  // namespace

SetupInfo read_setup_info(const std::u16string& folder) {
    SetupInfo info;
    std::ifstream file(platform::find_path(folder + u"\\SetupInfo.txt"));
    for (std::string line; info.good_lines < kSetupInfoLines && std::getline(file, line);) {
        if (line.ends_with('\r')) line.pop_back();
        if (line.size() > kLongestLine) break;
        if (!take_line(info.good_lines, platform::to_utf16(line).c_str(), info)) break;
        ++info.good_lines;
    }
    return info;
}

}  // namespace zn
