// The event log: what people read when something went wrong. One file a day in a folder, one line a
// record, written by several programs at once and read meanwhile.
#pragma once

#include <deque>
#include <span>
#include <string>

#include "common/sync/cs.h"
#include "common/types.h"
#include "platform/text/format.h"

namespace zn {

enum LogLevel : int16_t { kLogFatal = 1, kLogCritical, kLogNormal, kLogVerbose };

enum LogType : int16_t {
    kLogSystem = 1,
    kLogNetwork,
    kLogVideo,
    kLogDb,
    kLogBackup,
    kLogSetup,
    kLogSearch,
    kLogAlarmIn,
    kLogAlarmOut,
    kLogNotify,
    kLogMotion,
};

struct tagLogItem {
    utime time;
    int16_t level, type;  // 0 when its name in the file is unknown
    char16_t* text;
};

class ZnLog {
 public:
    // Nothing is written to a drive with less free space.
    static constexpr uint64_t kLastRoom = 64 << 20;

    // The folder of the day files. It is made with the first record. While none is set, nothing is
    // written.
    void SetDir(const char16_t* folder);
    int GetDir(char16_t* folder, int size);  // 0 when it does not fit
    // For how many days to keep files. Only stored here: the log's owner deletes old files.
    void SetDurDay(int days);
    int GetDurDay();

    // Writes a record; a text is cut at 1023 characters, and an empty one writes nothing. What
    // cannot be written is lost silently: there is nowhere to tell it.
    template <class... Args>
    void out(int level, int type, const char16_t* pattern, const Args&... args) {
        const platform::FormatArg list[] = {platform::FormatArg(args)..., platform::FormatArg(0)};
        out_va(level, type, pattern, {list, sizeof...(args)});
    }
    void out_va(int level, int type, const char16_t* pattern,
                std::span<const platform::FormatArg> args);
    // Writes a record of what happened at `time`, which may be some while ago. Adds nothing to a
    // day's file that has `most_bytes`, nor to a drive that is almost full.
    enum class Written { kYes, kDayIsFull, kDriveIsFull, kFailed };
    Written write(utime time, int level, int type, std::u16string text,
                  int64_t most_bytes = INT64_MAX);

    // Reads the records from `start` to `end`, both included, of one level and one type (0: any).
    // Skips the first `first` of them, and puts the next ones, at most `count`, into `items`.
    // The caller frees the items and their texts with delete[].
    //
    // Returns 0, and sets `found` to 0, when there are no items. Otherwise returns 1. If `first` is
    // 0, `found` is then the number of all matching records. For a later page, reading ends as soon
    // as there are `count` items, and `found` counts only the matching records up to there.
    int in(utime start, utime end, int level, int type, int first, int count, tagLogItem*& items,
           int& returned, int& found);

    // Gives the names of the day files in a folder, and no others, because their owner deletes old
    // files by this list.
    static int GetLogFileList(const char16_t* folder, std::deque<std::u16string>& names);
    static int Date2FileName(const SYSTEMTIME& date, char16_t* name);
    // Sets only year, month and day. What it can't read from the name becomes 0.
    static int FileName2Date(const char16_t* name, SYSTEMTIME& date);

 private:
    std::u16string folder();

    Cs lock_;  // guards the settings
    std::u16string folder_;
    int days_ = 30;
};

}  // namespace zn
