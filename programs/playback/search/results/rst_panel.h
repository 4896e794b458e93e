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
    // For the times, whose length goes by the recorder's format: as wide as the texts in view.
    void widen_column(ControlId list, int column);
    // What stands behind the row of an NM_CLICK; null beside the rows, and unless the console is
    // idle.
    template <class Record>
    static const Record* clicked(const NMHDR* click, const std::vector<Record>& records) {
        const size_t row = clicked_row(click);
        return row < records.size() ? &records[row] : nullptr;
    }

    // Moves the cursor there and shows the first picture up to `end`.
    static void show_recording(utime time, utime end);

 private:
    static int clicked_row(const NMHDR* click);
};

}  // namespace zn
