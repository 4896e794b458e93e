// IDP_QRY_RST_EVTLIST: the events that were found. A click on one goes to its start.
#pragma once

#include "programs/playback/search/results/rst_panel.h"

namespace zn {

class QryEvtListPanel : public QryRstPanel {
 public:
    void Clear() override;
    void AddResult(const QryRstItem& event) override;

    void OnInit(InitEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void OnClick(NMHDR* click, Param*);

    std::vector<QryRstItem> events_;  // by row
};

}  // namespace zn
