// The elements from which windows are painted. In the skin file, paths are relative to the folder
// of the images; GetFilePath() returns them whole.
#pragma once

#include <array>

#include "gui/res/elements/res_wrap.h"

namespace zn {

class ResColor : public ResElement<kResColor> {
 public:
    COLORREF GetColor() const { return colour(u"rgb"); }
};

class ResGradation : public ResElement<kResGradation> {
 public:
    std::array<COLORREF, 2> GetColor() const;  // start and end
    uint32_t GetDirect() const;                // see Str2Direct
};

class ResPattern : public ResElement<kResPattern> {
 public:
    const char16_t* GetFilePath() const { return text(u"path"); }
    RECT GetSrcRect() const { return rectangle(u"src_rc"); }
    int GetFixBg() const { return flag(u"fix_bg"); }
};

// The file holds the pictures of all states side by side; the rectangle is the place of the first
// picture.
class ResImage : public ResElement<kResImage> {
 public:
    const char16_t* GetFilePath() const { return text(u"path"); }
    uint32_t GetState() const { return number(u"state"); }
    RECT GetSrcRect() const { return rectangle(u"src_rc"); }
    // Whether the image is an <rszimage> element in the skin file. Such an image stretches between
    // the points that the next two functions return.
    int IsRszImg() const { return resizable_; }
    std::array<uint32_t, 4> GetHorzPoint() const;
    std::array<uint32_t, 4> GetVertPoint() const;

 private:
    friend class ResBuilder;
    bool resizable_ = false;
};

class ResImgList : public ResElement<kResImgList> {
 public:
    const char16_t* GetFilePath() const { return text(u"path"); }
    SIZE GetImgSize() const { return size(u"size"); }
    uint32_t GetCount() const { return number(u"count"); }
    COLORREF GetMask() const { return colour(u"mask"); }
};

class ResIcon : public ResElement<kResIcon> {
 public:
    const char16_t* GetFilePath() const { return text(u"path"); }
    SIZE GetSrcSize() const { return size(u"size"); }
};

class ResCursor : public ResElement<kResCursor> {
 public:
    const char16_t* GetFilePath() const { return text(u"path"); }
};

// The id is a drawing id; `refid` names the colour, gradation, image or pattern to paint.
class ResDrawingItem : public ResElement<kResDrawingItem> {
 public:
    const char16_t* GetRefId() const { return text(u"refid"); }
    uint32_t GetState() const { return number(u"state"); }
};

class ResDrawing : public ResElement<kResDrawing> {
 public:
    ResList<ResDrawingItem> GetChildDrItemList() const { return list<ResDrawingItem>(); }
};

}  // namespace zn
