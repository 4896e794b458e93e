// A time of day in 24 hours, with a spin for the field that last had the focus.
#pragma once

#include "gui/controls/masked/number_picker.h"

namespace zn {

struct tagNMTime {
    NMHDR hdr{};
    int hour = 0, minute = 0, second = 0;
    bool left_field = false;  // the focus has left the field, perhaps only for the next one
    bool back = false;        // the time was stepped back
};

class TimePicker : public NumberPicker {
 public:
    // Comes on Enter, on a step, and when the focus leaves a field in which the user has typed.
    static constexpr int32_t kChanged = -98;

    TimePicker() : NumberPicker(kCtrlTimePicker) {}

    void SetTime(int hour, int minute, int second);
    void SetTime(utime time);  // its local time of day
    // With the style "nosecond" the second is 0.
    void GetTime(int& hour, int& minute, int& second) const;
    // Replaces the local time of day in `time` and keeps the date. But a `time` in the year 0, such
    // as 0, is only a time of day: its date means nothing and may change.
    void GetTime(utime& time) const;
    // Does nothing: the fields take only digits, so a 12-hour time could not say whether it is AM
    // or PM.
    void SetTimeFormat(const char16_t* /*pattern*/) {}

    void OnInit(InitEvent* event) override;
    void OnSize(SizeEvent* event) override;
    int OnNotify(NotifyEvent* event) override;

 private:
    Limits limits_of(int field) const override { return {0, field == 0 ? 23 : 59, 2}; }
    void confirm() override { tell(false); }
    void stay_in_given_hour(utime& time) const;
    void tell(bool left_field, bool back = false);
    void stepped(bool back) override { tell(false, back); }
    void OnEditNotify(int item, uint32_t code) override;

    utime given_ = 0;
    int last_field_ = 0;
    bool typed_ = false;
};

}  // namespace zn
