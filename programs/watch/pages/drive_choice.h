// Lets the user choose the drives of this PC's recorder: ask() requests the list of its drives, and
// choose() opens the dialog with the answer. The dialog can format drives of this PC, so a list
// from another recorder, or one that ask() has not requested, doesn't open it.
#pragma once

#include "app/common/shared/db_alloc_panel.h"
#include "app/context/recorders/app_ctx.h"

namespace zn {

class WchDbAllocPanel : public DbAllocPanel {
 public:
    WchDbAllocPanel() : DbAllocPanel(u"IDP_DBALLOC", nullptr) {}
};

class DriveChoice {
 public:
    void ask();
    void choose(const AppCtx& recorder, const PKB_GET_STG_RSP& list);
    static void on_answer(const AppCtx& recorder, bool done);

 private:
    bool asked_ = false;
};

}  // namespace zn
