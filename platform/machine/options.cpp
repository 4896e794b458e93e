#include "platform/machine/options.h"

#include "platform/files/owner/owner_file.h"

namespace platform {
namespace {

constexpr char kFirstText[] =
    R"(# What the suite may do on this machine: "on" or "off". A change holds at once. For the first three
# the user who runs the suite needs the system's permission, too.
#
# clock            set the clock and the time zone (timedatectl)
# network          change the network address and the name servers (nmcli)
# power            restart the machine and switch it off (systemctl)
# empty-passwords  take logins without a password from other PCs. Anybody who reaches this PC can
#                  then log in as the guest, and as every user who has no password
# alarm-box        alarm inputs and outputs are those of a box on COM5, from the next start on
# web-page         serve the page from which browsers on other PCs get a console, from the next start on
# crash-reports    "off", or the host to whose port 10666 reports of crashes are sent

clock off
network off
power off
empty-passwords off
alarm-box off
web-page off
crash-reports off
)";

constexpr struct {
    const char* name;
    bool Options::* value;
} kSwitches[] = {
    {"clock", &Options::set_clock},     {"network", &Options::set_network},
    {"power", &Options::power},         {"empty-passwords", &Options::empty_passwords},
    {"alarm-box", &Options::alarm_box}, {"web-page", &Options::web_page},
};

OwnerLine take_line(const std::vector<std::string>& words, Options& options) {
    const std::string value = words.size() == 2 ? words[1] : "";
    const bool on = value == "on", off = value == "off";
    const std::string wrong = as_shown(words.size() > 2 ? words[2] : words.back());
    if (words[0] == "crash-reports") {
        if (on || value.empty()) return {words[0], wrong};
        options.crash_report_host = off ? "" : value;
        return {words[0]};
    }
    for (const auto& [name, option] : kSwitches) {
        if (words[0] != name) continue;
        if (!on && !off) return {name, wrong};
        options.*option = on;
        return {name, "", on && option == &Options::empty_passwords};
    }
    return {"", as_shown(words[0])};
}

OwnerLine read_line(const std::string& line) {
    Options ignored;
    return take_line(words_of(line), ignored);
}

constexpr OwnerFile kFile = {"options", kFirstText, read_line};

}  // namespace

Options options() {
    Options read;
    read_owner_file(kFile, [&](const auto& words) { take_line(words, read); });
    return read;
}

}  // namespace platform
