// What a line of a till means, by the words of its format record.
//
// Words are found whatever their case, and not inside longer ones: "CASH" is not in "CASHIER". A
// word that marks the end, a sum or a line to leave out is heeded only where a line begins with it.
// So "OIL CHANGE" is an article, though "CHANGE" marks a sum.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace zn {

struct cfgSET_POS_FORMAT_ITEM;

struct ReceiptText {
    enum Kind { kOther, kItem, kCancelled, kException, kTotal, kCash };

    Kind kind = kOther;
    bool begins = false, ends = false;  // a transaction
    std::u16string name;                // of an item
    double amount = 0;                  // of the whole line
    int quantity = 1;
    std::optional<std::u16string> seller;
    std::optional<uint64_t> number;  // of the transaction
};

ReceiptText read_receipt_text(std::u16string text, const cfgSET_POS_FORMAT_ITEM& format);

// "12.50", ".99", "1,250.00", "1.250,00", "1 250,00", "1'250.00", "1,25,000.00", "-3", "3-". A mark
// before three digits groups thousands. "31.12.26" is no amount.
std::optional<double> read_amount(std::u16string_view word);

}  // namespace zn
