// What the three result panels share.
#pragma once

#include "app/panels/shared/panel_help.h"
#include "programs/playback/search/workers/plans.h"

namespace zn {

class QryRstPanel : public Panel {
 public:
    virtual void Clear() = 0;
    virtual void AddResult(const QryRstItem&) {}

 protected:
    void add_row(ControlId list, std::initializer_list<WndText> texts);
    void clear_list(ControlId list);
    // Widens a column to the longest text in its visible rows. For times, whose length depends on
    // the recorder's format.
    void widen_column(ControlId list, int column);
    // The record of the row that was clicked. Null for a click beside the rows, and while the
    // console is busy.
    template <class Record>
    static const Record* clicked(const NMHDR* click, const std::vector<Record>& records) {
        const size_t row = clicked_row(click);
        return row < records.size() ? &records[row] : nullptr;
    }

    // Moves the cursor to `time`, and shows the first picture from there up to `end`.
    static void show_recording(utime time, utime end);

 private:
    static int clicked_row(const NMHDR* click);
};

}  // namespace zn
