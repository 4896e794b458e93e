// Calendar, time panel and timeline always show the same day. This is what they share. The
// timeline's is the one that counts, for in the others the user picks the next one.
#pragma once

#include "common/types.h"

namespace zn {

class MarkedDays;
struct PKB_REC_DAY_RSP;

utime midnight_of(utime time);  // of its local day
inline bool same_day(utime a, utime b) { return midnight_of(a) == midnight_of(b); }

utime shown_day();  // its midnight; 0 without a timeline
// Gives the date to those of the three that are there, and asks for nothing.
void show_day(utime time);
// The user has picked it: its timeline is asked for, and the recorded days of another month.
void choose_day(utime time);

// Whether the user may choose another time. A step or go-to that is under way does not keep him
// from it: it is over at once, and he would lose the keyboard's focus with each.
bool may_move();

void mark_recorded_days(MarkedDays& calendar, const PKB_REC_DAY_RSP& month);

}  // namespace zn
