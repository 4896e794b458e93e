// A port of this PC in a field with the button "Check". A new port counts only when the recorder
// has found it free, because nobody could connect to a port that another program has.
#pragma once

#include "programs/setup/page/setup_panel.h"
#include "services/packets/status_bodies.h"

namespace zn {

class CheckedPort {
 public:
    CheckedPort(SetupPanel& page, const char16_t* field, const char16_t* button)
        : page_(page), field_(field), button_(button) {}

    // Shows `typed`, which may not have been checked yet.
    void Show(uint32_t stored, uint32_t typed);
    uint32_t Read() const;  // as it was typed
    // Whether the field has the stored port, or one that was found free. An emptied field gives 0,
    // which is no port.
    bool IsFree() const { return Read() && (Read() == stored_ || Read() == free_); }
    void PutBack();

    // Whether this field's button was clicked. Check() then asks the recorder, whose answer goes to
    // OnAnswer. `other` is a port that another field on the page has, or 0.
    bool IsButton(const CmdEvent& event) const;
    void Check(uint32_t other = 0);
    void OnAnswer(const PKB_PORT_USED_RSP& answer);

 private:
    void refuse();

    SetupPanel& page_;
    const char16_t *const field_, *const button_;
    uint32_t stored_ = 0, free_ = 0, asked_ = 0;
};

}  // namespace zn
