#include "gui/engine/dialogs/input_panel.h"

namespace zn {

InputPanel::InputPanel(const char16_t* description, const char16_t* input, const char16_t* title)
    : Panel(1, u"IDP_INPUT"),
      description_(description ? description : u""),
      input_(input ? input : u""),
      title_(title ? title : u"") {}

const MessageMap* InputPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_command(u"IDC_OK", &InputPanel::OnOK),
                                 on_command(u"IDC_CANCEL", &InputPanel::OnCancel)}};
    return &map;
}

void InputPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    SetResizing(0);
    SetChildWndText(u"IDC_INPUT_DESC", description_);
    SetChildWndText(u"IDC_INPUT_INPUT", input_);
    SetTitle(title_.c_str());
}

void InputPanel::OnOK() {
    if (const CWnd* edit = GetWndItem(u"IDC_INPUT_INPUT")) input_ = edit->GetWindowText();
    Panel::OnOK();
}

}  // namespace zn
