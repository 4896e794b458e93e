// Named moments in the recordings of each recorder, for the playback console.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/time/utime.h"
#include "media/base/models.h"

namespace zn {

inline constexpr char16_t kBookmarkFile[] = u"bmklist.xml";

struct Bookmark {
    std::u16string name;
    utime time = 0;

    bool operator==(const Bookmark&) const = default;
};

// Results are 1 and 0.
class Bmk {
 public:
    void SetCurKey(uint32_t ipv4, uint32_t port);
    // Call this when the port of the recorder `key` has changed. The recorder keeps its bookmarks,
    // and stays the current one if it was.
    void SetPort(ipkey key, uint32_t port);

    // The bookmarks of the current recorder, in the order of their times.
    const std::vector<Bookmark>& GetBmks() const;
    int AddBmk(const char16_t* name, utime time);  // 0 without a current recorder
    int RemBmk(int index);

    // A file that cannot be read is not lost: it is kept with ".bad" added to its name.
    int LoadFromFile(const char16_t* file, int remove_all);
    int SaveToFile(const char16_t* file) const;

 private:
    void add(const ipkey& key, Bookmark bookmark);

    ipkey current_;
    std::map<ipkey, std::vector<Bookmark>> bookmarks_;
};

// The program's store.
int CreateBmk();  // 0 when there is one already
Bmk* GetBmk();    // null while there is none
void DestroyBmk();

}  // namespace zn
