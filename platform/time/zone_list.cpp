#include "platform/time/zone_list.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "platform/text/format.h"
#include "platform/text/scan.h"
#include "platform/text/utf.h"
#include "platform/time/time_zone.h"

namespace platform {
namespace {

constexpr char kUtc[] = "Etc/UTC";

void give_name(TIME_ZONE_INFORMATION& zone, const std::string& name) {
    std::ranges::fill(zone.StandardName, 0);
    to_utf16(name).copy(zone.StandardName, std::size(zone.StandardName) - 1);
}

void add_zone(std::vector<ListedZone>& list, const std::string& name) {
    std::optional<TIME_ZONE_INFORMATION> zone = find_time_zone(name);
    if (!zone) return;
    give_name(*zone, name);
    const int minutes = std::abs(zone->Bias);
    std::u16string display = format(u"(UTC%hs%02d:%02d) %hs", zone->Bias > 0 ? "-" : "+",
                                    minutes / 60, minutes % 60, name);
    std::ranges::replace(display, u'_', u' ');
    list.push_back({0, name, display, *zone});
}

std::vector<ListedZone> read_zones() {
    std::vector<ListedZone> list;
    add_zone(list, kUtc);
    std::ifstream table("/usr/share/zoneinfo/zone.tab");
    for (std::string line; std::getline(table, line);) {
        std::string country, place, name;
        if (!line.starts_with('#') &&
            scan(line.c_str(), "%s %s %s", &country, &place, &name) == 3) {
            add_zone(list, name);
        }
    }
    std::ranges::sort(list, [](const ListedZone& a, const ListedZone& b) {
        return a.zone.Bias != b.zone.Bias ? a.zone.Bias > b.zone.Bias : a.name < b.name;
    });
    for (size_t i = 0; i < list.size(); ++i) list[i].index = i + 1;
    return list;
}

// Follows the links of the zone's file one by one, up to the first name that is in the list: an old
// name leads to a listed one, which may itself be a link.
const ListedZone* current_zone() {
    constexpr std::string_view kFolder = "zoneinfo/";
    const char* const chosen = getenv("TZ");
    std::filesystem::path file = "/usr/share/zoneinfo";
    file /= !chosen ? "/etc/localtime" : *chosen == ':' ? chosen + 1 : chosen;
    std::error_code error;
    for (int links = 0; links < 8 && !error; ++links) {
        const std::string path = file.lexically_normal();
        const size_t folder = path.rfind(kFolder);
        const std::string name = folder == path.npos ? "" : path.substr(folder + kFolder.size());
        const auto listed = std::ranges::find(time_zones(), name, &ListedZone::name);
        if (listed != time_zones().end()) return &*listed;
        file = file.parent_path() / std::filesystem::read_symlink(file, error);
    }
    return nullptr;
}

}  // namespace

const std::vector<ListedZone>& time_zones() {
    static const std::vector<ListedZone> list = read_zones();
    return list;
}

TIME_ZONE_INFORMATION listed_time_zone() {
    TIME_ZONE_INFORMATION zone = time_zone();
    if (const ListedZone* listed = current_zone()) give_name(zone, listed->name);
    return zone;
}

}  // namespace platform
