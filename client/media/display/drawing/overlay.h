// The icons and texts over a camera's picture: what they say and where they stand is worked out
// first, then they are drawn.
#pragma once

#include <array>

#include "client/media/display/drawing/outlined_text.h"
#include "client/media/display/model/camera_view.h"
#include "common/drawing/images.h"
#include "common/time/time_format.h"
#include "platform/drawing/picture.h"

namespace zn {

class Overlay {
 public:
    struct Text {
        std::u16string text;
        RECT rect;
        bool centred = false;
        bool boxed = false;  // on black
        COLORREF colour = 0xFFFFFF;
    };
    struct Icon {
        int type;
        POINT at;
    };
    struct Plan {
        int size = 0;  // 0 to 2, by the cell's width
        std::vector<Icon> icons;
        std::vector<Text> texts;
    };

    Overlay();
    ~Overlay();
    Overlay(const Overlay&) = delete;
    Overlay& operator=(const Overlay&) = delete;

    bool set_strip(int size, HIMG strip, SIZE icon);  // sizes count from 1 here
    void cut_icon(int type, int place);
    void set_date_format(const char16_t* format) { times_.date = format ? format : u""; }
    void set_time_format(const char16_t* format);
    void set_letter(uint32_t record_type, char16_t letter) { letters_[record_type] = letter; }
    void show_watermarks(int32_t process, bool on) { watermarks_[process] = on; }

    Plan plan(const CamView& view, const ViewPicture& picture, const RECT& cell,
              int division) const;
    void draw(HDC dc, const Plan& plan);

 private:
    class Planner;
    struct Size {
        platform::HFONT font;
        SIZE icon{};
        std::shared_ptr<platform::Picture> strip;
        std::map<int, std::shared_ptr<platform::Picture>> icons;
    };

    std::array<Size, 3> sizes_;
    OutlinedText writer_;
    TimeFormat times_;
    std::map<uint32_t, char16_t> letters_;
    std::map<int32_t, bool> watermarks_;
};

}  // namespace zn
