// Turns the description of a media location into the source or storage behind it.
#pragma once

#include <vector>

#include "media/core/model/media.h"

namespace zn {

struct MdLoc {
    uint32_t flags = 0;  // MediaFlags
    ZnStringW name;
    ZnStringW desc;
    // Of a local location, the listen key of the recorder's stream server; of others a text:
    // address:port of a recorder, or what the source needs.
    union {
        int32_t key;
        char16_t text[260];
    } addr{.text = {}};
};

class MdFactory {
 public:
    // Makes a new object, which the caller owns. Returns 0 when nobody knows how to make one;
    // `media` then stays as it was, or becomes null when there is no location.
    int CreateMedia(const MdLoc* location, Media*& media) const;

    // Other libraries register a function that makes their own kinds of media. AddMdcCbFunc and
    // RemMdcCbFunc return 0 when nothing changed.
    using CreateCallback = int (*)(const MdLoc* location, Media*& media);
    static int AddMdcCbFunc(CreateCallback callback);

    // ---- Only for programs outside the suite
    int CreateMedia(int index, Media*& media) const { return CreateMedia(Loc(index), media); }
    static int RemMdcCbFunc(CreateCallback callback);
    static int IsExistMdcCbFunc(CreateCallback callback);
    static void RemAllMdcCbFunc();
    // Lists the default locations that share a flag with `mask`, and returns 1.
    int ScanMedia(uint32_t mask);
    int LocCount() const { return static_cast<int>(locations_.size()); }
    const MdLoc* Loc(int index) const;  // null outside the list
    // Would load media from an outside module. No module has any, so the result is always 0.
    int LoadInProc(const MdLoc*, Media*&) const { return 0; }

 private:
    std::vector<MdLoc> locations_;
};

}  // namespace zn
