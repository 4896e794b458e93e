#include "server/engine/context/states/alarm_time_sync.h"

#include "common/time/utime.h"

namespace zn {

std::optional<utime> nearest_full_hour(utime time) {
    const SYSTEMTIME local = utime_to_localstm(time);
    const utime past = local.wMinute * kMinute + local.wSecond * kSecond + local.wMilliseconds;
    if (past >= 40 * kMinute) return time - past + kHour;
    if (past >= kSecond && past < 20 * kMinute) return time - past;
    return std::nullopt;
}

}  // namespace zn
