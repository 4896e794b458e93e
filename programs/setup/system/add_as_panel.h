// The popup for a note of the service diary. Its date and its author are shown, and cannot be
// typed.
#pragma once

#include "app/common/shared/panel_basics.h"

namespace zn {

class AddAsPanel : public OkCancelPanel {
 public:
    AddAsPanel() : OkCancelPanel(u"IDP_ADD_AS") {}

    void SetDate(const std::u16string& date) { date_ = date; }
    void SetName(const std::u16string& name) { name_ = name; }
    void SetDesc(const std::u16string& text) { text_ = text; }
    const std::u16string& GetName() const { return name_; }
    const std::u16string& GetDesc() const { return text_; }

    void OnInit(InitEvent* event) override;
    void OnOK() override;

 private:
    std::u16string date_, name_, text_;
};

}  // namespace zn
