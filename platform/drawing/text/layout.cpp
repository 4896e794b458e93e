#include "platform/drawing/text/layout.h"

#include <algorithm>

namespace platform {
namespace {

using Text = std::u16string_view;

// An ellipsis and an invisible mark, which keeps the ellipsis at the end of text that runs from
// right to left, too.
constexpr char16_t kEllipsis[] = u"\u2026\u200F";
// The most characters that are measured to find out how many fit into a line. No line on a screen
// or a page has more. Without this limit, a long text would be measured whole for each of its
// lines.
constexpr size_t kMostInALine = 1024;

// The text without its prefixes; `marked` gets the place of the letter after the last prefix.
std::u16string without_prefixes(Text text, size_t& marked) {
    std::u16string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'&' && i + 1 < text.size() && text[++i] != u'&') marked = plain.size();
        plain += text[i];
    }
    return plain;
}

// The number of units at the start of the text that fit. Measures the text up to a stop instead of
// reading the stop's `x`, because text that runs from right to left begins with the greatest `x`.
size_t fitting_start(const Face& face, Text text, int width) {
    const std::vector<CaretStop> stops = face.caret_stops(text.substr(0, kMostInALine));
    const auto fits = [&](const CaretStop& stop) {
        return face.width(text.substr(0, stop.index)) <= width;
    };
    const auto behind = std::partition_point(stops.begin() + 1, stops.end(), fits);
    return std::prev(behind)->index;
}

size_t first_character(const Face& face, Text text) {
    const std::vector<CaretStop> stops = face.caret_stops(text.substr(0, kMostInALine));
    return stops.size() > 1 ? stops[1].index : 1;
}

Text without_last_blanks(Text text) { return text.substr(0, text.find_last_not_of(u' ') + 1); }

// The beginning of the line, as much as fits, and an ellipsis. With DT_PATH_ELLIPSIS, the last name
// of a path follows the ellipsis when there is room for it.
std::u16string shortened(const Face& face, Text line, uint32_t format, int width) {
    const size_t name = format & DT_PATH_ELLIPSIS ? line.rfind(u'\\') : line.npos;
    std::u16string end = kEllipsis;
    if (name != line.npos && face.width(end + std::u16string(line.substr(name))) <= width) {
        end += line.substr(name);
    }
    const size_t kept = fitting_start(face, line, width - face.width(end));
    return std::u16string(without_last_blanks(line.substr(0, kept))) + end;
}

TextLine with_tabs(const Face& face, Text text, int tab_width) {
    TextLine line;
    for (;;) {
        const size_t tab = text.find(u'\t');
        line.runs.push_back({line.width, std::u16string(text.substr(0, tab))});
        line.width += face.width(line.runs.back().text);
        if (tab == text.npos) return line;
        line.width += tab_width - line.width % tab_width;
        text.remove_prefix(tab + 1);
    }
}

// Where the line that begins at `start` ends, and where the next begins.
std::pair<size_t, size_t> line_at(const Face& face, Text text, size_t start, uint32_t format,
                                  int width) {
    const size_t end = std::min(text.find_first_of(u"\r\n", start), text.size());
    const Text line = text.substr(start, end - start);
    if ((format & DT_WORDBREAK) && width > 0) {
        const size_t fits = fitting_length(face, line, width);
        if (fits < line.size()) {
            return {start + without_last_blanks(line.substr(0, fits)).size(), start + fits};
        }
    }
    return {end, end + (text.substr(end, 2) == u"\r\n" ? 2 : 1)};
}

}  // namespace

size_t fitting_length(const Face& face, Text text, int width) {
    if (text.empty() || (text.size() <= kMostInALine && face.width(text) <= width))
        return text.size();
    const size_t fits = fitting_start(face, text, width);
    const size_t blank = text.rfind(u' ', fits);
    if (blank != text.npos) return std::min(text.find_first_not_of(u' ', blank), text.size());
    return fits > 0 ? fits : first_character(face, text);
}

std::vector<TextLine> lay_out(const Face& face, Text given, uint32_t format, int width,
                              int tab_width) {
    size_t marked = Text::npos;
    std::u16string text =
        format & DT_NOPREFIX ? std::u16string(given) : without_prefixes(given, marked);
    if (format & DT_HIDEPREFIX) marked = Text::npos;
    if (format & DT_SINGLELINE) format &= ~DT_WORDBREAK;
    for (char16_t& unit : text) {
        const bool breaks = (unit == u'\r' || unit == u'\n') && !(format & DT_SINGLELINE);
        if (unit < u' ' && !breaks && !(unit == u'\t' && (format & DT_EXPANDTABS))) unit = u' ';
    }
    const bool may_shorten = (format & (DT_END_ELLIPSIS | DT_WORD_ELLIPSIS | DT_PATH_ELLIPSIS)) &&
                             !((format & DT_CALCRECT) && width <= 0);
    tab_width = std::max(1, tab_width);

    std::vector<TextLine> lines;
    size_t start = 0;
    do {
        const auto [end, next] = line_at(face, text, start, format, width);
        const Text part = Text(text).substr(start, end - start);
        TextLine line = with_tabs(face, part, tab_width);
        if (may_shorten && line.width > width) {
            line = with_tabs(face, shortened(face, part, format, width), tab_width);
        } else if (marked >= start && marked < end) {
            line.marked_from = with_tabs(face, part.substr(0, marked - start), tab_width).width;
            line.marked_to = line.marked_from + face.width(part.substr(marked - start, 1));
        }
        lines.push_back(std::move(line));
        start = next;
    } while (start < text.size());
    return lines;
}

}  // namespace platform
