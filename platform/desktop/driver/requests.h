// The program's end of the driver for tests: requests that find windows, read them and make input.
//
// The program listens only when ZORVANE_DRIVER names a socket that the program's own parent has
// made and handed down. A request is a few words; the answer is "yes" with a text or "no" with a
// reason.
#pragma once

#include <string>
#include <vector>

namespace platform::desktop {

constexpr char kDriverSetting[] = "ZORVANE_DRIVER";

using Words = std::vector<std::string>;

// Called by the thread that opens windows. Only the first call has an effect.
void listen_to_driver();
bool is_driven();

// Called on the windows' thread, once the input before the request has been handled.
Words answer_request(const Words& request);

// The count of the words is sent first, then each word after its length, all numbers in 4 bytes.
// Both functions return false when the other side is gone. So does read_words for too many or too
// long words, and after `timeout_ms` of silence, unless that is -1.
bool write_words(int socket, const Words& words);
bool read_words(int socket, Words& words, int timeout_ms);

}  // namespace platform::desktop
