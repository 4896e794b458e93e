// The elements that describe menus, accelerators and caption bars.
#pragma once

#include "gui/res/elements/res_wrap.h"

namespace zn {

// The item's id is its command. An item with items of its own is a sub-menu; one with the
// name "-------" is a separator.
class ResMenuItem : public ResElement<kResMenuItem> {
 public:
    const char16_t* GetName() const { return text(u"name"); }
    const char16_t* GetStyle() const { return text(u"style"); }
    ResList<ResMenuItem> GetChileMenuItemList() const { return list<ResMenuItem>(); }
};

class ResMenu : public ResElement<kResMenu> {
 public:
    const char16_t* GetName() const { return text(u"name"); }
    ResList<ResMenuItem> GetChileMenuItemList() const { return list<ResMenuItem>(); }
};

class ResAccelItem : public ResElement<kResAccelItem> {
 public:
    const char16_t* GetCmd() const { return text(u"cmd"); }
    uint32_t GetKey() const { return text(u"key") ? *text(u"key") : 0; }
    uint8_t GetVirt() const;  // 1, with 4 for shift, 8 for ctrl and 0x10 for alt
};

class ResAccel : public ResElement<kResAccel> {
 public:
    ResList<ResAccelItem> GetChildAccelItemList() const { return list<ResAccelItem>(); }
};

class ResCapbar : public ResElement<kResCapbar> {
 public:
    int GetHeight() const { return integer(u"height"); }
    int IsTitleTextCenter() const { return boolean(u"titletextcenter"); }
    ResRule GetTitleImgRsz() const { return rule(u"titleimg"); }
    ResRule GetSubtitleImgRsz() const { return rule(u"subtitleimg"); }
    ResRcRule GetIconRsz() const { return placement(u"iconrsz"); }
    ResRcRule GetTitleRsz() const { return placement(u"titlersz"); }
    ResRcRule GetSubtitleRsz() const { return placement(u"subtitlersz"); }
    ResRcRule GetMinBtnRsz() const { return placement(u"minbtnrsz"); }
    ResRcRule GetMaxBtnRsz() const { return placement(u"maxbtnrsz"); }
    ResRcRule GetCloseBtnRsz() const { return placement(u"clsbtnrsz"); }
};

}  // namespace zn
