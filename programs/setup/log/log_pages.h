// The rows and pages that the window of the event log shows. Needs no window.
#pragma once

#include <array>
#include <map>

#include "common/log/event_log.h"
#include "common/time/time_format.h"
#include "services/packets/status_bodies.h"

namespace zn {

// The kinds of events that are logged, in the order of the window. The check box says whether a
// kind is logged.
struct LogKind {
    LogType type;
    const char16_t *check, *text_id;
};
constexpr LogKind kLogKinds[] = {
    {kLogSystem, u"IDC_LOG_SYSTEM_CHECK", u"IDS_LOG_SYSTEM"},
    {kLogNetwork, u"IDC_LOG_NETWORK_CHECK", u"IDS_LOG_NETWORK"},
    {kLogVideo, u"IDC_LOG_VIDEO_CHECK", u"IDS_LOG_VIDEO"},
    {kLogDb, u"IDC_LOG_DB_CHECK", u"IDS_LOG_DB"},
    {kLogBackup, u"IDC_LOG_BACKUP_CHECK", u"IDS_LOG_BACKUP"},
    {kLogSetup, u"IDC_LOG_SETUP_CHECK", u"IDS_LOG_SETUP"},
    {kLogAlarmIn, u"IDC_LOG_ALMIN_CHECK", u"IDS_LOG_ALMIN"},
    {kLogAlarmOut, u"IDC_LOG_ALMOUT_CHECK", u"IDS_LOG_ALMOUT"},
    {kLogNotify, u"IDC_LOG_NOTIFY_CHECK", u"IDS_LOG_NOTIFY"},
};
constexpr std::pair<LogLevel, const char16_t*> kLogLevels[] = {{kLogFatal, u"IDS_LOG_FATAL"},
                                                               {kLogCritical, u"IDS_LOG_CRITICAL"},
                                                               {kLogNormal, u"IDS_LOG_NORMAL"},
                                                               {kLogVerbose, u"IDS_LOG_VERBOSE"}};

// Time, level, kind, text: a row of the list, of a saved file and of a printed page.
using LogRow = std::array<std::u16string, 4>;
LogRow log_row(const LogRecord& record, const TimeFormat& times);

// The records that a search has found. They come page by page, and stay until the next search.
class LogPages {
 public:
    void begin(const PKB_LOG_RSP& answer);  // takes the answer to a new search
    void add(const PKB_LOG_RSP& answer);    // takes the answer for the current page

    void set_rows(int rows);  // rows on a page
    bool go_to(int page);     // false when there is no such page

    int found() const { return found_; }
    int rows() const { return rows_; }
    int page() const { return page_; }  // 1 for the first; 0 when nothing was found
    int pages() const { return found_ ? (found_ - 1) / rows_ + 1 : 0; }
    int first() const { return page_ ? (page_ - 1) * rows_ : 0; }

    // The records of this page that have come.
    std::vector<const LogRecord*> shown() const;
    bool is_complete() const { return static_cast<int>(shown().size()) == count(); }

 private:
    int count() const { return std::min(rows_, found_ - first()); }

    std::map<int, LogRecord> records_;
    int found_ = 0, rows_ = 100, page_ = 0;
};

}  // namespace zn
