#include "client/media/display/drawing/overlay.h"

#include "client/media/display/display.h"
#include "platform/drawing/drawing.h"
#include "platform/text/format.h"

namespace zn {
namespace {

using namespace platform;

constexpr int kFontPixels[] = {11, 15, 21};
constexpr int kMediumFromWidth = 300, kLargeFromWidth = 600;
constexpr int kInset = 3;
constexpr int kGap = 5;  // between the title and the time at its right
constexpr int kNamesAboveWidth = 110, kNamesBelowDivision = 64;
constexpr COLORREF kBlack = 0;

// Of several record types the first in these lists is shown.
constexpr uint32_t kLetterOrder[] = {kRecInstant,     kRecAlarm,  kRecAtm,      kRecPos,
                                     kRecObjectWatch, kRecMotion, kRecPrealarm, kRecContinuous};
constexpr struct {
    uint32_t bits;
    int icon;
} kRecordIcons[] = {
    {kRecInstant, 6},     {kRecVideoLoss, 8}, {kRecAlarm, 2},    {kRecPos | kRecAtm, 5},
    {kRecObjectWatch, 4}, {kRecMotion, 3},    {kRecPrealarm, 7}, {kRecContinuous, 1},
};
constexpr int kNotRecordingIcon = 0, kOtherIcon = 8;

// 0 for a camera of no type.
int record_icon(const CamView& view) {
    const int group = view.type & kCameraPlain ? 100
                      : view.type & kCameraPtz ? 200
                      : view.type & kCameraIp  ? 300
                                               : 0;
    if (!group) return 0;
    for (const auto& [bits, icon] : kRecordIcons) {
        if (view.record_type & bits) return group + icon;
    }
    return group + (view.record_type ? kOtherIcon : kNotRecordingIcon);
}

}  // namespace

// Lays out one cell.
class Overlay::Planner {
 public:
    Planner(const Overlay& overlay, const CamView& view, const RECT& cell, Plan& plan)
        : overlay_(overlay),
          view_(view),
          size_(overlay.sizes_[plan.size]),
          plan_(plan),
          cell_width_(width_of(cell)),
          inner_(inflated(cell, -kInset, -kInset)),
          line_(font_metrics(size_.font).tmHeight + 2) {}

    void icons() {
        const int corner = view_.live ? record_icon(view_) : MdDisp::kIconPlayback;
        if (corner && has_corner_icon()) plan_.icons.push_back({corner, {inner_.left, inner_.top}});
        const int top = inner_.bottom - size_.icon.cy;
        if (view_.state & kCameraMarked && shows(kOsdMarkedIcon)) {
            plan_.icons.push_back({MdDisp::kIconMarked, {inner_.left, top - line_}});
        }
        if (view_.heard && shows(kOsdSoundIcon)) {
            plan_.icons.push_back({MdDisp::kIconSound, {inner_.right - size_.icon.cx, top}});
        }
    }

    void title(utime time, int division) {
        const std::u16string tag =
            shows(kOsdChannel) ? format(u"[C%02d]", view_.key.camera + 1) : u"";
        const bool has_room =
            !view_.live || (cell_width_ > kNamesAboveWidth && division < kNamesBelowDivision);
        std::u16string title = tag, right;
        if (shows(kOsdName) && has_room && !view_.name.empty()) title += u" " + view_.name;
        if (!view_.live && shows(kOsdTime) && time != 0) add_time(time, tag, title, right);

        RECT rect = line_at(inner_.top);
        if (has_corner_icon()) rect.left += size_.icon.cx + 2;
        if (!right.empty()) rect.right -= width(right) + kGap;
        add({title, rect});
        add({right, {rect.right + kGap, rect.top, inner_.right, rect.bottom}});
    }

    void caption() {
        RECT rect = line_at(inner_.top + line_);
        rect.right -= size_.icon.cx + 2;
        if (shows(kOsdCaption)) add({view_.caption, rect});
    }

    void pos_lines() {
        int top = inner_.bottom - 2 * line_;
        for (auto line = view_.pos_lines.rbegin();
             line != view_.pos_lines.rend() && top >= inner_.top + line_; ++line, top -= line_) {
            add({*line, inflated(line_at(top), -size_.icon.cx, 0)});
        }
    }

    void record_letter() {
        for (const uint32_t type : kLetterOrder) {
            if (!shows(kOsdRecordLetter) || !(view_.record_type & type)) continue;
            const char16_t letter = overlay_.letters_.at(type);
            if (letter) add({std::u16string(u"Rec: ") + letter, bottom_line()});
            return;
        }
    }

    void marks(const ViewPicture& picture) {
        const RECT middle = line_at((inner_.top + inner_.bottom - line_) / 2);
        if (view_.buffering) {
            const std::u16string text = u"...buffering...";
            const RECT rect = inflated(middle, (width(text) - width_of(middle)) / 2, 0);
            add({.text = text, .rect = rect, .centred = true, .boxed = true});
        }
        const auto wanted = overlay_.watermarks_.find(view_.key.process);
        if (!shows(kOsdWatermark) || wanted == overlay_.watermarks_.end() || !wanted->second)
            return;
        if (picture.watermarked)
            add({.text = u"Watermarked", .rect = bottom_line(), .centred = true});
        if (picture.damaged)
            add({.text = u"Damaged", .rect = middle, .centred = true, .colour = look::kDamaged});
    }

 private:
    // As the cell narrows, first the name is cut short, then the date is left out, and at last the
    // whole name.
    void add_time(utime time, const std::u16string& tag, std::u16string& title,
                  std::u16string& right) const {
        const TimeFormat& times = overlay_.times_;
        const std::u16string clock =
            time_as(time, times.time.empty() ? u" HH:mm:ss.ms" : times.time);
        const std::u16string both = times.date_of(time) + u" " + clock;
        // Measures the time with a 4 for every digit: otherwise the layout would jump as the digits
        // change.
        const int room = cell_width_ - size_.icon.cx - 2;
        if (width(title + u" ") + widest(both) + 2 * kInset <= room) {
            // The mark keeps the time in order after a name that runs from right to left.
            title += u"\u200E " + both;
            return;
        }
        const int left = room - width(tag + u" ...");
        right = widest(both) <= left ? both : clock;
        if (right == clock && widest(clock) + 7 > left) title = tag;
    }

    int widest(std::u16string time) const {
        for (char16_t& c : time) {
            if (c >= u'0' && c <= u'9') c = u'4';
        }
        return width(time);
    }

    bool shows(uint32_t flag) const { return view_.osd & flag; }
    bool has_corner_icon() const { return shows(view_.live ? kOsdRecordIcon : kOsdPlaybackIcon); }
    int width(const std::u16string& text) const { return text_width(size_.font, text) + 2; }
    RECT line_at(int top) const { return {inner_.left, top, inner_.right, top + line_}; }
    RECT bottom_line() const { return line_at(inner_.bottom - line_); }
    void add(Text text) {
        if (!text.text.empty() && !is_empty(text.rect)) plan_.texts.push_back(std::move(text));
    }

    const Overlay& overlay_;
    const CamView& view_;
    const Size& size_;
    Plan& plan_;
    const int cell_width_;
    const RECT inner_;
    const int line_;  // the height of a line with its outline
};

Overlay::Overlay()
    : letters_{{kRecContinuous, u'C'},  {kRecMotion, u'M'},  {kRecAlarm, u'A'},
               {kRecInstant, u'I'},     {kRecPos, u'$'},     {kRecAtm, u'$'},
               {kRecObjectWatch, u'O'}, {kRecPrealarm, u'P'}} {
    for (size_t i = 0; i < sizes_.size(); ++i)
        sizes_[i].font = create_font(u"Inter", kFontPixels[i]);
}

Overlay::~Overlay() {
    for (const Size& size : sizes_) DeleteObject(size.font);
}

bool Overlay::set_strip(int size, HIMG strip, SIZE icon) {
    if (size < MdDisp::kIconSmall || size > MdDisp::kIconLarge) return false;
    const Picture* picture = GetImgPicture(strip);
    sizes_[size - 1].strip = picture ? picture->copy(picture->bounds()) : nullptr;
    sizes_[size - 1].icon = icon;
    return true;
}

void Overlay::cut_icon(int type, int place) {
    for (Size& size : sizes_) {
        if (size.strip)
            size.icons[type] = size.strip->copy(CRect({place * size.icon.cx, 0}, size.icon));
    }
}

void Overlay::set_time_format(const char16_t* format) {
    times_.time = with_milliseconds(format ? format : u"");
}

Overlay::Plan Overlay::plan(const CamView& view, const ViewPicture& picture, const RECT& cell,
                            int division) const {
    Plan plan;
    if (view.state & (kCameraCovert | kCameraOff)) return plan;
    plan.size = (width_of(cell) >= kMediumFromWidth) + (width_of(cell) >= kLargeFromWidth);
    Planner planner(*this, view, cell, plan);
    planner.icons();
    planner.title(picture.time, division);
    planner.caption();
    planner.pos_lines();
    planner.record_letter();
    planner.marks(picture);
    return plan;
}

void Overlay::draw(HDC dc, const Plan& plan) {
    const Size& size = sizes_[plan.size];
    for (const Icon& icon : plan.icons) {
        const auto found = size.icons.find(icon.type);
        if (found == size.icons.end() || !found->second) continue;
        const RECT whole = found->second->bounds();
        draw_picture(dc, moved(whole, icon.at), *found->second, whole);
    }
    for (const Text& text : plan.texts) {
        if (text.boxed) fill_rect(dc, inflated(text.rect, 30, 2), kBlack);
        writer_.draw(dc, size.font, text.text, text.rect, text.colour, text.centred);
    }
}

}  // namespace zn
