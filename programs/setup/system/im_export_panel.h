// The popup that saves settings into a folder, and loads them from there.
//
//     ImExportPanel::Run();  // also does what has to wait until it is closed
#pragma once

#include "gui/engine/panels/panel.h"
#include "programs/setup/system/settings_copy.h"

namespace zn {

class TreeCtrl;

class ImExportPanel : public Panel {
 public:
    ImExportPanel() : Panel(1, u"IDP_IMEXPORT") {}

    static void Run();

    void OnInit(InitEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    TreeCtrl* tree() const;
    void fill_tree();
    SettingsParts chosen() const;
    std::u16string folder() const;

    void OnTreeClick(NMHDR* click, Param*);
    void OnBrowse();
    void OnExport();
    void OnImport();
    void OnClose() { EndDialog(IDOK); }

    AfterLoading after_;
};

}  // namespace zn
