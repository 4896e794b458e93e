// What all elements of a skin share. An element keeps its attributes and owns its children; its
// class only says how they are read. Nothing changes once a table is built.
//
// An attribute that is absent or empty reads as null when it is a text, and as 0 when it is a
// number. Texts and children live as long as their table.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "common/types.h"
#include "gui/res/node.h"
#include "gui/res/rules.h"

namespace zn {

// Tables and their elements.
enum ResType : uint32_t {
    kResStrTbl = 1,
    kResString = 2,
    kResFrmTbl = 3,
    kResFrame = 4,
    kResDockSplit = 5,
    kResDock = 6,
    kResSplit = 7,
    kResInner = 8,
    kResPnlTbl = 9,
    kResPanel = 10,
    kResControl = 11,
    kResRszGroup = 12,
    kResMsgIcon = 13,
    kResCtrlGroup = 14,
    kResTabOrder = 15,
    kResGroupBox = 16,
    kResChildDrawing = 17,
    kResPolygon = 18,
    kResMenuTbl = 19,
    kResMenu = 20,
    kResMenuItem = 21,
    kResAccelTbl = 22,
    kResAccel = 23,
    kResAccelItem = 24,
    kResFontTbl = 25,
    kResFont = 26,
    kResFontSet = 27,
    kResFontItem = 28,
    kResFontResTbl = 29,
    kResFontRes = 30,
    kResCapbarTbl = 31,
    kResCapbar = 32,
    kResClrTbl = 33,
    kResColor = 34,
    kResGradTbl = 35,
    kResGradation = 36,
    kResPatternTbl = 37,
    kResPattern = 38,
    kResImgTbl = 39,
    kResImage = 40,
    kResRszImage = 41,
    kResImgListTbl = 42,
    kResImgList = 43,
    kResIconTbl = 44,
    kResIcon = 45,
    kResCursorTbl = 46,
    kResCursor = 47,
    kResDrTbl = 48,
    kResDrawing = 49,
    kResDrawingItem = 50,
    kResStatusbar = 51,
    kResStatusbarItem = 52,
    kResParam = 53,
};

template <class Element>
using ResList = std::vector<const Element*>;

class ResWrap {
 public:
    virtual ~ResWrap();

    ResType GetResType() const { return type_; }
    const char16_t* GetId() const { return text(u"id"); }
    // Children of every kind, in the order of the file.
    const std::vector<std::unique_ptr<ResWrap>>& children() const { return children_; }
    // For tests that check a whole skin.
    const res::Attributes& attributes() const { return attributes_; }

 protected:
    template <class Element>
    ResList<Element> list() const {
        ResList<Element> found;
        for (const auto& child : children_) {
            if (child->type_ == Element::kType)
                found.push_back(static_cast<const Element*>(child.get()));
        }
        return found;
    }

    const char16_t* text(const char16_t* name) const { return attributes_[name]; }
    int is(const char16_t* name, const char16_t* word) const;
    int flag(const char16_t* name) const { return is(name, u"true"); }
    int boolean(const char16_t* name) const;  // 1 for any text but "false" and "0"
    int integer(const char16_t* name) const;
    uint32_t number(const char16_t* name) const;
    RECT rectangle(const char16_t* name) const;
    SIZE size(const char16_t* name) const;
    COLORREF colour(const char16_t* name) const;
    ResRule rule(const char16_t* name) const;
    ResRcRule placement(const char16_t* name) const;
    std::vector<std::u16string> words(const char16_t* name) const;

 private:
    friend class ResBuilder;

    ResType type_{};
    res::Attributes attributes_;
    std::vector<std::unique_ptr<ResWrap>> children_;
};

template <ResType type>
class ResElement : public ResWrap {
 public:
    static constexpr ResType kType = type;
};

// Null when the element is of another kind, or null.
template <class Element>
const Element* res_cast(const ResWrap* element) {
    return element && element->GetResType() == Element::kType ? static_cast<const Element*>(element)
                                                              : nullptr;
}

}  // namespace zn
