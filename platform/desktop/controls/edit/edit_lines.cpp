#include "platform/desktop/controls/edit/edit_lines.h"

#include <algorithm>

namespace platform {
namespace {

constexpr char16_t kDot[] = u"\u25CF";

EditLines::Line line_of_text(std::u16string_view text, int start, const EditLines::Manner& manner) {
    EditLines::Line line{std::u16string(text), {}};
    for (char16_t& unit : line.shown) unit = std::max(unit, u' ');
    if (manner.hidden) {
        // The secret itself never goes to the fonts, which remember what they have measured.
        std::vector<int> starts;
        for (int i = 0; i < std::ssize(text); ++i) {
            if ((text[i] & 0xFC00) != 0xDC00 || i == 0) starts.push_back(i);
        }
        line.shown.assign(starts.size(), kDot[0]);
        starts.push_back(static_cast<int>(text.size()));
        line.stops = caret_stops(manner.font, line.shown);
        for (CaretStop& stop : line.stops) stop.index = starts[stop.index];
    } else {
        line.stops = caret_stops(manner.font, line.shown);
    }
    for (CaretStop& stop : line.stops) stop.index += start;
    return line;
}

}  // namespace

int EditLines::Line::x_of(int index) const {
    const auto stop = std::ranges::lower_bound(stops, index, {}, &CaretStop::index);
    return stop == stops.end() ? width() : stop->x;
}

int EditLines::Line::index_at(int x) const {
    return std::ranges::min(stops, {}, [x](const CaretStop& stop) { return std::abs(stop.x - x); })
        .index;
}

void EditLines::lay_out(std::u16string_view text, const Manner& manner) {
    lines_.clear();
    for (size_t start = 0; start <= text.size();) {
        const size_t end = manner.several
                               ? std::min(text.find_first_of(u"\r\n", start), text.size())
                               : text.size();
        size_t length = end - start;
        if (manner.wrap_width > 0)
            length = fitting_length(manner.font, text.substr(start, length), manner.wrap_width);
        lines_.push_back(line_of_text(text.substr(start, length), static_cast<int>(start), manner));
        start += length;
        if (start == end) start += text.substr(end, 2) == u"\r\n" ? 2 : 1;
    }
}

int EditLines::line_of(int index) const {
    const auto behind = std::ranges::upper_bound(lines_, index, {}, &Line::start);
    return std::max(0, static_cast<int>(behind - lines_.begin()) - 1);
}

int EditLines::widest() const {
    return std::ranges::max_element(lines_, {}, &Line::width)->width();
}

int EditLines::neighbour(int index, int direction) const {
    for (int line = line_of(index); line >= 0 && line < count(); line += direction) {
        const std::vector<CaretStop>& stops = lines_[line].stops;
        if (direction > 0) {
            const auto next = std::ranges::upper_bound(stops, index, {}, &CaretStop::index);
            if (next != stops.end()) return next->index;
        } else {
            const auto same = std::ranges::lower_bound(stops, index, {}, &CaretStop::index);
            if (same != stops.begin()) return std::prev(same)->index;
        }
    }
    return index;
}

int EditLines::place_in(int line, int index) const {
    return line_of(index) == line ? index : neighbour(index, -1);
}

}  // namespace platform
