// The elements that describe a control of a panel.
#pragma once

#include "gui/res/elements/res_wrap.h"

namespace zn {

// The drawing of one part of a control. The id names the part.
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

    // Numbers from the vocabulary. An unknown type is 0. The style has the bits for child and
    // visible unless the skin says "false", and the bits of each word that is "true".
    uint32_t GetCtrlType() const;
    uint32_t GetStyle() const;
    uint32_t GetExtendStyle() const;
};

}  // namespace zn
