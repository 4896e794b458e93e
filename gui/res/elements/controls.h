// The elements that describe a control of a panel.
#pragma once

#include "gui/res/elements/res_wrap.h"

namespace zn {

// The drawing of one part of a control. GetId() names the part.
class ResChildDrawing : public ResElement<kResChildDrawing> {
 public:
    const char16_t* GetDrId() const { return text(u"drid"); }
    const char16_t* GetScrlDrId() const { return text(u"scrl_drid"); }
};

// The outline of one button, in a control that has several.
class ResPolygon : public ResElement<kResPolygon> {
 public:
    int GetIndex() const { return integer(u"index"); }
    const char16_t* GetToolTip() const { return text(u"tooltip"); }
    std::vector<POINT> GetRgnPoint() const;
};

class ResParam : public ResElement<kResParam> {
 public:
    const char16_t* GetParam(const char16_t* name) const { return name ? text(name) : nullptr; }
};

class ResControl : public ResElement<kResControl> {
 public:
    const char16_t* GetFontId() const { return text(u"font"); }
    const char16_t* GetFontSetId() const { return text(u"fontset"); }
    const char16_t* GetCaptionId() const { return text(u"caption"); }
    const char16_t* GetDrId() const { return text(u"drid"); }
    ResRcRule GetRsz() const { return placement(u"rsz"); }
    const char16_t* GetBrdDrId() const { return text(u"brd_drid"); }
    RECT GetBrdRect() const { return rectangle(u"brd_rc"); }
    const char16_t* GetScrlDrId() const { return text(u"scrl_drid"); }
    const char16_t* GetToolTip() const { return text(u"tooltip"); }
    ResList<ResChildDrawing> GetChildDrList() const { return list<ResChildDrawing>(); }
    ResList<ResPolygon> GetPolygonList() const { return list<ResPolygon>(); }
    ResList<ResParam> GetParamList() const { return list<ResParam>(); }

    // The skin gives the type as a word, and each style as an attribute that is "true" or "false".
    // vocabulary.h turns them into numbers; an unknown type is 0. The styles "child" and "visible"
    // count unless they are "false", all others only if they are "true".
    uint32_t GetCtrlType() const;
    uint32_t GetStyle() const;
    uint32_t GetExtendStyle() const;
};

}  // namespace zn
