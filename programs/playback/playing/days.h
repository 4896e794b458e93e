// Asks the recorder what it has recorded, and keeps calendar, time panel and timeline on one day.
// Also keeps the flag "waiting for a timeline" of AppSts up to date.
#pragma once

#include <memory>

#include "services/packets/store_bodies.h"

namespace zn {

class PlbFrame;

class Days {
 public:
    // Where the cursor is once the timeline has come: on the first recording, or where it was.
    enum Cursor { kRewind, kKeepCursor };

    explicit Days(PlbFrame& frame) : frame_(frame) {}

    // begin() is for a recorder that is shown from now on, end() for one that no longer is. With
    // `on_first_day`, goes to the first recorded day as soon as that is known.
    void begin(bool on_first_day);
    void end();
    // Empties the timeline for as long as another console is in use.
    void forget();
    bool was_forgotten() const { return forgotten_; }

    // ---- Requests. Those with a result tell whether a timeline is on its way.
    bool ReqTmln(Cursor cursor);  // of the day that is shown
    void ReqRecDay(int year, int month);
    // Asks which days have recordings in the month of the shown day, and in that of the calendar.
    // Also asks for the period from the first recording to the last.
    void refresh_month();
    bool refresh_today();  // only if the shown day may have new recordings
    // Like refresh_today(), but for a search or the list of events: the console doesn't wait for
    // the timeline, and only the spans and that list change.
    bool catch_up();
    void go_to_today();
    bool go_to_date(utime time);  // does nothing for the day that is shown

    // ---- Their answers
    void take_timeline(PKB_TIMELINE_RSP timeline);
    void take_month(const PKB_REC_DAY_RSP& days);
    void take_period(const PKB_REC_PERIOD_RSP& period);

    // The last answer; null before the first, and after end() or forget().
    std::shared_ptr<const PKB_TIMELINE_RSP> timeline() const { return timeline_; }
    // Whether the day that is shown is the last one with recordings, or the first.
    bool is_outermost(bool forward) const;
    bool has_more(bool forward) const;  // any recordings on later days, or on earlier ones
    void fill_events() const;
    void show_period() const;

 private:
    bool may_have_grown() const;
    bool ask_for_timeline();
    void drop_timeline();

    PlbFrame& frame_;
    std::shared_ptr<const PKB_TIMELINE_RSP> timeline_;
    int awaited_ = 0;  // timelines that are on their way; only the last one counts
    Cursor cursor_ = kRewind;
    PKB_REC_PERIOD_RSP period_{};
    bool seeks_first_day_ = false, forgotten_ = false;
};

}  // namespace zn
