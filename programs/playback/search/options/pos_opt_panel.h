// IDP_QRY_POSOPT: which till's sales are looked for, and what they must contain.
#pragma once

#include "programs/playback/search/options/opt_panel.h"

namespace zn {

class QryPosOptPanel : public QryOptPanel {
 public:
    QryPosOptPanel() : QryOptPanel(u"IDC_QRY_POS_TRANGE1", u"IDC_QRY_POS_TRANGE2") {}

    std::shared_ptr<QryOpt> GetOptions() override;

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    const MessageMap* GetMessageMap() const override;

 private:
    void OnFieldChosen();
};

}  // namespace zn
