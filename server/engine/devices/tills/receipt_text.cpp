#include "server/engine/devices/tills/receipt_text.h"

#include <algorithm>
#include <cmath>

#include "config/records/devices.h"
#include "platform/text/trim.h"
#include "server/engine/devices/tills/till_text.h"

namespace zn {
namespace {

using Text = std::u16string;
using View = std::u16string_view;
using Format = cfgSET_POS_FORMAT_ITEM;

constexpr size_t kNowhere = View::npos;
constexpr char16_t kDigits[] = u"0123456789";
constexpr size_t kMostDigits = 15;
// The marks that may stand between thousands, in addition to a point or a comma.
constexpr char16_t kThousands[] = u" '\u2019";

bool is_digit(char16_t c) { return c >= u'0' && c <= u'9'; }
bool is_letter(char16_t c) { return (capital(c) >= u'A' && capital(c) <= u'Z') || c >= u'\u00C0'; }
bool run_together(char16_t a, char16_t b) {
    return (is_letter(a) && is_letter(b)) || (is_digit(a) && is_digit(b));
}

Text trimmed(View text, const char16_t* what = u" ") { return Text(platform::trimmed(text, what)); }

// The first place at which `word` stands by itself, with `same` comparing its characters.
template <class Same>
size_t find_word(View text, View word, Same same) {
    for (size_t at = 0, end = word.size(); !word.empty() && end <= text.size(); at++, end++) {
        if (std::ranges::equal(text.substr(at, word.size()), word, same) &&
            !(at > 0 && run_together(text[at - 1], text[at])) &&
            !(end < text.size() && run_together(text[end - 1], text[end]))) {
            return at;
        }
    }
    return kNowhere;
}

size_t find_word(View text, View word) {
    return find_word(text, word, [](char16_t a, char16_t b) { return capital(a) == capital(b); });
}

bool has_word(View text, const SetupText& word) {
    return find_word(text, word.c_str()) != kNowhere;
}

// Cuts off the noise that a till sends when it is switched on: characters beyond ASCII at the start
// of the text.
View without_noise(View text) {
    constexpr char16_t kLastOfAscii = 0x7F;
    return {std::ranges::find_if(text, [](char16_t c) { return c <= kLastOfAscii; }), text.end()};
}

bool begins_with(View text, const SetupText& word) {
    const size_t at = find_word(text, word.c_str());
    return at != kNowhere && std::ranges::none_of(text.substr(0, at), [](char16_t c) {
               return is_letter(c) || is_digit(c);
           });
}

// The text after `word`, up to a gap between two columns.
std::optional<Text> value_behind(View text, View word) {
    const size_t at = find_word(text, word);
    if (at == kNowhere) return std::nullopt;
    const Text value = trimmed(text.substr(at + word.size()), u" :#.");
    return value.substr(0, value.find(u"  "));
}

// Takes a date or time out, which would otherwise be read as numbers. "tt" stands for AM or PM.
void blank_out(Text& text, View layout) {
    const size_t at = find_word(text, layout, [](char16_t c, char16_t sign) {
        return sign == u't' ? is_letter(c) : is_letter(sign) ? is_digit(c) : c == sign;
    });
    if (at != kNowhere) text = trimmed(text.replace(at, layout.size(), layout.size(), u' '));
}

// Takes the marks between thousands out: "1'250.00" becomes "1250.00".
Text join_thousands(Text text, View marks) {
    for (size_t at = 1; at < text.size(); at++) {
        const size_t end = std::min(text.find_first_not_of(kDigits, at + 1), text.size());
        if (marks.find(text[at]) != kNowhere && is_digit(text[at - 1]) && end - at == 4)
            text.erase(at--, 1);
    }
    return text;
}

// Takes the last word off if it is an amount, with the currency (`money`) before or after it.
std::optional<double> take_amount(Text& text, View money) {
    const auto without_money = [&](View part) {
        const bool has = !money.empty() && part.ends_with(money) &&
                         (part.size() == money.size() ||
                          !run_together(part[part.size() - money.size() - 1], money[0]));
        return trimmed(part.substr(0, part.size() - (has ? money.size() : 0)));
    };
    const Text rest = without_money(text);
    const size_t start = rest.find_last_not_of(u"0123456789.,-") + 1;
    const Text before = without_money(trimmed(View(rest).substr(0, start)));
    const bool is_part_of_name = start > 0 && before.size() == start && is_letter(before.back());
    // "14:05", "12/31/26"
    const bool is_part_of_time =
        start > 1 && View(u":/").find(rest[start - 1]) != kNowhere && is_digit(rest[start - 2]);
    const auto amount = read_amount(View(rest).substr(start));
    if (!amount || is_part_of_name || is_part_of_time) return std::nullopt;
    text = trimmed(before, u" :");
    return amount;
}

// Takes "2 x" or "x 2" out, `word` being the x. What is weighed counts as one: "0.750 kg x 2.00".
int take_quantity(Text& text, View word) {
    constexpr size_t kLongest = 4;
    const size_t at = find_word(text, word);
    if (at == kNowhere) return 1;
    Text before = trimmed(View(text).substr(0, at));
    Text behind = trimmed(View(text).substr(at + word.size()), u" :");
    Text digits = before.substr(before.find_last_not_of(kDigits) + 1);
    before.resize(before.size() - digits.size());
    bool is_fraction = before.ends_with(u'.') || before.ends_with(u',');
    if (digits.empty()) {
        digits = behind.substr(0, behind.find_first_not_of(kDigits));
        behind.erase(0, digits.size());
        is_fraction = behind.starts_with(u'.') || behind.starts_with(u',');
    }
    if (digits.empty() || digits.size() > kLongest || is_fraction) return 1;
    text = trimmed(trimmed(before) + u' ' + trimmed(behind));
    return std::max<int>(*read_amount(digits), 1);
}

// The kind of a line that is no item.
std::optional<ReceiptText::Kind> kind_of(View text, const Format& format) {
    using enum ReceiptText::Kind;
    constexpr std::pair<SetupText Format::*, ReceiptText::Kind> kBeginnings[] = {
        {&Format::szTotal, kTotal},       {&Format::szCash, kCash},
        {&Format::szCard, kOther},        {&Format::szUserCutoff0, kOther},
        {&Format::szUserCutoff1, kOther}, {&Format::szUserCutoff2, kOther},
        {&Format::szUserCutoff3, kOther}, {&Format::szUserCutoff4, kOther},
        {&Format::szUserCutoff5, kOther}, {&Format::szUserCutoff6, kOther},
        {&Format::szUserCutoff7, kOther}, {&Format::szUserCutoff8, kOther},
        {&Format::szUserCutoff9, kOther}};
    if (has_word(text, format.szExceptionCode)) return kException;
    // The longest word counts: "TOTAL ITEMS" also begins with "TOTAL", and "NET TO PAY" with "NET".
    std::optional<ReceiptText::Kind> found;
    size_t longest = 0;
    // A receipt may end with its total, as in "TOTAL DUE 12.50", or with the cash.
    if (begins_with(text, format.szKey_ETrans)) found = kOther;
    for (const auto& [word, kind] : kBeginnings) {
        const size_t length = View((format.*word).c_str()).size();
        if (length <= longest || !begins_with(text, format.*word)) continue;
        longest = length;
        found = kind;
    }
    return found;
}

}  // namespace

std::optional<double> read_amount(View word) {
    const bool negative = word.starts_with(u'-') || word.ends_with(u'-');
    Text number = trimmed(join_thousands(Text(word), kThousands), u"-");
    // ".99" is "0.99". Other points before a number only fill the line, as in ".12.50".
    if (number.size() > 1 && number.find_last_of(u".,") == 0) number.insert(0, u"0");
    number = trimmed(number, u"-.,");
    if (number.empty() || number.size() > kMostDigits ||
        number.find_first_not_of(u"0123456789.,") != kNowhere) {
        return std::nullopt;
    }
    const size_t mark = number.find_last_of(u".,"), before = number.find_last_of(u".,", mark - 1);
    const size_t decimals = mark == kNowhere ? 0 : number.size() - mark - 1;
    if (before != kNowhere && mark - before != 4 && decimals != 3) return std::nullopt;
    double value = 0;
    for (const char16_t c : number) value = is_digit(c) ? value * 10 + (c - u'0') : value;
    if (decimals != 3) value /= std::pow(10, decimals);
    return negative ? -value : value;
}

ReceiptText read_receipt_text(Text text, const Format& format) {
    ReceiptText line;
    line.begins =
        has_word(text, format.szKey_STrans) || has_word(without_noise(text), format.szKey_STrans);
    blank_out(text, format.szDate.c_str());
    blank_out(text, format.szTime.c_str());
    line.ends = begins_with(text, format.szKey_ETrans);
    line.seller = value_behind(text, format.szSeller.c_str());
    if (const auto value = value_behind(text, format.szMachineTrans.c_str())) {
        const auto number = read_amount(value->substr(0, value->find_first_not_of(kDigits)));
        if (number) line.number = *number;
    }
    const auto kind = kind_of(text, format);
    const bool cancelled = has_word(text, format.szCancel);
    // In the line of an item, a blank does not join thousands: it may stand between a number in the
    // item's name and the price.
    const bool is_sum = kind == ReceiptText::kTotal || kind == ReceiptText::kCash;
    text = join_thousands(text, is_sum ? kThousands : kThousands + 1);
    const auto amount = take_amount(text, format.szMoney.c_str());
    line.amount = amount.value_or(0);
    if (kind) {
        line.kind = *kind;
    } else if (cancelled || (amount && !line.begins && !line.seller && !line.number)) {
        line.kind = cancelled ? ReceiptText::kCancelled : ReceiptText::kItem;
        line.quantity = take_quantity(text, format.szQuant.c_str());
    }
    line.name = text;
    return line;
}

}  // namespace zn
