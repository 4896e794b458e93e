// Tells what was recorded when, without opening the database: any program may ask while the
// recorder records. Each question goes to one storage by its folder ("D:\ZNB"), or to all that the
// recorder's list of drives has in use. No file stays open between two questions.
//
// Times are UTC. Without a folder or list, and with a range of no length, the answer is "nothing".
#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/types.h"
#include "media/records/drive_allocation.h"
#include "store/blockdb/formats.h"
#include "store/blockdb/timeline/recorded_spans.h"

namespace zn {

// A channel's spans that overlap the range, in order, with up to three more on each side, so that
// a view can be moved before it asks again. The caller frees them with ZNBDELETEA. The result for
// one storage is 0, kStoreBadArgument, kStoreCannotOpen, or kStoreShortRead when the timeline has
// no span. For a list of drives it is always 0, and `items` is null when there are no spans.
uint32_t GetTimelineInfo(uint32_t channel, const char16_t* storage, utime from, utime to,
                         uint32_t& count, tagEXTTLItem** items);
uint32_t GetTimelineInfo(uint32_t channel, const DB_ALLOC_ITEM* drives, utime from, utime to,
                         uint32_t& count, tagEXTTLItem** items);
void ZNBDELETEA(tagEXTTLItem* items);

// The days of a month with recordings of any channel. Bit 0 stands for the day that begins at
// `from` and ends when the clock shows that time again. A null zone is the system's.
uint32_t GetRecDay(const DB_ALLOC_ITEM* drives, utime from, utime to,
                   const TIME_ZONE_INFORMATION* zone);

// The parts of `recorded` that reach into the range and that none of the storages has.
// `first_times` has the time of each table's oldest recording. Ignores what the timelines list
// before that time, because a long timeline keeps spans for a while after their files were deleted.
std::vector<RecordedSpan> GetMissingSpans(uint32_t channel,
                                          const std::vector<std::u16string>& storages,
                                          const std::map<uint32_t, utime>& first_times,
                                          std::vector<RecordedSpan> recorded, utime from, utime to);

// The first and the last recorded moment. Without recordings, `first` is now and `last` is 0. When
// no drive is in use, both are 0.
void GetRecordedPeriod(const char16_t* storage, utime& first, utime& last);
void GetRecordedPeriod(const DB_ALLOC_ITEM* drives, utime& first, utime& last);

// 1 when one of the channels (a bit each) recorded anything in the range.
int IsDbDataExist(const DB_ALLOC_ITEM* drives, uint64_t channels, utime from, utime to);

// ---- Only for programs outside the suite
void ZNBDELETE(tagEXTTLItem* item);  // a single one

// Compares two pointers to items by their starts, as qsort asks for it. -1 without an item.
int iSortProc(const void* a, const void* b);

// 1 when a whole span of the channel lies inside the range.
int IsRecDay(uint32_t channel, const char16_t* storage, utime from, utime to);
int IsRecDay(uint32_t channel, const DB_ALLOC_ITEM* drives, utime from, utime to);
// As GetRecDay, for one channel on one storage, added to `days`. Always returns 0.
int IsRecDay(uint32_t channel, const char16_t* storage, utime from, utime to, uint32_t& days,
             const TIME_ZONE_INFORMATION* zone);

// Mends timelines that a crash left half written. Leaves a storage alone while a recorder uses it.
int CheckCrashTimeline(const char16_t* storage);
int CheckCrashTimeline(const DB_ALLOC_ITEM* drives);

// Refreshes the backups from which CheckCrashTimeline mends.
void CpyTimelineBakFile(const char16_t* storage);
void CpyTimelineBakFile(const DB_ALLOC_ITEM* drives);

}  // namespace zn
