#include "programs/setup/system/add_as_panel.h"

#include "programs/setup/page/fields.h"

namespace zn {

void AddAsPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    show_text(*this, u"IDC_AS_DATE", date_.c_str());
    show_text(*this, u"IDC_AS_NAME", name_.c_str());
    show_text(*this, u"IDC_AS_DESC", text_.c_str(), 255);
    for (const char16_t* const id : {u"IDC_AS_DATE", u"IDC_AS_NAME"}) enable_ctrl(*this, id, false);
}

void AddAsPanel::OnOK() {
    GetChildWndText(u"IDC_AS_DESC", text_);
    OkCancelPanel::OnOK();
}

}  // namespace zn
