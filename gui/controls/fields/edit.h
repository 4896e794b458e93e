// The native edit in the colours of the skin. The outline, and the padding inside it, belong to the
// border that the skin engine paints around the edit.
#pragma once

#include "gui/engine/engine.h"
#include "platform/desktop/controls/edit/edit.h"

namespace zn {

// The edit sends this to its parent before it acts on a key: an NMCTRL whose index is the key.
constexpr int32_t kEditKeyPressed = -99;

class Edit : public NativeCtrl<CEdit> {
 public:
    Edit() : Skinned(kCtrlEdit) {}

    // Both set colours in the edit's Drawing. Other edits that use the same Drawing get them, too.
    void SetColor(COLORREF text, COLORREF background);
    void SetFocusColor(COLORREF text, COLORREF background);

    void OnPreInit(PreInitEvent* event) override;
    int OnPreTransMsg(MSG* message) override;
    HBRUSH OnCtlColor(CtlColorEvent* event) override;

 private:
    void set_colour(uint32_t item, COLORREF colour);

    CBrush brush_;
};

}  // namespace zn
