// What calendar, time panel and timeline share: all three show the same day. While the user picks
// another day in the calendar or the time panel, the timeline's day still counts.
#pragma once

#include "common/types.h"

namespace zn {

class MarkedDays;
struct PKB_REC_DAY_RSP;

utime midnight_of(utime time);  // of its local day
inline bool same_day(utime a, utime b) { return midnight_of(a) == midnight_of(b); }

utime shown_day();  // its midnight; 0 without a timeline
// Shows the day in calendar, time panel and timeline, where they exist. Asks the recorder for
// nothing.
void show_day(utime time);
// For a day that the user has picked: shows it and asks for its timeline and, in another month, for
// the days with recordings.
void choose_day(utime time);

// Whether the user may choose another time. He may do so during a step or a go-to: it is over at
// once, and if the controls were disabled for it, they would lose the keyboard's focus each time.
bool may_move();

void mark_recorded_days(MarkedDays& calendar, const PKB_REC_DAY_RSP& month);

}  // namespace zn
