// IDP_BAK_WORKSPACE: the jobs, what the chosen one copies, and how far the running one is.
#pragma once

#include <set>

#include "app/common/shared/panel_basics.h"
#include "programs/backup/running/runner.h"

namespace zn {

class BakFrame;

class BakWorkspacePanel : public Panel {
 public:
    // Fills the rows anew from the list of jobs. The same job stays chosen; if it has gone, none
    // is.
    void Refill();
    void show_progress(const BakProgress& progress);

    void OnInit(InitEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void choose(int row);
    void ShowDetails();
    void show_status();
    void show_last_export(const BakFrame& frame);
    void MoveSelected(int by);
    void OnUp() { MoveSelected(-1); }
    void OnDown() { MoveSelected(1); }
    void OnDelete();
    void OnEject();
    void OnItemChanged(NMHDR* change, Param*);

    int selected_ = -1;
    // BakJob::number and BakJob::entry of the selected job, by which Refill() finds it again.
    std::optional<std::pair<int64_t, std::u16string>> chosen_;
    std::u16string free_of_;          // the folder whose room is shown
    std::set<std::u16string> asked_;  // folders that have not answered yet how much room they have
    bool refilling_ = false;
    std::u16string status_;  // of the running job
    int dots_ = 0;
    int64_t dots_due_ms_ = 0;
};

}  // namespace zn
