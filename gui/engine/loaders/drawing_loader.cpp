// Turns the skin's drawings, colours and strips of images into the items of a Drawing.
#include "common/text/zn_string.h"
#include "gui/engine/core/messages.h"
#include "gui/engine/drawings/caches.h"
#include "gui/engine/loaders/loaders.h"
#include "gui/engine/vocabulary/control_types.h"
#include "gui/res/res_mgr.h"
#include "gui/res/vocabulary.h"

namespace zn {
namespace {

bool has_prefix(const char16_t* name, std::u16string_view prefix) {
    return name && std::u16string_view(name).starts_with(prefix);
}

RszMarks marks_of(const std::array<uint32_t, 4>& points) {
    RszMarks marks;
    std::copy(points.begin(), points.end(), marks.begin());
    return marks;
}

// A guide of one pixel lies between the frames of a strip.
void add_image(Drawing& drawing, uint32_t key, const ResImage& image, int frame) {
    const RECT first = image.GetSrcRect();
    const RECT part = moved(first, {frame * (width_of(first) + 1), 0});
    if (image.IsRszImg()) {
        drawing.AddRszImage(key, image.GetFilePath(), &part, marks_of(image.GetHorzPoint()),
                            marks_of(image.GetVertPoint()));
    } else {
        drawing.AddImage(key, image.GetFilePath(), &part);
    }
}

// The prefix of a name says in which tables it stands.
void add_item(Drawing& drawing, uint32_t key, const char16_t* name, int frame) {
    const ResMgr& skin = res_mgr();
    if (!key) return;
    if (has_prefix(name, u"IDL_")) {
        if (const ResColor* colour = skin.GetColor(name)) drawing.AddColor(key, colour->GetColor());
    } else if (has_prefix(name, u"IDG_")) {
        if (const ResGradation* fade = skin.GetGradation(name))
            drawing.AddGradation(key, fade->GetColor()[0], fade->GetColor()[1], fade->GetDirect());
    } else if (has_prefix(name, u"IDT_")) {
        if (const ResPattern* pattern = skin.GetPattern(name))
            drawing.AddPattern(key, pattern->GetFilePath(), CRect(pattern->GetSrcRect()));
    } else if (has_prefix(name, u"IDB_")) {
        if (const ResImage* image = skin.GetImage(name)) add_image(drawing, key, *image, frame);
    }
}

// The drawing id of a later frame in a strip that begins with `first`; 0 after the last.
uint32_t key_of_frame(ZnStringW first, int frame) {
    constexpr const char16_t* kStates[] = {u"", u"_PRESSED", u"_DISABLED", u"_HOVER"};
    constexpr int kStateCount = std::size(kStates);
    constexpr const char16_t* kStrips[] = {u"IDDRI_BTN", u"IDDRI_BTN_ICON", u"IDDRI_BTN_DEF",
                                           u"IDDRI_CSL_BTN", u"IDDRI_TAB"};
    first.upper();
    ZnStringW name;
    if (first == u"IDDRI_PIC") {
        name.format(u"IDDRI_PIC_STS_%d", frame);
    } else if (first == u"IDDRI_BTN_STATE0") {
        name.format(u"IDDRI_BTN_STATE%d%s", frame / kStateCount, kStates[frame % kStateCount]);
    } else if (frame < kStateCount &&
               (has_prefix(first, u"IDDRI_TAB_ICON") ||
                std::find(kStrips, std::end(kStrips), first) != std::end(kStrips))) {
        name = first + kStates[frame];
    }
    return GetDrId(name);
}

void add_strip(Drawing& drawing, const char16_t* drawing_id, const char16_t* name, int frames) {
    AddDrawingItem(&drawing, drawing_id, name);
    for (int frame = 1; frame < frames; ++frame) {
        const uint32_t key = key_of_frame(drawing_id, frame);
        if (!key) break;
        add_item(drawing, key, name, frame);
    }
}

const char16_t* usual_item(uint32_t window_type) {
    switch (window_type) {
        case 0:
            return nullptr;
        case kCtrlLabel:
            return u"IDDRI_LBL_TCOLOR";
        case kCtrlPicture:
            return u"IDDRI_PIC";
        case kCtrlButton:
            return u"IDDRI_BTN";
        case kCtrlCheck:
        case kCtrlRadio:
            return u"IDDRI_BTN_STATE0";
        default:
            return u"IDDRI_BKGND";
    }
}

}  // namespace

void AddDrawingItem(Drawing* drawing, const char16_t* drawing_id, const char16_t* name) {
    if (drawing) add_item(*drawing, GetDrId(drawing_id), name, 0);
}

Drawing* MakeDrawing(const char16_t* name, uint32_t type, uint32_t window_type) {
    const uint32_t id = Id(name);
    if (!id) return nullptr;
    const bool is_element = has_prefix(name, u"IDDR_");
    // Uses the library's drawing only if it has the wanted type, because windows look up their
    // drawings by type.
    Drawing* const known = is_element ? drawing_lib().GetDrawing(id) : nullptr;
    if (known && known->GetType() == type) return known;

    auto drawing = std::make_unique<Drawing>(id, type);
    if (type == kDrawOwn && !is_element) {
        const ResImage* const image = res_mgr().GetImage(name);
        add_strip(*drawing, usual_item(window_type), name, image ? image->GetState() : 1);
    } else if (const ResDrawing* const element = res_mgr().GetDrawing(name)) {
        for (const ResDrawingItem* item : element->GetChildDrItemList())
            add_strip(*drawing, item->GetId(), item->GetRefId(), item->GetState());
    }
    return drawing.release();
}

}  // namespace zn
