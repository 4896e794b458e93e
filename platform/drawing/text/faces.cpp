#include "platform/drawing/text/faces.h"

#include <unordered_map>
#include <utility>

#include "platform/drawing/inside/blend.h"

namespace platform {
namespace {

// Longer lines are handled in pieces, of which only those that can be seen are drawn.
constexpr size_t kLongestPiece = 256;
constexpr size_t kGenerationBytes = 2 << 20;
constexpr size_t kEntryBytes = 100;

// Remembers what was made lately. When the young generation is full, it becomes the old one. What
// was in the old one until then is forgotten, because nobody has asked for it since the last such
// change.
template <class Value>
class Memory {
 public:
    // `make` answers the value and its size in bytes.
    template <class Make>
    Value get(int face, std::u16string_view line, const Make& make) {
        std::u16string key = static_cast<char16_t>(face) + std::u16string(line);
        std::unique_lock held(lock_);
        if (const auto found = young_.find(key); found != young_.end()) return found->second.first;
        Entry entry;
        if (auto old = old_.extract(key)) {
            entry = std::move(old.mapped());
        } else {
            held.unlock();
            entry = make();
            held.lock();
        }
        bytes_ += entry.second + key.size() * sizeof(char16_t) + kEntryBytes;
        if (bytes_ > kGenerationBytes) {
            old_ = std::exchange(young_, {});
            bytes_ = 0;
        }
        young_[std::move(key)] = entry;
        return entry.first;
    }

 private:
    using Entry = std::pair<Value, size_t>;
    std::mutex lock_;  // guards all
    std::unordered_map<std::u16string, Entry> young_, old_;
    size_t bytes_ = 0;
};

int piece_width(int face, std::u16string_view piece) {
    static auto& widths = *new Memory<int>;
    return widths.get(face, piece, [&] {
        const PainterUse painter;
        return std::pair(painter ? painter->width(face, piece) : 0, size_t{0});
    });
}

std::shared_ptr<const Lettering> piece_lettering(int face, std::u16string_view piece) {
    static auto& letterings = *new Memory<std::shared_ptr<const Lettering>>;
    return letterings.get(face, piece, [&] {
        const PainterUse painter;
        auto made = std::make_shared<const Lettering>(painter ? painter->lettering(face, piece)
                                                              : Lettering());
        return std::pair(made, made->coverage.size());
    });
}

// Takes the first piece off the line, and cuts after a blank if there is one.
std::u16string_view take_piece(std::u16string_view& line) {
    size_t length = line.size();
    if (length > kLongestPiece) {
        const size_t blank = line.rfind(u' ', kLongestPiece - 1);
        const bool splits_pair = (line[kLongestPiece] & 0xFC00) == 0xDC00;
        length = blank != line.npos ? blank + 1 : kLongestPiece - splits_pair;
    }
    const std::u16string_view piece = line.substr(0, length);
    line.remove_prefix(length);
    return piece;
}

void stamp(const Context& context, POINT at, const Lettering& letters, Pixel pixel,
           const RECT& clip) {
    const RECT box = moved(letters.box, at);
    context.paint_rows(intersection(box, clip), [&](Pixel* row, int x, int y, int count) {
        const uint8_t* shares = &letters.coverage[(y - box.top) * width_of(box) + x - box.left];
        for (int i = 0; i < count; ++i) {
            if (shares[i]) blend(row[i], pixel, shares[i]);
        }
    });
}

}  // namespace

Face::Face(HFONT handle) {
    const auto font = find_object<Font>(handle);
    resolve(font ? *font : *find_object<Font>(default_font()));
}

void Face::resolve(Font& font) {
    std::call_once(font.resolved, [&] {
        const PainterUse painter;
        if (!painter) return;
        font.face = painter->face(font.description);
        font.metrics = painter->metrics(font.face);
    });
    number_ = font.face;
    metrics_ = font.metrics;
}

int Face::width(std::u16string_view line) const {
    int sum = 0;
    while (number_ >= 0 && !line.empty()) sum += piece_width(number_, take_piece(line));
    return sum;
}

std::vector<CaretStop> Face::caret_stops(std::u16string_view line) const {
    std::vector<CaretStop> stops{{0, 0}};
    const PainterUse painter;
    while (painter && number_ >= 0 && !line.empty()) {
        const CaretStop start = stops.back();
        const std::u16string_view piece = take_piece(line);
        const int length = static_cast<int>(piece.size());
        for (const CaretStop& stop : painter->caret_stops(number_, piece)) {
            if (stop.index > 0 && stop.index < length) {
                stops.push_back({start.index + stop.index, start.x + stop.x});
            }
        }
        stops.push_back({start.index + length, start.x + piece_width(number_, piece)});
    }
    return stops;
}

void Face::draw(const Context& context, POINT at, std::u16string_view line, COLORREF colour,
                const RECT& clip) const {
    const int reach = metrics_.tmHeight;  // how far letters may stand out of their line
    const RECT seen = intersection(clip, context.clip_box());
    if (is_empty(seen) || at.y - reach >= seen.bottom || at.y + 2 * reach <= seen.top) return;
    while (number_ >= 0 && !line.empty() && at.x - reach < seen.right) {
        const std::u16string_view piece = take_piece(line);
        const int advance = line.empty() ? 0 : piece_width(number_, piece);
        if (line.empty() || at.x + advance + reach > seen.left) {
            stamp(context, at, *piece_lettering(number_, piece), pixel_of(colour), seen);
        }
        at.x += advance;
    }
}

}  // namespace platform
