// The elements that divide a frame among its panels.
#pragma once

#include "gui/res/elements/res_wrap.h"

namespace zn {

// What docks, splits and their parts share.
template <ResType type>
class ResDockPart : public ResElement<type> {
 public:
    // Width and height are both the first number of "size"; a second one is ignored.
    ResSzRule GetPanelSize() const {
        ResSzRule rule;
        Str2ResSzRule(this->text(u"size"), &rule);
        return {rule.width, rule.width};
    }
    int GetSplitter() const { return this->flag(u"splitter"); }
    SIZE GetMinSize() const { return this->size(u"min"); }
    SIZE GetMaxSize() const { return this->size(u"max"); }
};

class ResInner : public ResDockPart<kResInner> {
 public:
    const char16_t* GetPanelId() const { return text(u"panel"); }
    int GetSplitRule() const { return GetSplitter(); }
};

class ResSplit : public ResDockPart<kResSplit> {
 public:
    ResList<ResSplit> GetChildSplitList() const { return list<ResSplit>(); }
    ResList<ResInner> GetChildInnerList() const { return list<ResInner>(); }
    int GetSep() const { return is(u"sep", u"horz"); }
};

class ResDock : public ResDockPart<kResDock> {
 public:
    const char16_t* GetPanelId() const { return text(u"panel"); }
    ResList<ResSplit> GetChildSplitList() const { return list<ResSplit>(); }
    uint32_t GetSide() const;  // bits of ResDockSide
};

class ResDockSplit : public ResElement<kResDockSplit> {
 public:
    int GetTrackingEffect() const { return boolean(u"tracking_eff"); }
    uint32_t GetSplitSize() const { return number(u"splitsize"); }
    RECT GetOffset() const { return rectangle(u"offset"); }
    ResList<ResDock> GetChildDockList() const { return list<ResDock>(); }
};

}  // namespace zn
