// The elements that describe frames and panels, and how a panel groups its controls.
#pragma once

#include "gui/res/elements/controls.h"
#include "gui/res/elements/docks.h"

namespace zn {

// A row or column of controls that are laid out together.
class ResRszGroup : public ResElement<kResRszGroup> {
 public:
    // The vector owns its strings, so it can outlive the element.
    std::vector<std::u16string> GetRszIdList() const { return words(u"refid"); }
    ResRcRule GetRszRule() const { return placement(u"rsz"); }
    uint32_t GetInterval() const { return number(u"interval"); }
    uint32_t GetItemSize() const { return number(u"itemsize"); }
    // A yes-or-no answer, not the alignment itself: it tells whether `align` is "horz".
    int GetAlign() const { return is(u"align", u"horz"); }
};

// Holds ids only. Unlike ResRszGroup, it has no placement, interval or item size.
class ResCtrlGroup : public ResElement<kResCtrlGroup> {
 public:
    std::vector<std::u16string> GetRefId() const { return words(u"refid"); }
};

// Has the same shape as ResCtrlGroup, but is an element type of its own, so a panel lists the two
// separately.
class ResTabOrder : public ResElement<kResTabOrder> {
 public:
    std::vector<std::u16string> GetRefId() const { return words(u"refid"); }
};

// Has attributes but no list of children: the panel lists its controls beside its group boxes, not
// below them.
class ResGroupBox : public ResElement<kResGroupBox> {
 public:
    ResRcRule GetRszRule() const { return placement(u"rsz"); }
    const char16_t* GetCaption() const { return text(u"caption"); }
    const char16_t* GetDrId() const { return text(u"drid"); }
    const char16_t* GetFontId() const { return text(u"font"); }
};

class ResMsgIcon : public ResElement<kResMsgIcon> {
 public:
    // One id, where the GetRefId() of ResCtrlGroup and ResTabOrder gives a list.
    const char16_t* GetRefId() const { return text(u"refid"); }
};

// What frames and panels share.
template <ResType type>
class ResWindow : public ResElement<type> {
 public:
    // The `this->` is needed here and below: the base class depends on the template parameter, so
    // the compiler does not look into it for a plain `text`. ResPanel and ResFrame have a fixed
    // base and do without.
    const char16_t* GetDrId() const { return this->text(u"drid"); }
    const char16_t* GetFontId() const { return this->text(u"font"); }
    const char16_t* GetTitleId() const { return this->text(u"title"); }
    const char16_t* GetSubTitleId() const { return this->text(u"subtitle"); }
    const char16_t* GetCapbarId() const { return this->text(u"capbar"); }
    const char16_t* GetCapbarDrId() const { return this->text(u"capbar_drid"); }
    const char16_t* GetAccelId() const { return this->text(u"accel"); }
    const char16_t* GetBrdDrId() const { return this->text(u"brd_drid"); }
    RECT GetBrdRect() const { return this->rectangle(u"brd_rc"); }
};

class ResPanel : public ResWindow<kResPanel> {
 public:
    const char16_t* GetScrlDrId() const { return text(u"scrl_drid"); }
    // ResMgr enters these in its index at every depth for a panel that lies directly in a table.
    // For a panel of a frame, it enters only that panel's own controls, not those of the panels
    // inside.
    ResList<ResControl> GetChildCtrlList() const { return list<ResControl>(); }
    ResList<ResRszGroup> GetChildRszGroupList() const { return list<ResRszGroup>(); }
    ResList<ResMsgIcon> GetChildMsgIconList() const { return list<ResMsgIcon>(); }
    // Panels nest, so code that walks them has to recurse. An inner panel can be found by id
    // through ResMgr only if all panels around it have ids too.
    ResList<ResPanel> GetChildPanelList() const { return list<ResPanel>(); }
    ResList<ResCtrlGroup> GetChildCtrlGroupList() const { return list<ResCtrlGroup>(); }
    ResList<ResTabOrder> GetChildTabOrderList() const { return list<ResTabOrder>(); }
    ResList<ResGroupBox> GetChildGroupBoxList() const { return list<ResGroupBox>(); }
    // Gives 0, and leaves `rule` alone, when the panel has no placement.
    int GetRsz(ResRcRule& rule) const;
    // The window styles of "minimize", "popup" and "appwnd".
    uint32_t GetStyle() const;
};

class ResStatusbarItem : public ResElement<kResStatusbarItem> {
 public:
    // Refers to a panel by its id; the item does not contain the panel.
    const char16_t* GetPanelId() const { return text(u"panel"); }
    ResRule GetStatusbarRule() const { return rule(u"size"); }
};

class ResStatusbar : public ResElement<kResStatusbar> {
 public:
    uint32_t GetHeight() const { return number(u"height"); }
    const char16_t* GetDrId() const { return text(u"drid"); }
    // Gives the items of this bar, not further status bars.
    ResList<ResStatusbarItem> GetChildStatusbarList() const { return list<ResStatusbarItem>(); }
};

class ResFrame : public ResWindow<kResFrame> {
 public:
    // Returns the placement itself, so unlike ResPanel::GetRsz() it has no separate result that
    // tells the caller whether there is one.
    ResRcRule GetRsz() const { return placement(u"rsz"); }
    const char16_t* GetDefFontId() const { return text(u"def_font"); }
    const char16_t* GetMenuId() const { return text(u"menu"); }
    SIZE GetMinSize() const { return size(u"min"); }
    SIZE GetMaxSize() const { return size(u"max"); }
    const char16_t* GetToolTipFont() const { return text(u"tooltip_font"); }
    const char16_t* GetToolTipDrId() const { return text(u"tooltip_drid"); }
    ResList<ResDockSplit> GetChildDockSplitList() const { return list<ResDockSplit>(); }
    // ResMgr indexes these after the contents of all tables, so a panel that lies directly in a
    // table wins over one with the same id here.
    ResList<ResPanel> GetChildPanelList() const { return list<ResPanel>(); }
    const ResStatusbar* GetStatusbar() const;  // the first one, or null
};

}  // namespace zn
