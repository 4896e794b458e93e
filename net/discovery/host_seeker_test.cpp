#include "net/discovery/host_seeker.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

#include <algorithm>
#include <string>
#include <vector>

#include "platform/testing/test_aid.h"

namespace zn {
namespace {

constexpr uint16_t kSitePort = 4711;  // in a network of the test's own
constexpr int kSites = 17;

bool own_network() {
    return unshare(geteuid() == 0 ? CLONE_NEWNET : CLONE_NEWNET | CLONE_NEWUSER) == 0;
}

bool run(const std::string& command) { return system(command.c_str()) == 0; }

bool join_lan(const std::string& address) {
    return run("ip link set lo up && ip addr add " + address +
               "/24 dev lan && ip link set lan up && ip route add 224.0.0.0/4 dev lan");
}

const zntest::Part site_host("sites", [](zntest::Channel& parent) {
    if (unshare(CLONE_NEWNET) != 0) return 1;
    parent.say(std::to_string(getpid()));
    parent.hear();
    if (!join_lan("10.9.8.2")) return 1;
    std::vector<Param> sites;
    for (int i = 0; i < kSites; ++i) {
        char record[64] = {};
        record[0] = static_cast<char>('a' + i);
        sites.push_back(hostsite_open(kSitePort, record, sizeof record));
    }
    sites.push_back(hostsite_open(kSitePort, "another kind of record", 22));
    parent.say("open");
    parent.hear();
    for (const Param site : sites) hostsite_close(site);
    return 0;
});

const zntest::Part searcher("searcher", [](zntest::Channel& parent) {
    if (!own_network()) return parent.say("no network"), 0;
    zntest::Process sites("sites");
    const std::string pid = sites.hear();
    if (!run("ip link add lan type veth peer name lan netns " + pid))
        return parent.say("no network"), 0;
    sites.say("joined");
    if (!join_lan("10.9.8.1") || sites.hear() != "open") return 1;
    int count = 0;
    char* const records = static_cast<char*>(hostseeker_scan(kSitePort, 0, 64, count, 3000));
    std::string names;
    for (int i = 0; i < count; ++i) names += records[i * 64];
    free(records);
    std::sort(names.begin(), names.end());
    parent.say(names);
    return 0;
});

TEST(HostSeeker, FindsEverySiteOfAnotherHost) {
    zntest::Process host("searcher");
    const std::string names = host.hear();
    if (names == "no network") GTEST_SKIP() << "this machine lets nobody make a network";
    EXPECT_EQ(names, "abcdefghijklmnopq");
}

}  // namespace
}  // namespace zn
