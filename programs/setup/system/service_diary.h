// Notes on the care of this PC and its recorder: who has done what, and when. They lie beside the
// console, in "as\AsDiary.xml".
#pragma once

#include <string>
#include <vector>

#include "common/time/utime.h"

namespace zn {

struct DiaryItem {
    utime date = 0;
    std::u16string name, desc;

    bool operator==(const DiaryItem&) const = default;
};

class ServiceDiary {
 public:
    // Replaces all notes by those of the file. A file that cannot be read is kept aside, and a new
    // one begins.
    bool Load();
    bool Save() const;

    void Add(DiaryItem item) { items_.push_back(std::move(item)); }
    // An index outside the list changes nothing.
    void Replace(int index, DiaryItem item);
    void Delete(int index);
    const std::vector<DiaryItem>& GetItems() const { return items_; }

 private:
    std::vector<DiaryItem> items_;
};

}  // namespace zn
