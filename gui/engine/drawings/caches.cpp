/*
 * Counts the users of a drawing in the drawing itself, while images are counted by shared pointers
 * of which the library keeps weak copies. use_drawing() ties both ends of a drawing's count to the
 * life of one shared pointer.
 */
#include "gui/engine/drawings/caches.h"

#include "common/text/zn_string.h"

namespace zn {

int DrawingLib::AddDrawing(Drawing* drawing) {
    if (!drawing) return 0;
    ++drawing->users_;
    // emplace() keeps an existing entry, so a second drawing with the same id is counted but not
    // found by id.
    return drawings_.emplace(drawing->GetId(), drawing).second;
}

int DrawingLib::RemDrawing(Drawing* drawing) {
    if (!drawing) return 0;
    if (--drawing->users_ > 0) return 1;
    // The entry may belong to another drawing with this id, which must stay.
    if (GetDrawing(drawing->GetId()) == drawing) drawings_.erase(drawing->GetId());
    delete drawing;
    return 1;
}

Drawing* DrawingLib::GetDrawing(uint32_t id) const {
    const auto found = drawings_.find(id);
    return found == drawings_.end() ? nullptr : found->second;
}

// Never destroyed: static objects may hold drawings.
DrawingLib& drawing_lib() {
    static auto& lib = *new DrawingLib;
    return lib;
}

DrawingUse use_drawing(Drawing* drawing) {
    if (!drawing) return nullptr;
    drawing_lib().AddDrawing(drawing);
    return DrawingUse(drawing, [](Drawing* used) { drawing_lib().RemDrawing(used); });
}

SharedImg ImgLib::GetImg(const char16_t* path) {
    if (!path || !*path) return nullptr;
    ZnStringW key(path);
    key.lower();
    std::weak_ptr<Image>& entry = images_[key.str()];
    // An expired entry, or one whose load failed, tests as null here, so the file is loaded again.
    if (SharedImg loaded = entry.lock()) return loaded;
    const SharedImg image(LoadImg(path), DestroyImg);
    entry = image;
    return image;
}

ImgLib& img_lib() {
    static ImgLib lib;
    return lib;
}

}  // namespace zn
