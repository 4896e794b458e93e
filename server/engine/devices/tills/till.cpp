#include "server/engine/devices/tills/till.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "common/time/utime.h"
#include "server/engine/devices/tills/receipt_text.h"

namespace zn {

bool Till::Hear(std::string_view bytes, utime now) {
    const std::u16string text = reader_.Read(bytes);
    if (text.empty()) return false;
    const bool was_shown = !std::exchange(text_, text).empty();
    const ReceiptText line = read_receipt_text(text, format_);
    const bool has_start_word = *format_.szKey_STrans.c_str();
    // A drawer that is opened between two sales is a transaction of one line.
    const bool by_itself = !open_ && !line.begins && line.kind == ReceiptText::kException;
    const bool begins = line.begins || by_itself || (!open_ && !has_start_word);
    const bool belongs = open_ || begins;
    if (begins) Begin(now);
    Tell(begins ? kBegins : kGoesOn);
    if (open_ && kept_) Keep(line, now);
    if (line.ends || by_itself) open_ = false;
    // Between two transactions, a till may send greetings without end. When a text is shown
    // already, they don't start its display time again: otherwise it would never end.
    return belongs || !was_shown;
}

int64_t Till::patience() const {
    constexpr int kLongest = 60;
    if (text_.empty()) return 0;
    return open_ ? std::clamp<int>(settings_.uWaitTime, 1, kLongest) * kMinute
                 : std::clamp<int>(settings_.uDispTime, 1, kLongest) * kSecond;
}

void Till::End() {
    if (text_.empty()) return;
    Tell(kEnded);
    text_.clear();
    open_ = false;
}

void Till::Begin(utime now) {
    // Makes a key from the time and the till's number. No other transaction has it, so the database
    // need not be asked.
    constexpr uint64_t kTills = 32;
    const uint64_t key = std::max(now * kTills + settings_.uPosId, transaction_.key + kTills);
    transaction_ = {};
    transaction_.key = key;
    transaction_.camera = settings_.uLinkCam + 1;
    transaction_.terminal = settings_.uPosId + 1;
    transaction_.time = now;
    open_ = true;
    kept_ = listener_.is_recorded();
}

void Till::Keep(const ReceiptText& line, utime now) {
    using enum ReceiptText::Kind;
    if (line.seller) transaction_.seller = *line.seller;
    if (line.number) transaction_.number = *line.number;
    if (line.kind == kTotal) transaction_.total = line.amount;
    if (line.kind == kCash) transaction_.cash += line.amount;
    if (line.kind == kException) transaction_.note = format_.szExceptionCode.c_str();

    PosReceiptLine kept;
    kept.time = now;
    kept.note = text_;
    if (line.kind == kItem || line.kind == kCancelled || line.kind == kException) {
        kept.product = line.name;
        kept.quantity = line.kind == kCancelled ? -line.quantity : line.quantity;
        kept.unit_cost =
            (line.kind == kCancelled ? std::abs(line.amount) : line.amount) / line.quantity;
        if (line.kind == kCancelled) kept.short_note = format_.szCancel.c_str();
    }
    listener_.keep(transaction_, kept);
}

// The end of a transaction repeats the last line, because some consoles ignore news without a text.
void Till::Tell(Kind kind) const {
    listener_.tell({.cameras = settings_.bUse ? settings_.cbDispCam : 0,
                    .values = {settings_.uPosId, settings_.uLinkCam},
                    .kind = kind,
                    .clear = kind == kEnded,
                    .text = text_});
}

}  // namespace zn
