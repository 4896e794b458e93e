#include "client/session/line/dial_up.h"

#include <map>

#include "platform/files/owner_file.h"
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

std::map<std::string, std::u16string> read_settings() {
    std::map<std::string, std::u16string> settings{{"user", {}}, {"password", {}}, {"number", {}}};
    platform::read_owner_file("dialup-login", kDelivered,
                              [&](const std::vector<std::string>& words) {
                                  if (words.size() != 2 || !settings.contains(words[0]))
                                      return false;
                                  settings[words[0]] = platform::to_utf16(words[1]);
                                  return true;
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
