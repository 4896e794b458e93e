#include "server/engine/devices/tills/printer_commands.h"

#include <algorithm>
#include <string_view>

namespace zn {
namespace {

using namespace std::string_view_literals;
using View = std::string_view;
using Language = PrinterCommands::Language;

struct Command {
    // The command's name is `begins` and one more byte: one of `ends`, or any byte if that is
    // empty.
    View begins;
    View ends;
    // What follows the name:
    //
    //     n        a number of one byte
    //     ?        a number of one byte, which some printers leave out: then text follows
    //     b w d    a number of one, two or four bytes that tells the length of the data
    //     2 to 9   multiplies the length. Several lengths in a row are multiplied, too
    //     *        a number that says how often the rest comes
    //     0 R P    all up to a NUL, an RS, or the end of a page of pictures
    //     &        letters that the till draws itself
    View form;
    char becomes = 0;
    Language language = Language::kAny;
};

// The first row that fits counts. ESC is \033, FS \034, GS \035, RS \036, US \037, DLE \020 and DC2
// \022.
constexpr Command kCommands[] = {
    {"\020\004", "\007\010", "n"},
    {"\020\004", "", ""},
    {"\020\005", "", ""},
    {"\020\024", "\001\002", "nn"},  // opens the drawer, or turns the printer off
    {"\020\024", "\003", "nnnnn"},
    {"\020\024", "\007", "n"},
    {"\020\024", "\010", "nnnnnnn"},
    {"\020\024", "", ""},

    {"\022", "#", "n"},

    {"\033", "a", "n", '\n', Language::kLine},
    {"\033", "i", "nn", 0, Language::kLine},
    {"\033", "B", "0", 0, Language::kLine},
    {"\033", "KL", "w", 0, Language::kLine},
    {"\033", "X", "w3", 0, Language::kLine},
    {"\033", "k", "w38", 0, Language::kLine},
    {"\033", "W", "nnnnnnnn", '\n', Language::kPage},

    {"\033", "\007", "nn"},  // how the drawer opens
    {"\033", "\014", "", '\n'},
    {"\033", "@", "", '\n'},  // resets the printer, which drops an unfinished line
    {"\033", "01245<FHLOPSimv\016\017", ""},
    {"\033", "JKde=", "n", '\n'},
    {"\033", " !%-3ACINQRTUVW_ahlrstuwxyz{", "n"},
    {"\033", "$\\", "nn", '\t'},
    {"\033", "cf", "nn"},
    {"\033", "p", "nnn"},  // opens the drawer
    {"\033", "7", "nnn"},
    {"\033", "YZ", "w"},
    {"\033", "(", "nw"},
    {"\033", "B", "nn"},  // beeps
    {"\033", "D", "0"},
    {"\033", "b", "R"},
    {"\033", "&", "&"},
    {"\033*", "\000\001\002\003\004\005\006\007"sv, "w"},
    {"\033*r", "A", "P"},
    {"\033*r", "BR", ""},
    {"\033*r", "", "0"},
    {"\033*", "", "w3"},

    {"\033\006", "", ""},
    {"\033\034", "p", "nn"},
    {"\033\034", "q", "*ww8"},
    {"\033\035", "AR", "nn", '\t'},
    {"\033\035", "\003\007", "nnn"},
    {"\033\035", "\031", "nnnn"},
    {"\033\035", "#", "nnnnnnnn"},
    {"\033\035", "()", "nw"},
    {"\033\035", "S", "nwwn"},
    {"\033\035P", "\0022"sv, "n"},
    {"\033\035P", "\0033", "nnnnnnnn"},
    {"\033\035P", "\004\00545", "nn", '\n'},
    {"\033\035P", "", ""},
    {"\033\035xS", "\0000"sv, "nnn"},
    {"\033\035xS", "", "n"},
    {"\033\035x", "D", "w"},
    {"\033\035x", "", ""},
    {"\033\035y", "D", "nnw"},
    {"\033\035y", "S", "nn"},
    {"\033\035y", "", ""},
    {"\033\035", "", "n"},
    {"\033\036", "L", "nn"},
    {"\033\036", "", "n"},
    {"\033", "#'+,./689:;>EGM[]`gjkoq|}~", "?"},

    {"\034", "&.", ""},
    {"\034", "!-CW", "n"},
    {"\034", "?Sp", "nn"},
    {"\034", "2", "nn89"},
    {"\034", "(", "nw"},
    {"\034", "q", "*ww8"},
    {"\034g", "1", "nnnnnw"},
    {"\034g", "", "nnnnnnn"},

    {"\035", ":c", ""},
    {"\035", "LPW", "nn"},
    {"\035", "$\\", "nn", '\n'},
    {"\035", "^z", "nnn"},
    {"\035", "g", "nnnn"},
    {"\035", "(", "nw"},
    {"\035", "8", "nd"},
    {"\035", "*", "bb8"},
    {"\035", "Qv", "nnww"},
    {"\035C", "\0011", "nnnnnn"},
    {"\035C", "", "nn"},
    {"\035V", "\000\00101"sv, "", '\n'},
    {"\035V", "", "n", '\n'},
    {"\035k", "\000\001\002\003\004\005\006"sv, "0"},
    {"\035k", "", "b"},
    {"\035", "", "n"},

    {"\037", "$", "nn", '\n'},
    {"\037", "B", "", '\n'},
    {"\037", "T^", "nn"},
    {"\037", "(", "nw"},
    {"\037", "CEXrv", "n"},
    {"\037", "\001\002\003\n\r:@", ""},
};

constexpr size_t kLongest = 1 << 20;  // more than any picture; a longer one is noise on the line

bool is_text(char byte) { return static_cast<uint8_t>(byte) >= ' '; }

// Reads a number, the lowest byte first. Bytes that have not come yet count as 0.
uint64_t number(View bytes, size_t at, size_t count) {
    uint64_t value = 0;
    for (size_t i = std::min(at + count, bytes.size()); i > at; i--)
        value = value << 8 | static_cast<uint8_t>(bytes[i - 1]);
    return value;
}

size_t length_up_to(View end, View given) { return given.size() + !given.ends_with(end); }

// The length of letters that the till draws itself: the height, the first and the last letter, and
// then the width and the picture of each.
size_t length_of_letters(View given) {
    size_t length = 3;
    for (uint64_t i = number(given, 1, 1); i <= number(given, 2, 1) && length <= given.size(); i++)
        length += 1 + number(given, length, 1) * number(given, 0, 1);
    return length;
}

// The least length of what follows a command's name, judged by the part of it that has come
// (`given`).
size_t length_of(View form, View given) {
    size_t length = 0;
    uint64_t data = 1;
    for (const char sign : form) {
        const size_t factor = sign == 'b' ? 1 : sign == 'w' ? 2 : sign == 'd' ? 4 : 0;
        if (factor) {
            data *= number(given, length, factor);
            length += factor;
        } else if (sign == 'n') {
            length++;
        } else if (sign == '?') {
            return given.empty() || !is_text(given[0]) || given[0] == '0' || given[0] == '1';
        } else if (sign == '*') {
            length = 1;
            for (uint64_t i = number(given, 0, 1); i > 0 && length <= given.size(); i--)
                length += length_of(form.substr(1), given.substr(length));
            return length;
        } else if (sign == '0') {
            return length_up_to("\0"sv, given);
        } else if (sign == 'R') {
            return length_up_to("\036", given);
        } else if (sign == 'P') {
            return length_up_to("\033*rB", given);
        } else if (sign == '&') {
            return length_of_letters(given);
        } else {
            data *= sign - '0';
        }
    }
    const bool has_data = form.find_first_not_of('n') != View::npos;
    return length + (has_data && given.size() >= length ? data : 0);
}

bool is_spoken(const Command& command, Language language) {
    return command.language == Language::kAny || command.language == language;
}

// Null for what is no command.
const Command* find_command(View text, Language language) {
    const auto* const found = std::ranges::find_if(kCommands, [&](const Command& each) {
        const size_t end = each.begins.size();
        return is_spoken(each, language) && text.size() > end && text.starts_with(each.begins) &&
               (each.ends.empty() || each.ends.find(text[end]) != View::npos);
    });
    return found == std::end(kCommands) ? nullptr : found;
}

// Whether `text` may still become a command with a longer name.
bool is_begun(View text, Language language) {
    return std::ranges::any_of(kCommands, [&](const Command& each) {
        return is_spoken(each, language) && each.begins.starts_with(text);
    });
}

Language language_after(View command, Language language) {
    using enum Language;
    if (command.starts_with('\035')) return language == kLine ? kStandard : language;
    if (command.find_first_of("\006\007\034\035\036", 1) == 1) return kLine;
    if (command == "\033L" && language == kStandard) return kPage;
    if ((command == "\033S" || command == "\033@") && language == kPage) return kStandard;
    return language;
}

}  // namespace

char PrinterCommands::Take(char byte) {
    constexpr char kOpensDrawer = '\034';  // a whole command for printers of kLine
    if (command_.empty()) {
        length_ = 0;
        if (byte == kOpensDrawer && language_ == Language::kLine) return 0;
        if (byte == '\013' || byte == '\014') return '\n';
        if (!is_begun({&byte, 1}, language_))
            return is_text(byte) || "\t\r\n"sv.find(byte) != View::npos ? byte : 0;
    }
    command_ += byte;
    if (command_.size() < length_ || is_begun(command_, language_)) return 0;

    const Command* const found = find_command(command_, language_);
    const size_t name = found ? found->begins.size() + 1 : command_.size() - 1;
    length_ = name + (found ? length_of(found->form, View(command_).substr(name)) : 0);
    if (length_ > command_.size() && length_ <= kLongest) return 0;

    const bool is_text_again = length_ < command_.size();
    language_ = language_after(View(command_).substr(0, length_), language_);
    command_.clear();
    return is_text_again ? Take(byte) : found->becomes;
}

}  // namespace zn
