// The texts that the console shows of a job.
#pragma once

#include <array>
#include <string>

#include "programs/backup/jobs/bak_job.h"

namespace zn {

// The recorder's formats, as they apply to all times that the console shows.
struct BakTimeFormat {
    std::u16string date, time;  // empty until the recorder has told them

    std::u16string pattern() const;  // "" for the suite's own form
    std::u16string text_of(utime time) const;
    std::u16string text_of(utime from, utime to) const;
};

// The first five columns of the list: kind, start, recordings, format, repetition.
std::array<std::u16string, 5> row_texts(const BakJob& job, const BakTimeFormat& format);
std::u16string detail_text(const BakJob& job, const BakTimeFormat& format);
// What is copied: the names of the cameras, as in "Door, Yard", and the range of time.
std::u16string copied_text(const BakJob& job, const BakTimeFormat& format);

}  // namespace zn
