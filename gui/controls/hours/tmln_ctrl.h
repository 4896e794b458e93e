// The timeline: one whole local day, a row of recorded spans for each camera, a bar at the time
// that is shown, a marked range and bookmarks. Its setters never notify.
#pragma once

#include "gui/controls/hours/hour_ctrl.h"
#include "gui/controls/hours/recorded_day.h"
#include "media/records/camera_count.h"

namespace zn {

struct tagNMTmln {
    NMHDR hdr{};
    int row = 0, flag = 0;
    utime start = 0, end = 0;  // a single time is in both
};

class TmlnCtrl : public HourCtrl {
 public:
    // The user has released the bar, or moved it with an arrow key. `flag` is 1 for the Left arrow
    // key.
    static constexpr int32_t kBarSet = -98;
    static constexpr int32_t kBarDragged = -97;  // pressed or moved
    static constexpr int32_t kRangeSet = -96;    // equal times: it was cleared
    static constexpr int32_t kCamToggled = -95;  // the row, and whether it is selected now
    static constexpr int32_t kAllToggled = -94;  // whether all are selected now
    static constexpr int kMaxCams = kMostCameras;

    TmlnCtrl();  // shows today

    // New rows are enabled and selected. A disabled one cannot be clicked.
    void SetCamCount(int count);
    int GetCamCount() const { return count_of(cams_); }
    int SetCamName(int row, const char16_t* name) { return set_row_name(row, name); }
    int SetCamEnable(int row, int enable);
    int SetCamSel(int row, int selected);
    int IsCamSel(int row) const;

    // Shows the day in which `time` lies. Bar and range keep their time of day. When the day
    // changes, the spans are removed.
    void SetDate(utime time);
    utime GetDate() const { return day_.start(); }
    utime GetDayEnd() const { return day_.last(); }  // its last millisecond

    // Adds a span, cut to the day; the types are those of recorded_day.h. 0 for a bad row or type,
    // or an end before the start.
    int AddRec(int row, utime start, utime end, int type);
    void RemAllRecs();
    // The first and last time at which the rows whose bits are set have video; sound doesn't count.
    // Return 0 when these rows have no video.
    int GetFirstTime(uint64_t rows, utime& time) const;
    int GetLastTime(uint64_t rows, utime& time) const;

    // Kept within the day, and ignored while the user drags the bar.
    void SetThumbBar(utime time);
    int GetThumbBar(utime& time) const;  // 0 without the style "thumbbar"
    // Equal times mean no range. GetThumbRange then gives the time of the bar as start and end.
    void SetThumbRange(utime start, utime end);
    int GetThumbRange(utime& start, utime& end) const;  // 0 without the style "thumbrange"

    void AddBmk(utime time);
    void RemAllBmks();

    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    // "bar <time>", "range <time> <time>" when there is one, and for each row
    // "<name> <on|off|disabled> <number of spans>".
    std::u16string Describe() const override;

 private:
    struct Cam {
        bool enabled = true, selected = true;
    };
    struct Range {
        utime anchor = 0, other = 0;  // in either order
        utime start() const { return std::min(anchor, other); }
        utime end() const { return std::max(anchor, other); }
        bool empty() const { return anchor == other; }
    };
    enum class Drag { kBar, kRange, kButton };

    void lay_out() override;
    void drag_lost() override;
    void paint(HDC dc, const Drawing& drawing) override;
    void paint_body(HDC dc, const Drawing& drawing) override;
    void paint_over_ruler(HDC dc, const Drawing& drawing) override;
    void paint_name(HDC dc, const Drawing& drawing, int row) override;
    void paint_corner(HDC dc, const Drawing& drawing) override;
    int hour_label(int column) const override;
    void paint_spans(HDC dc, const Drawing& drawing) const;
    void paint_range(HDC dc, const Drawing& drawing) const;

    int x_of(utime time) const;
    utime time_at(int x) const;
    void move_bar(utime time);
    bool begin_range(const MouseEvent& event);
    void click(HourGrid::Hit button);
    void tell(tagNMTmln record) { SendNotify(&record.hdr); }
    void tell(int32_t code, utime start, utime end) {
        tell({{nullptr, 0, code}, 0, 0, start, end});
    }

    RecordedDay day_;
    bool spans_await_paint_ = false;
    std::vector<Cam> cams_;
    utime bar_ = 0;
    Range range_, range_before_drag_;
    std::vector<utime> bookmarks_;
    Drag drag_ = Drag::kBar;
    HourGrid::Hit pressed_;
};

}  // namespace zn
