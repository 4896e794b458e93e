#include "platform/time/zone_list.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

namespace platform {
namespace {

TEST(ZoneList, TheCurrentZoneIsFoundByItsName) {
    const std::vector<ListedZone>& zones = time_zones();
    std::set<std::u16string> names;
    for (const ListedZone& each : zones) names.insert(each.zone.StandardName);
    EXPECT_EQ(names.size(), zones.size());
    EXPECT_GT(zones.size(), 300u);

    const struct {
        const char* setting;
        const char16_t* display;
    } cases[] = {{"Europe/Vatican", u"(UTC+01:00) Europe/Vatican"},
                 {":America/St_Johns", u"(UTC-03:30) America/St Johns"},
                 {"UTC", u"(UTC+00:00) Etc/UTC"}};
    for (const auto& [setting, display] : cases) {
        setenv("TZ", setting, 1);
        const TIME_ZONE_INFORMATION now = listed_time_zone();
        const auto found = std::ranges::find_if(zones, [&](const ListedZone& each) {
            return std::u16string(each.zone.StandardName) == now.StandardName;
        });
        ASSERT_NE(found, zones.end()) << setting;
        EXPECT_EQ(found->display, display);
        EXPECT_EQ(found->zone.Bias, now.Bias);
    }
    unsetenv("TZ");
}

}  // namespace
}  // namespace platform
