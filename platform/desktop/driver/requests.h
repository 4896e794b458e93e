// The program's end of the driver for tests: requests that find windows, read them and make input.
//
// It listens only when ZORVANE_DRIVER names a socket that the program's own parent has made and
// handed down. A request is a few words; the answer is "yes" with a text or "no" with a reason.
#pragma once

#include <string>
#include <vector>

namespace platform::desktop {

constexpr char kDriverSetting[] = "ZORVANE_DRIVER";

using Words = std::vector<std::string>;

// For the thread that opens windows; only the first call counts.
void listen_to_driver();
bool is_driven();

// On the windows' thread, once the input before it has been handled.
Words answer_request(const Words& request);

// Words travel as their number, then each behind its length, all numbers in 4 bytes. Both are
// false when the other side is gone; reading also after `timeout_ms` of silence, unless that is -1.
bool write_words(int socket, const Words& words);
bool read_words(int socket, Words& words, int timeout_ms);

}  // namespace platform::desktop
