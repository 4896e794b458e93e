// The plan of a day: rows of time spans, each with a type. A new span replaces the parts of others
// that lie under it, so the spans of a row never overlap. Only hour, minute and second of a time
// count.
#pragma once

#include <vector>

#include "common/types.h"
#include "gui/controls/chart/model.h"

namespace zn {

struct tagCrSchdData {
    int row;
    uint32_t type;
    SYSTEMTIME start, end;
};

int second_of_day(const SYSTEMTIME& time);
// Returns 23:59:59 for the end of the day, because a SYSTEMTIME has no 24:00.
SYSTEMTIME time_of_day(int second, SYSTEMTIME date = {});

class DayPlan : public Model {
 public:
    // Adds a span; its times may come in either order. The new span joins a span of its type that
    // overlaps it, or that ends where the new one starts. 0 when there is no such row, or when a
    // span of its type covers it already.
    int AddRec(int row, const SYSTEMTIME& start, const SYSTEMTIME& end, uint32_t type);
    int RemRec(int row, const SYSTEMTIME& start, const SYSTEMTIME& end);
    int RemCamRec(int row);
    void RemAllRec();
    int GetRecCount(int row) const { return element_at(rows_, row) ? count_of(rows_[row]) : 0; }
    // In the order in which they were added, except that a span that is cut in two moves to the
    // end. The pointer is valid until the row changes.
    const tagCrSchdData* GetRec(int row, int index) const;

 protected:
    void reset_rows(int count) { rows_.assign(count, {}); }
    // Times with the same position count as equal.
    virtual int position(const SYSTEMTIME& time) const { return second_of_day(time); }

 private:
    tagCrSchdData in_order(tagCrSchdData span) const;
    void cut_out(const tagCrSchdData& gap);

    std::vector<std::vector<tagCrSchdData>> rows_;
};

}  // namespace zn
