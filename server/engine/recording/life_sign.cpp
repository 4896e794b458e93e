#include "server/engine/recording/life_sign.h"

#include <algorithm>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "server/engine/context/log/server_log.h"

namespace zn {

constexpr char16_t kFile[] = u"running.dat";

LifeSign::LifeSign(ServerLog& log, utime last_picture) {
    utime last = 0;
    const utime now = getcurutime();
    constexpr uint32_t kFlags = kFileRead | kFileWrite;
    // The file isn't emptied, because that may take a busy disk many seconds, and recording begins
    // only after it.
    if (!file_.Open(kFile, kFlags)) {
        file_.Open(kFile, kFlags | kFileCreateAlways);
    } else if (file_.ReadAt(0, &last, sizeof last) == sizeof last) {
        const int64_t away = std::max<int64_t>(now - std::max(last, last_picture), 0);
        log.WriteLog(kLogCritical, kLogSystem,
                     u"the recorder did not end in order. it was away for %I64d h %I64d min "
                     u"%I64d s.",
                     away / kHour, away % kHour / kMinute, away % kMinute / kSecond);
    }
    Give();
}

LifeSign::~LifeSign() {
    file_.Close();
    fs_del_file(kFile);
}

// Without a flush: after a power cut it may be half a minute old.
void LifeSign::Give() {
    const utime now = getcurutime();
    if (file_.IsOpen()) file_.WriteAt(0, &now, sizeof now);
}

}  // namespace zn
