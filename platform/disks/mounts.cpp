#include "platform/disks/mounts.h"

#include <fcntl.h>
#include <poll.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace platform {
namespace {

constexpr char kList[] = "/proc/self/mountinfo";

// The name as it is: the system's list writes blanks and other marks as a backslash and three octal
// digits.
std::string unescaped(const std::string& text) {
    std::string name;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\\' && i + 3 < text.size()) {
            name += static_cast<char>(std::stoi(text.substr(i + 1, 3), nullptr, 8));
            i += 3;
        } else {
            name += text[i];
        }
    }
    return name;
}

}  // namespace

bool mounts_changed() {
    static const int list = open(kList, O_RDONLY | O_CLOEXEC);
    pollfd change{list, POLLPRI, 0};
    return poll(&change, 1, 0) > 0 && change.revents & POLLERR;
}

std::vector<std::string> mount_points() {
    std::vector<std::string> points;
    std::ifstream list(kList);
    int discs = 0;
    for (std::string line; std::getline(list, line);) {
        std::istringstream fields(line);
        std::string number, parent, device, source, point;
        if (fields >> number >> parent >> device >> source >> point) {
            const bool is_disc =
                line.find(" - iso9660 ") != line.npos || line.find(" - udf ") != line.npos;
            points.insert(is_disc ? points.begin() + discs++ : points.end(), unescaped(point));
        }
    }
    return points;
}

std::string mount_point_of(const std::string& folder) {
    std::error_code error;
    const std::filesystem::path place = std::filesystem::weakly_canonical(folder, error);
    if (error) return {};
    const std::vector<std::string> points = mount_points();
    for (std::filesystem::path above = place;; above = above.parent_path()) {
        if (std::ranges::count(points, above.string()) != 0) return above;
        if (above == above.parent_path()) return {};
    }
}

bool is_mount_point(const std::string& folder) {
    std::error_code error;
    const std::string place = std::filesystem::canonical(folder, error);
    return !error && std::ranges::count(mount_points(), place) != 0;
}

}  // namespace platform
