// Asks for one line of text.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class InputPanel : public Panel {
 public:
    // Each may be null.
    InputPanel(const char16_t* description, const char16_t* input, const char16_t* title);

    const std::u16string& GetInputText() const { return input_; }  // after IDOK, what was typed

    void OnInit(InitEvent* event) override;
    void OnOK() override;
    const MessageMap* GetMessageMap() const override;

 private:
    std::u16string description_, input_, title_;
};

}  // namespace zn
