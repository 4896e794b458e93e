#include "gui/res/elements/builder.h"

#include "gui/res/elements.h"
#include "gui/res/ids.h"
#include "gui/res/vocabulary.h"

namespace zn {
namespace {

constexpr ResType kFile{};

// What an element of this name becomes below a parent of this kind.
struct Kind {
    ResType parent;
    const char16_t* name;
    ResType type;
    ResWrap* (*make)();
};

template <class Element>
constexpr Kind kind(ResType parent, const char16_t* name) {
    return {parent, name, Element::kType, []() -> ResWrap* { return new Element; }};
}

constexpr Kind kKinds[] = {
    kind<ResStrTbl>(kFile, u"string_table"),
    kind<ResString>(kResStrTbl, u"string"),
    kind<ResElement<kResFrmTbl>>(kFile, u"frame_table"),
    kind<ResFrame>(kResFrmTbl, u"frame"),
    kind<ResStatusbar>(kResFrame, u"statusbar"),
    kind<ResStatusbarItem>(kResStatusbar, u"statusbar_item"),
    kind<ResDockSplit>(kResFrame, u"dock_split"),
    kind<ResDock>(kResDockSplit, u"dock"),
    kind<ResSplit>(kResDock, u"split"),
    kind<ResSplit>(kResSplit, u"split"),
    kind<ResInner>(kResSplit, u"inner"),
    kind<ResPanel>(kResFrame, u"panel"),
    kind<ResElement<kResPnlTbl>>(kFile, u"panel_table"),
    kind<ResPanel>(kResPnlTbl, u"panel"),
    kind<ResPanel>(kResPanel, u"panel"),
    kind<ResRszGroup>(kResPanel, u"rsz_group"),
    kind<ResMsgIcon>(kResPanel, u"icon"),
    kind<ResCtrlGroup>(kResPanel, u"group"),
    kind<ResTabOrder>(kResPanel, u"taborder"),
    kind<ResGroupBox>(kResPanel, u"groupbox"),
    kind<ResControl>(kResPanel, u"control"),
    kind<ResChildDrawing>(kResControl, u"child_drawing"),
    kind<ResPolygon>(kResControl, u"polygon"),
    kind<ResParam>(kResControl, u"param"),
    kind<ResElement<kResMenuTbl>>(kFile, u"menu_table"),
    kind<ResMenu>(kResMenuTbl, u"menu"),
    kind<ResMenuItem>(kResMenu, u"menu_item"),
    kind<ResMenuItem>(kResMenuItem, u"menu_item"),
    kind<ResElement<kResAccelTbl>>(kFile, u"accel_table"),
    kind<ResAccel>(kResAccelTbl, u"accel"),
    kind<ResAccelItem>(kResAccel, u"accel_item"),
    kind<ResElement<kResFontTbl>>(kFile, u"font_table"),
    kind<ResFont>(kResFontTbl, u"font"),
    kind<ResFontSet>(kResFontTbl, u"fontset"),
    kind<ResFontItem>(kResFontSet, u"font_item"),
    kind<ResFontResTbl>(kFile, u"font_res_table"),
    kind<ResFontRes>(kResFontResTbl, u"font_res"),
    kind<ResElement<kResCapbarTbl>>(kFile, u"capbar_table"),
    kind<ResCapbar>(kResCapbarTbl, u"capbar"),
    kind<ResElement<kResClrTbl>>(kFile, u"color_table"),
    kind<ResColor>(kResClrTbl, u"color"),
    kind<ResElement<kResGradTbl>>(kFile, u"grad_table"),
    kind<ResGradation>(kResGradTbl, u"grad"),
    kind<ResElement<kResPatternTbl>>(kFile, u"pattern_table"),
    kind<ResPattern>(kResPatternTbl, u"pattern"),
    kind<ResElement<kResImgTbl>>(kFile, u"image_table"),
    kind<ResImage>(kResImgTbl, u"image"),
    kind<ResImage>(kResImgTbl, u"rszimage"),
    kind<ResElement<kResImgListTbl>>(kFile, u"imagelist_table"),
    kind<ResImgList>(kResImgListTbl, u"imagelist"),
    kind<ResElement<kResIconTbl>>(kFile, u"icon_table"),
    kind<ResIcon>(kResIconTbl, u"icon"),
    kind<ResElement<kResCursorTbl>>(kFile, u"cursor_table"),
    kind<ResCursor>(kResCursorTbl, u"cursor"),
    kind<ResElement<kResDrTbl>>(kFile, u"drawing_table"),
    kind<ResDrawing>(kResDrTbl, u"drawing"),
    kind<ResDrawingItem>(kResDrawing, u"drawing_item"),
};

std::u16string with_line_feeds(std::u16string text) {
    for (size_t at = 0; (at = text.find(u"\\r\\n", at)) != text.npos;)
        text.replace(at, 4, 1, u'\n');
    return text;
}

}  // namespace

void ResBuilder::add_table_names() {
    for (const Kind& kind : kKinds) {
        const tagRES_ID row[] = {{kind.name, kind.type}, {}};
        if (kind.parent == kFile) AddTableIdMapping(row);
    }
}

std::unique_ptr<ResWrap> ResBuilder::build_table(res::Node node) const {
    return build(kFile, node);
}

std::unique_ptr<ResWrap> ResBuilder::build(ResType parent, res::Node& node) const {
    for (const Kind& kind : kKinds) {
        if (kind.parent != parent || !res::same_word(kind.name, node.name.c_str())) continue;
        std::unique_ptr<ResWrap> element(kind.make());
        element->type_ = kind.type;
        element->attributes_ = std::move(node.attributes);
        complete(*element, node.name);
        for (res::Node& child : node.children) {
            if (auto built = build(kind.type, child))
                element->children_.push_back(std::move(built));
        }
        Id(element->GetId(), element.get());
        return element;
    }
    return nullptr;
}

void ResBuilder::complete(ResWrap& element, const std::u16string& name) const {
    const auto put_in = [&](const std::u16string& folder) {
        const char16_t* const path = element.text(u"path");
        element.attributes_.set(u"path", folder + (path ? path : u""));
    };
    switch (element.type_) {
        case kResString:
            if (const char16_t* value = element.text(u"value"))
                element.attributes_.set(u"value", with_line_feeds(value));
            break;
        case kResFontRes:
            put_in(language_folder);
            break;
        case kResImage:
            static_cast<ResImage&>(element).resizable_ = res::same_word(name.c_str(), u"rszimage");
            [[fallthrough]];
        case kResPattern:
        case kResImgList:
        case kResIcon:
        case kResCursor:
            put_in(image_folder);
            break;
        default:
            break;
    }
}

}  // namespace zn
