// How each user has arranged the cameras of each recorder: "dispinfo.xml" of the watch console.
#pragma once

#include <array>
#include <string>

#include "media/base/models.h"

namespace zn {

struct tagUSER_DISP_INFO {
    static constexpr int16_t kNoCamera = -1;

    tagUSER_DISP_INFO() { cams.fill(kNoCamera); }

    std::u16string id;  // the user; case does not matter
    uint16_t div = 0, page = 0;
    int32_t subpage = 0;
    std::array<int16_t, 64> cams;  // the camera in each slot of `page`
};

// Every call reads the file, and every change writes it. Results are 1 and 0.
class DispInfo {
 public:
    explicit DispInfo(const char16_t* file = nullptr);

    // Fills in the stored layout of the user `layout.id`; 0 when there is none.
    int LoadDispInfo(const ipkey& key, tagUSER_DISP_INFO& layout) const;
    // Adds the recorder and the user where they are new, and replaces the layout.
    int SaveDispInfo(const ipkey& key, const tagUSER_DISP_INFO& layout);

 private:
    const std::u16string file_;
};

}  // namespace zn
