// IDP_QRY_THUMBOPT: how many minutes lie between two pictures.
#pragma once

#include "programs/playback/search/options/opt_panel.h"

namespace zn {

class QryThumbOptPanel : public QryOptPanel {
 public:
    std::shared_ptr<QryOpt> GetOptions() override;

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    const MessageMap* GetMessageMap() const override;

 private:
    int typed_minutes() const;
    void OnMinutesTyped();
};

}  // namespace zn
