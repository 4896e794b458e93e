// What the windows of a program share: drawings, and the images that they are cut from. Each lives
// exactly as long as somebody uses it. For the GUI thread.
#pragma once

#include <string>

#include "gui/engine/drawings/drawing.h"

namespace zn {

class DrawingLib {
 public:
    // Counts one more user of the drawing. 1 when no drawing of its id was known yet: GetDrawing
    // then finds this one.
    int AddDrawing(Drawing* drawing);
    // Takes one user away. The drawing is deleted with the last one.
    int RemDrawing(Drawing* drawing);
    Drawing* GetDrawing(uint32_t id) const;

 private:
    std::map<uint32_t, Drawing*> drawings_;
};
DrawingLib& drawing_lib();

// One use of a drawing. The drawing is deleted with its last use.
using DrawingUse = std::shared_ptr<Drawing>;
DrawingUse use_drawing(Drawing* drawing);

class ImgLib {
 public:
    // The same image for a path in whatever case; null when the file cannot be read.
    SharedImg GetImg(const char16_t* path);

 private:
    std::map<std::u16string, std::weak_ptr<Image>> images_;
};
ImgLib& img_lib();

}  // namespace zn
