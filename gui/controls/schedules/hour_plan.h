// For each camera and each type of recording, the whole hours of a day in which it records. The
// types overlap. The user selects a rectangle of cameras and hours, and SetSelRecState switches a
// type on or off in it.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "gui/controls/schedules/day_plan.h"

namespace zn {

// A run of hours. A run up to midnight ends at 23:59:59.
struct tagRecSchdData {
    uint32_t type;
    SYSTEMTIME start, end;
};

class HourPlan : public Model {
 public:
    static constexpr int kHours = 24, kMostTypes = 10;
    // Answers of GetSelRecState, and what SetSelRecState does.
    static constexpr int kInNone = 1, kInAll = 2, kInSome = 4;
    static constexpr int kClear = 0, kFill = 1, kRestore = 2;

    void SetTypeCount(int count);
    int GetTypeCount() const { return types_; }
    int GetCamCount() const { return count_of(rows_); }

    // Takes every hour that the span touches. 0 for no such row or type, or an end before the
    // start.
    int AddRec(int row, const SYSTEMTIME& start, const SYSTEMTIME& end, uint32_t type);
    void RemAllRec();  // rows and selection stay
    // The runs of a row, by type and then by time.
    std::vector<tagRecSchdData> GetRecs(int row) const;
    int GetRecCount(int row) const { return count_of(GetRecs(row)); }
    std::optional<tagRecSchdData> GetRec(int row, int index) const;

    // Rows and times come in ascending order. Without a selection the first two functions return 0,
    // and GetSelRecState returns kInNone.
    int GetSelRecCam(int& first_row, int& last_row) const;
    int GetSelRec(int& first_row, int& last_row, SYSTEMTIME& start, SYSTEMTIME& end) const;
    int GetSelRecState(uint32_t type) const;
    // kRestore undoes what this function has changed in the selected hours since the last select().
    // Changes from before an AddRec() for the same row, or from before a RemAllRec(), are not
    // undone.
    void SetSelRecState(uint32_t type, int state);

    // Selects a rectangle: hours across and rows down. An empty one selects nothing.
    void select(const RECT& cells);
    const RECT& selection() const { return selection_; }

 protected:
    void resize(int rows);

 private:
    using Row = std::array<uint32_t, kMostTypes>;  // by type, with a bit for each hour

    bool has_type(uint32_t type) const { return type < static_cast<uint32_t>(types_); }

    std::vector<Row> rows_, before_;
    int types_ = kMostTypes;
    RECT selection_{};
};

}  // namespace zn
