// Asks the recorder whether it lets a user in, before anything is installed for him. The console
// logs in by itself later.
#pragma once

#include <cstdint>
#include <stop_token>
#include <string>
#include <string_view>

namespace zn {

struct LoginCheck {
    bool accepted = false;
    const char16_t* message = nullptr;  // for the user; null when there is none
};

// The dotted address of a host; "" when nobody knows it.
std::string address_of(const std::string& host, const std::stop_token& stop);

// `address` is a dotted one. The check takes some seconds at most, and ends early when `stop` is
// requested.
LoginCheck check_login(const std::string& address, uint16_t port, std::u16string_view id,
                       std::u16string_view password, const std::stop_token& stop = {});

}  // namespace zn
