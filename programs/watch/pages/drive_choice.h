// Lets the user choose the drives of this PC's recorder. The dialog formats drives of this PC, so
// it opens only when that recorder answers a question of this console.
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
