// Where recorders are found.
#pragma once

#include "app/context/recorders/app_ctx.h"

namespace zn {

// How long a session or a source may take to connect.
constexpr int64_t kConnectLimitMs = 10'000;

// 127.0.0.1, at the port where this PC's recorder listens. Port 0 while none does: whoever has the
// usual one then is a stranger, who must not get the user's password.
ipkey local_recorder_key();

// What consoles call it, also in the backups that they order from it.
constexpr char16_t kLocalRecorderName[] = u"LocalServer";

std::u16string address_with_port(const ipkey& key);  // "10.0.0.7:12000"

}  // namespace zn
