// Where recorders are found.
#pragma once

#include "app/context/recorders/app_ctx.h"

namespace zn {

// How long a session or a source may take to connect.
constexpr int64_t kConnectLimitMs = 10'000;

// 127.0.0.1, and the port where this PC's recorder listens. The port is 0 while no recorder
// listens: another program may then have the usual port, and must not get the user's password.
ipkey local_recorder_key();

// The name that consoles give to this PC's recorder, also in the backups that they order from it.
constexpr char16_t kLocalRecorderName[] = u"LocalServer";

std::u16string address_with_port(const ipkey& key);  // "10.0.0.7:12000"

}  // namespace zn
