// The inside of the display. Its operations lie in files by subject: display.cpp, pages.cpp,
// selection.cpp, assignment.cpp, attributes.cpp, pictures.cpp and painting.cpp.
#pragma once

#include <optional>

#include "client/media/display/display.h"
#include "client/media/display/drawing/deinterlacer.h"
#include "client/media/display/drawing/overlay.h"
#include "client/media/display/drawing/picture_scaler.h"
#include "client/media/display/model/page.h"
#include "common/sync/cs.h"

namespace zn {

class MdDispImpl {
 public:
    struct Zoom {
        int position;
        float scale_x, scale_y;
        POINT offset;
        SIZE size;
    };

    // Null for what is not there.
    DispPage* page(int index);
    DispPage* current() { return page(current_page); }
    CamView* view(const UCAMID& camera);
    CamView* view_at(int position);
    ViewPicture& picture_of(CamView& view, int position) const;
    ViewPicture* picture_at(int position);

    MdsMap shown_cameras();
    bool takes_slot(int index) const;
    void release(UCAMID& slot);
    template <class Choice>
    int empty_slots(int page, Choice chosen);
    template <class Edit>
    int edit_view(const UCAMID& camera, Edit edit);
    void deinterlace_full_view();

    std::optional<RECT> position_rect(int position);
    bool is_on_screen(int position);
    void redraw(int position);
    void redraw(const UCAMID& camera);
    void redraw_all();
    void paint(HDC dc);

    // These are called without the lock.
    bool send(MdDisp::EvtType kind, Param first = 0, Param second = 0);
    template <class Record>
    void send_record(MdDisp::EvtType kind, Record record) {
        send(kind, reinterpret_cast<Param>(&record));
    }
    void tell_shown_cameras(MdsMap before);
    void tell_selection(std::set<int> before, std::set<int> now);

    // Guards all that follows, and is held while drawing. Only the console's thread changes pages,
    // cameras and settings, so it may read them without the lock.
    Cs lock;

    platform::HWND event_window = nullptr;
    std::map<int, uint32_t> messages;

    int mode = MdDisp::kModeNone, last_mode = MdDisp::kModeNone;
    int32_t last_error = 0;
    int32_t local_process = 0;
    platform::HWND window = nullptr;
    RECT rect{};     // on the screen
    POINT origin{};  // the window's place on the screen when `window` or `rect` was last set

    std::deque<DispPage> pages;
    int current_page = -1;
    int most_pages = -1, default_division = -1, largest_division = -1;

    std::map<UCAMID, CamView> views;
    int type = MdDisp::kTypeNormal;
    int sequence_position = -1;
    std::pair<UCAMID, utime> last_in_sequence;

    bool logo = false, all_covert = false;
    int suppressed = 0;
    std::optional<Zoom> zoom;
    std::map<int, std::shared_ptr<platform::Picture>> images;
    Overlay overlay;
    Deinterlacer deinterlacer;

 private:
    bool draws() const { return mode == MdDisp::kModeOverlay || mode == MdDisp::kModeBlit; }
    RECT in_window(const RECT& on_screen) const {
        return platform::moved(on_screen, {-origin.x, -origin.y});
    }
    void draw_position(HDC dc, int position);
    void draw_image(HDC dc, const RECT& cell, int image);
    // Scales the picture, and returns where in its cell to draw it; nothing without a picture.
    std::optional<RECT> scale(int position, const ViewPicture& picture, const RECT& cell);

    PictureScaler scaler_;
};

}  // namespace zn
