// What the timelines of all storages say about one channel: spans of pictures and, apart from them,
// spans of sound, each in order of time.
#pragma once

#include <string>
#include <vector>

#include "store/blockdb/formats.h"

namespace zn {

class TimelineSet {
 public:
    // Reads the spans that reach into the local day of `time`, and all later ones, because after
    // the clock was set back some spans lie in the future. The time 0 stands for all spans.
    void LoadDay(const std::vector<std::u16string>& storages, uint32_t channel, utime time);
    void Clear();

    // The span that holds the time, or the nearest one in that direction. Null when there is none,
    // as in Next.
    const tagEXTTLItem* Find(utime time, bool forward, bool sound) const;
    // The next span after or before this one. A span of a single moment counts, because it holds a
    // picture.
    const tagEXTTLItem* Next(const tagEXTTLItem& item, bool forward, bool sound) const;
    // All spans that overlap the range.
    std::vector<tagEXTTLItem> CopyRange(utime from, utime to, bool sound) const;

 private:
    const std::vector<tagEXTTLItem>& list(bool sound) const { return sound ? sound_ : pictures_; }

    std::vector<tagEXTTLItem> pictures_, sound_;
};

}  // namespace zn
