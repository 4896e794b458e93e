#include "client/session/line/dial_up.h"

#include <map>

#include "platform/files/owner/owner_file.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr char16_t kEntry[] = u"T Network";

constexpr char kDelivered[] = R"(# How a console logs on to a recorder that it reaches by telephone.
#
# user, password  of the dial-up service there, not of the recorder's accounts
# number          is dialled for a recorder that has none of its own

user dialclerk
password 5829
number 738
)";

// Checks a line. A message about a wrong one does not show its words, because one may be the
// password.
platform::OwnerLine read_line(const std::string& line) {
    const std::vector<std::string> words = platform::words_of(line);
    const bool known = words[0] == "user" || words[0] == "password" || words[0] == "number";
    return {known ? words[0] : "", known && words.size() == 2 ? "" : "what stands there"};
}

constexpr platform::OwnerFile kFile = {"dialup-login", kDelivered, read_line};

std::map<std::string, std::u16string> read_settings() {
    std::map<std::string, std::u16string> settings;
    platform::read_owner_file(kFile, [&](const std::vector<std::string>& words) {
        if (words.size() == 2) settings[words[0]] = platform::to_utf16(words[1]);
    });
    return settings;
}

}  // namespace

bool DialUp::bring_up(const std::u16string& number) {
    if (modem_.IsConnected(kEntry)) return true;
    auto settings = read_settings();
    return modem_.Connect(number.empty() ? settings["number"] : number, settings["user"],
                          settings["password"]);
}

}  // namespace zn
