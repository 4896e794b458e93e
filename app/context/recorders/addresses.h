// Where recorders are found.
#pragma once

#include "app/context/recorders/app_ctx.h"

namespace zn {

// How long a session or a source may take to connect.
constexpr int64_t kConnectLimitMs = 10'000;

// 127.0.0.1, at the port that this PC's recorder has published, or else the usual one.
ipkey local_recorder_key();

std::u16string address_with_port(const ipkey& key);  // "10.0.0.7:12000"

}  // namespace zn
