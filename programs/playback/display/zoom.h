// The arithmetic of the digital zoom. A picture is enlarged by `scale`. Of the enlarged picture,
// the part that begins at `offset` and has the size `view` is shown in the middle of the control.
#pragma once

#include "common/types.h"
#include "platform/geometry.h"

namespace zn {

class Zoom {
 public:
    struct Factors {
        float x = 1, y = 1;
    };
    struct Scene {
        // `control` is the size of the control's largest part that has the picture's shape.
        SIZE picture, control;
        RECT shown;  // where the picture lies in the control now
    };

    void fit(const Scene& scene);
    // Shows the picture larger by half its own size each time. Once it has filled the control, it
    // gets its own size again.
    void enlarge(const Scene& scene);
    // What the picture shows at this point of the control stays there.
    void zoom_in(const Scene& scene, POINT at);
    void zoom_out(const Scene& scene, POINT at);
    void pan(const Scene& scene, POINT from, POINT to);

    Factors scale() const { return scale_; }
    POINT offset() const { return offset_; }
    SIZE view() const { return view_; }

 private:
    void keep_point(const Scene& scene, POINT at, Factors before);
    void fill_view(const Scene& scene, SIZE view);
    void keep_inside(SIZE picture);

    Factors scale_, base_;  // while scale_ is base_, the whole picture is shown
    POINT offset_{};
    SIZE view_{};
    bool fills_control_ = false;
};

}  // namespace zn
