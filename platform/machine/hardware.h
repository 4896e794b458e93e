// What the machine is made of, in words for people. "" for what it does not tell.
#pragma once

#include <cstdint>
#include <string>

namespace platform {

std::string processor_name();
std::string system_name();     // "Debian GNU/Linux 12 (bookworm)", at least "Linux"
std::string kernel_version();  // "6.1.0-18-amd64"
std::string system_update();   // the point release, "12.5"
std::string graphics_card_name();
std::string network_card_name(const std::string& adapter);
uint64_t memory_bytes();

}  // namespace platform
