// Shows messages to the user while the work goes on. All that he has not read yet is in one box.
// Where nobody would see a box, the messages go only into the trace.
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
    bool has_news_ = false;     // there are messages that the box doesn't show yet
    Wndless* owner_ = nullptr;  // of the box that is open; the box ends with it
};

}  // namespace zn
