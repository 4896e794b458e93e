// The elements that describe texts and fonts.
#pragma once

#include "gui/res/elements/res_wrap.h"

namespace zn {

// The value has a line feed where the file has the four characters \r\n.
class ResString : public ResElement<kResString> {
 public:
    const char16_t* GetValue() const { return text(u"value"); }
};

class ResStrTbl : public ResElement<kResStrTbl> {
 public:
    const char16_t* GetLang() const { return text(u"lang"); }
    const char16_t* GetSubLang() const { return text(u"sublang"); }
};

class ResFont : public ResElement<kResFont> {
 public:
    const char16_t* GetFaceName() const { return text(u"name"); }
    int GetHeight() const { return integer(u"height"); }
    int GetWidth() const { return integer(u"width"); }
    int GetBold() const { return flag(u"bold"); }
    int GetItalic() const { return flag(u"italic"); }
    int GetUnderLine() const { return flag(u"underline"); }
    int GetStrikeOut() const { return flag(u"strikeout"); }
};

// The font for one part of a control. The id names the part.
class ResFontItem : public ResElement<kResFontItem> {
 public:
    const char16_t* GetRefId() const { return text(u"refid"); }
};

class ResFontSet : public ResElement<kResFontSet> {
 public:
    ResList<ResFontItem> GetChildFontItemList() const { return list<ResFontItem>(); }
};

// A font file. In the skin file, its path is relative to the folder of the languages; GetFilePath()
// returns it whole.
class ResFontRes : public ResElement<kResFontRes> {
 public:
    const char16_t* GetFilePath() const { return text(u"path"); }
};

class ResFontResTbl : public ResElement<kResFontResTbl> {
 public:
    ResList<ResFontRes> GetChildFontResList() const { return list<ResFontRes>(); }
};

}  // namespace zn
