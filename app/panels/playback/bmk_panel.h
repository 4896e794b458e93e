// IDP_BMK, a window of its own: the current recorder's bookmarks. New ones are set at the
// timeline's cursor, and a double click goes to one.
#pragma once

#include "common/time/time_format.h"
#include "gui/engine/panels/panel.h"

namespace zn {

class BmkPanel : public Panel {
 public:
    BmkPanel() : Panel(1) {}

    // Also for a panel that is shown later.
    static void SetTimeFormat(TimeFormat format);
    void UpdateList();
    void RemAllList();

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    void OnOK() override;  // adds a bookmark
    void OnCancel() override { ShowWindow(SW_HIDE); }
    // Deletes itself when its window ends. The frame later deletes only the children that are left.
    void PostNcDestroy() override { delete this; }
    const MessageMap* GetMessageMap() const override;

 private:
    int selected_row() const;  // -1 for none
    void keep_change();
    void OnDelete();
    void OnListDblClk(NMHDR*, Param*);
};

BmkPanel* GetBmkPanel();  // null until it has been shown
void show_bmk_panel();

}  // namespace zn
