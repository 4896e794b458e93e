// Tells the user something without holding anything up, in one box: what he has not read yet stays
// in it. Where nobody would see it, only the trace has it.
#pragma once

#include "gui/engine/application/wndless.h"

namespace zn {

class Notices : public Wndless {
 public:
    Notices() { Create(); }
    ~Notices() override;

    void Tell(const std::u16string& text);

    const MessageMap* GetMessageMap() const override;

 private:
    void OnShow();

    std::u16string unread_;
    bool has_news_ = false;     // that are not on show yet
    Wndless* owner_ = nullptr;  // of the box that is open; the box ends with it
};

}  // namespace zn
