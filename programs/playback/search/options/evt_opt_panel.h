// IDP_QRY_EVTOPT: which kinds of events are looked for, and whether as a list or as pictures.
#pragma once

#include "programs/playback/search/options/opt_panel.h"

namespace zn {

class QryEvtOptPanel : public QryOptPanel {
 public:
    std::shared_ptr<QryOpt> GetOptions() override;
    void OnModeChanged() override;  // the results take the chosen form

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    const MessageMap* GetMessageMap() const override;

 private:
    bool heeds_range() const override;  // true for results as a list
};

}  // namespace zn
