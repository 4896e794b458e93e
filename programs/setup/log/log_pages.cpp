#include "programs/setup/log/log_pages.h"

#include <algorithm>

#include "gui/engine/loaders/loaders.h"

namespace zn {

LogRow log_row(const LogRecord& record, const TimeFormat& times) {
    LogRow row{times.moment_of(record.time), u" ", u" ", record.text};
    for (const auto& [level, text_id] : kLogLevels) {
        if (level == record.level) row[1] = LoadStringW(text_id);
    }
    for (const LogKind& kind : kLogKinds) {
        if (kind.type == record.type) row[2] = LoadStringW(kind.text_id);
    }
    return row;
}

void LogPages::begin(const PKB_LOG_RSP& answer) {
    records_.clear();
    found_ = page_ = 0;
    add(answer);
    page_ = found_ ? 1 : 0;
}

// The recorder goes on logging, so more records may come than it has counted.
void LogPages::add(const PKB_LOG_RSP& answer) {
    int index = first();
    for (const LogRecord& record : answer.records) records_.insert_or_assign(index++, record);
    found_ = std::max({found_, answer.found, index});
}

void LogPages::set_rows(int rows) {
    rows_ = std::max(rows, 1);
    page_ = std::min(page_, pages());
}

bool LogPages::go_to(int page) {
    if (page < 1 || page > pages()) return false;
    page_ = page;
    return true;
}

std::vector<const LogRecord*> LogPages::shown() const {
    std::vector<const LogRecord*> shown;
    for (auto it = records_.lower_bound(first());
         it != records_.end() && it->first - first() < rows_; ++it) {
        shown.push_back(&it->second);
    }
    return shown;
}

}  // namespace zn
