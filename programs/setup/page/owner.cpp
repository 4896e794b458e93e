#include "programs/setup/page/owner.h"

#include "platform/files/root.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace zn {

void show_owner_note(const SkinEngine& panel, ControlId label, const char16_t* text_id,
                     const char* file) {
    CWnd* const window = panel.GetWndItem(label);
    const std::u16string path = platform::to_utf16(platform::root_folder() + '/' + file);
    if (window) window->SetWindowText(format(LoadStringW(text_id), path).c_str());
}

}  // namespace zn
