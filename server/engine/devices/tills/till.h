// Puts the lines of one till together to transactions. Knows no port, clock or database.
//
// Consoles are told of a transaction's end only when its text has been shown for the till's display
// time (seconds): otherwise a receipt that is printed in one go would be in no picture. A
// transaction whose last line never comes ends after the till's wait time (minutes) of silence.
#pragma once

#include <functional>

#include "config/records/devices.h"
#include "server/engine/devices/tills/till_text.h"
#include "services/packets/device_bodies.h"
#include "services/packets/notification_bodies.h"

namespace zn {

struct ReceiptText;

class Till {
 public:
    enum Kind : uint32_t { kBegins = 1, kGoesOn = 2, kEnded = 5 };  // PKB_POS_OCCUR_ASK::kind

    struct Listener {
        std::function<void(const PKB_POS_OCCUR_ASK&)> tell;
        std::function<bool()> is_recorded;  // asked when a transaction begins
        std::function<void(const PosTransaction&, const PosReceiptLine&)> keep;
    };

    // When the format has no word for the start, any line begins a transaction if none is open.
    Till(const cfgSET_POS_SETTING& settings, const cfgSET_POS_FORMAT_ITEM& format,
         Listener listener)
        : settings_(settings), format_(format), listener_(std::move(listener)) {}

    // Takes a line. True when the caller has to count the silence (see patience) from this line on.
    // False when it goes on counting from an earlier line.
    bool Hear(std::string_view bytes, utime now);
    // The ms of silence after which End is due; 0 when there is nothing to end.
    int64_t patience() const;
    void End();

 private:
    void Begin(utime now);
    void Keep(const ReceiptText& line, utime now);
    void Tell(Kind kind) const;

    const cfgSET_POS_SETTING settings_;
    const cfgSET_POS_FORMAT_ITEM format_;
    const Listener listener_;

    TillText reader_;
    std::u16string text_;  // the last line; empty when nothing is shown
    bool open_ = false, kept_ = false;
    PosTransaction transaction_;
};

}  // namespace zn
