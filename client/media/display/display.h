// The display of many cameras in one window. The console builds pages and assigns cameras to them,
// media processes hand in pictures, and window messages tell the console when pages, slots or the
// selection change.
//
// A page has 64 slots, known by their index. Its division says how many are on the screen at once,
// and its sub-page which: with division 16, sub-page 1 shows the slots 16 to 31. A position is a
// place on the screen. Operations without a page mean the current one. Results are 1 and 0, and -1
// where a page or position is not found.
//
// Only the console's thread uses it, except for the section on pictures. Events are sent with no
// lock held, so their handlers may use the display.
#pragma once

#include "client/media/decoding/shared_bytes.h"
#include "client/media/display/records.h"
#include "common/drawing/images.h"
#include "media/records/formats.h"
#include "platform/windows/window.h"

namespace zn {

class MdDispImpl;

class MdDisp {
 public:
    // The events, each with the two parameters of its message. Records are good while the message
    // is handled.
    enum EvtType : int {
        kEvtMode = 4,           // the mode, 0 after Destroy
        kEvtType = 5,           // old and new DispType
        kEvtLogo = 6,           // on or off
        kEvtFormat = 7,         // posted: resolution code, a UCAMID* for the receiver to delete
        kEvtAssigned = 8,       // PosCamInfo*
        kEvtRemoved = 9,        // PosCamInfo*
        kEvtAllRemoved = 10,    // nothing
        kEvtShownCameras = 11,  // MdsPair*
        kEvtDivision = 12,      // old, new
        kEvtSubPage = 13,       // old, new
        kEvtSelection = 14,     // SelChgInfo*
        kEvtFullView = 15,      // position, 1 entered or 0 left
        kEvtPageInserted = 16,  // page
        kEvtCurrentPage = 17,   // old (-1 for none), new
        kEvtPageChanged = 18,   // PageChgInfo*
        kEvtPageRemoved = 19,   // page, its data
        kEvtAllPagesRemoved = 20,
    };
    // kModeOverlay and kModeBlit draw alike. No board has a video port, so the display never enters
    // kModeVideoPort.
    enum DispMode : int {
        kModeNone = 0,
        kModeOverlay = 1,
        kModeBlit = 2,
        kModeVideoPort = 3,
        kModeNoDrawing = 4,
        kModeLast = 256,  // for Create: the mode that the display had last
    };
    // In a sequence, each picture of a camera goes to the next position.
    enum DispType : int { kTypeNormal = 1, kTypeSequence = 2 };
    enum ImgType : int {
        kImgNone = 100,
        kImgNotInUse = 101,
        kImgNoSignal = 102,
        kImgNotConnected = 103,
        kImgCovert = 104,
        kImgLogo = 105,
        kImgAllCovert = 106,
    };
    enum IconSize : int { kIconSmall = 1, kIconMedium = 2, kIconLarge = 3 };
    // 100 to 108, 200 to 208 and 300 to 308 are the icons of the record types, for the three types
    // of camera.
    enum IconType : int { kIconMarked = 310, kIconSound = 311, kIconPlayback = 312 };
    enum DeintFilter : int {
        kDeintNone = 0,
        kDeintOddLines = 1,   // doubles the odd lines
        kDeintEvenLines = 2,  // doubles the even ones
        kDeintBlendOdd = 3,   // fills the even lines with the mean of their neighbours
        kDeintBlendEven = 4,  // fills the odd lines with the mean of their neighbours
        kDeintPlugin = 5,
    };
    using ClrCtrl = uint32_t;  // a bit for each kind of colour control

    struct AssignInfo {
        int32_t page = -1;
        UCAMID camera{};
        int32_t position = -1;  // used when there is no index
        int32_t index = -1;
        int32_t live = 1;  // 0 for recorded pictures
        const char16_t* caption = nullptr;
        const char16_t* name = nullptr;
        uint32_t type = kCameraPlain;
        uint32_t state = 0;        // CameraState
        uint32_t record_type = 0;  // RecordKind
    };

    // A whole picture in planar 4:2:0. With neither `data` nor `kept` the view turns black.
    struct Frame {
        const uint8_t* data = nullptr;  // good only during the call
        SharedBytes kept{};             // used instead of `data`; GetViewImg can return it
        VIDDATFMT format{};
        utime time = 0;
        bool no_signal = false;
        bool watermarked = false, damaged = false;
        const char16_t* text = nullptr;
    };

    MdDisp();
    virtual ~MdDisp();

    // The window and the mode.
    int Create(int mode);
    void Destroy();
    int IsCreated() const;
    int GetDispMode() const;       // kModeNone where nothing is drawn
    int32_t GetLastError() const;  // -1 after a local display was refused kModeVideoPort
    void SetDispWnd(platform::HWND window);
    void SetDispRect(const RECT& on_screen);  // again whenever the window has moved
    void GetDispRect(RECT& on_screen) const;
    void SetEvtWnd(platform::HWND window);
    void SetEvt(int kind, uint32_t message);  // 0 unbinds
    void SetLocalProcId(int32_t process);
    int32_t GetLocalProcId() const;
    int IsLocalVer() const { return GetLocalProcId() > 0; }

    // Pages. A new one has the division that SetDefDiv was given last, or 16. Its name must differ
    // from all others, or be empty. The display knows the current page only by its number, which
    // stays when other pages come or go: if page 2 is current and page 0 is removed, the former
    // page 3 becomes current, or none if there was no page 3.
    int InsertPage(int index, const char16_t* name, Param data);
    int AddPage(const char16_t* name, Param data) { return InsertPage(-1, name, data); }
    int GetPageCount() const;
    int GetCurPage() const;
    int SetCurPage(int page);

    // Divisions and sub-pages.
    static int IsSupportedDiv(int division);
    int SetDefDiv(int division);
    int SetMaxDiv(int division);  // slots from this index on take no camera
    int GetPageDiv(int page) const;
    int GetCurPageDiv() const { return GetPageDiv(GetCurPage()); }
    void SetPageDiv(int page, int division);
    void SetCurPageDiv(int division) { SetPageDiv(GetCurPage(), division); }
    int GetSubPageCount(int page) const;  // up to the last that has a camera
    int GetSubPage(int page) const;
    int GetCurSubPage() const { return GetSubPage(GetCurPage()); }
    int SetSubPage(int page, int sub_page);
    int SetCurSubPage(int sub_page) { return SetSubPage(GetCurPage(), sub_page); }
    void NextSubPage();

    // Positions and slots.
    int GetPos(const POINT& on_screen) const;
    int GetPos(int page, const UCAMID& camera, int nth) const;
    int GetPos(const UCAMID& camera, int nth) const { return GetPos(GetCurPage(), camera, nth); }
    int GetPosRect(int position, RECT& on_screen) const;
    int SetPos(int page, int from, int to);  // swaps their cameras
    int SetPos(int from, int to) { return SetPos(GetCurPage(), from, to); }
    int PosToIndex(int page, int position) const;
    int GetUCAMIDIndex(int page, int index, UCAMID& camera) const;  // 1 for an empty slot too
    int GetUCAMIDIndex(int index, UCAMID& out) const {
        return GetUCAMIDIndex(GetCurPage(), index, out);
    }
    int GetUCAMID(int page, int position, UCAMID& out) const {
        return GetUCAMIDIndex(page, PosToIndex(page, position), out);
    }
    int GetUCAMID(int position, UCAMID& out) const {
        return GetUCAMID(GetCurPage(), position, out);
    }
    // The cameras on the screen, or those that would be with another division and sub-page.
    int GetMds(MdsMap& cameras, int page, int division = -1, int sub_page = -1) const;
    int GetCurMds(MdsMap& cameras) const { return GetMds(cameras, GetCurPage()); }

    // The selection, which takes only positions with a camera, and the full view.
    void SetMultiSelPos(int page, const int* positions, int count);
    void SetSelPos(int page, int position) { SetMultiSelPos(page, &position, 1); }
    void SetSelPos(int position) { SetSelPos(GetCurPage(), position); }
    void SetUnselPos() { SetSelPos(-1); }
    int GetMultiSelPos(int page, int nth) const;
    int GetSelPos(int page) const { return GetMultiSelPos(page, 0); }
    int GetSelPos() const { return GetSelPos(GetCurPage()); }
    int FullView(int page, int position);
    int FullView(int position) { return FullView(GetCurPage(), position); }
    int RestoreView(int page);
    int RestoreView() { return RestoreView(GetCurPage()); }
    int GetFullViewPos(int page) const;
    int GetFullViewPos() const { return GetFullViewPos(GetCurPage()); }
    int IsFullView() const { return GetFullViewPos() >= 0; }

    // Cameras come and go. 1 when a slot has changed; RemAllCam always returns 1.
    int AssignCam(const AssignInfo* records, int count);
    int RemCam(const UCAMID& camera);  // on every page; camera -1: all of the process
    int RemCamProcId(int32_t process) { return RemCam(UCAMID{process, -1}); }
    int RemAllCam();

    // Attributes of a camera that has a slot. Setters give 1 when the value has changed.
    int SetCamType(const UCAMID& camera, uint32_t type);
    int GetCamState(const UCAMID& camera, uint32_t& state) const;
    int SetCamState(const UCAMID& camera, uint32_t state);
    int SetCovertCam(const UCAMID& camera, int on);
    int SetLinkLost(const UCAMID& camera);  // until its next picture
    int SetRecType(const UCAMID& camera, uint32_t type);
    int SetAudPlay(const UCAMID& camera, int on);
    int SetCamName(const UCAMID& camera, const char16_t* name);
    int IsLiveView(const UCAMID& camera) const;  // 1 for an unknown one too
    int IsLiveView(int position) const;
    // These give 1 for every camera that has a slot.
    int SetOsdFlags(const UCAMID& camera, uint32_t flags);
    int AddPOSText(const UCAMID& camera, const char16_t* line);
    int ClearPOSText(const UCAMID& camera);

    // How the display looks. Images stay the caller's, and are copied.
    int SetDispType(int type);
    int SetAllLogo(int on);
    int IsAllLogo() const;
    int SetImgType(int type, HIMG image);  // works before Create, too, but gives 0 then
    int SetIconImg(int size, HIMG strip, const SIZE& icon);
    int SetIconType(int type, int place_in_strips);
    void SetDateFormat(const char16_t* format);  // null for the built-in one
    void SetTimeFormat(const char16_t* format);  // milliseconds are added after the seconds
    void SetDispWmark(int32_t process, int on);
    // Applies to the picture in full view, if it has full height and came as Frame::kept.
    void SetDeintFilter(int kind);

    // Enlarges the picture by the two factors from the size that GetImgSize gives. Shows the
    // enlarged picture from `offset` on, in an area of `size` in the middle of the display.
    int SetScaleView(int position, float scale_x, float scale_y, const POINT& offset,
                     const SIZE& size);
    int GetScaleViewRect(RECT& on_screen) const;
    void RestoreScaleView();

    void onPaint(HDC dc);
    void RedrawAllView();

    // Pictures, from any thread.
    int IsDispFrame(const UCAMID& camera) const;  // it has a slot on the current page
    int onDispFrame(const UCAMID& camera, const Frame& frame);
    // Returns 0 for a position without a camera. `picture` is null unless it came as Frame::kept.
    // It is good until the next call for that camera, or until the camera loses its last slot.
    int GetViewImg(int position, const uint8_t*& picture, VIDDATFMT* format = nullptr,
                   utime* time = nullptr);
    int GetImgSize(int position, SIZE& size) const;  // with square pixels
    // Whether the camera is in full view, or with `first_position` whether it is at position 0.
    int IsCloseUp(const UCAMID& camera, bool first_position) const;
    // GetKeptImg gives the kept picture as it came. UpdateViewImg puts another of the same format
    // in its place.
    SharedBytes GetKeptImg(int position, VIDDATFMT& format) const;
    void UpdateViewImg(int position, SharedBytes picture);

    // ---- Only for programs outside the suite
    int ChangeDispMode(int mode);
    int IsDispMode(int mode) const { return GetDispMode() == mode; }
    platform::HWND GetDispWnd() const;
    int RemPage(int page);
    void RemAllPage();
    void SetMaxPage(int count);  // -1 for any number
    void PrevPage();
    void NextPage();
    int GetPageName(int page, char16_t* name, int size) const;
    int SetPageName(int page, const char16_t* name);
    Param GetPageData(int page) const;
    int SetPageData(int page, Param data);
    int GetDefDiv() const;
    int GetMaxDiv() const;
    void PrevSubPage();
    int IndexToPos(int page, int index) const;
    int IsAssignedCam(int page, int index) const;
    int IsFullView(int page) const { return GetFullViewPos(page) >= 0; }

    // Cameras leave. With the number of a slot or a page, 1 also when it was empty.
    int RemCamIndex(int page, int index);
    int RemCam(int page, int position) { return RemCamIndex(page, PosToIndex(page, position)); }
    int RemCam(int position) { return RemCam(GetCurPage(), position); }
    int RemCamPage(int page);
    int RemCamPage(int page, const UCAMID& camera);  // camera -1: all of the process
    int RemCam(const UCAMBIT& cameras);
    int GetCamCount(const UCAMID& camera) const;     // its slots on all pages
    int GetCurCamCount(const UCAMID& camera) const;  // its positions on the screen

    int GetCamType(const UCAMID& camera, uint32_t& type) const;
    int SetInstRec(const UCAMID& camera, int on);
    int IsCovertCam(const UCAMID& camera) const;
    int GetRecType(const UCAMID& camera, uint32_t& type) const;
    int SetCurBuf(const UCAMID& camera, int on);  // "buffering", up to the next picture
    int GetCamName(const UCAMID& camera, char16_t* name, int size) const;
    int GetOsdText(const UCAMID& camera, char16_t* text, int size) const;  // the last frame's
    void SetAllCovert(int on);
    void SetRecTypeOsd(uint32_t record_type, char16_t letter);
    int GetDeintFilter() const;
    void RedrawView(int position);
    void SetRedraw(int suppress);  // counts: each 1 is taken back by a 0
    // Values that are kept for the console, and change nothing that is drawn.
    int SetClrCtrl(int position, ClrCtrl kind, int value);
    int GetClrCtrl(int position, ClrCtrl kind, int& value) const;
    ClrCtrl GetClrCtrl(int position) const;  // all kinds that have a value

 private:
    const std::unique_ptr<MdDispImpl> impl_;
};

}  // namespace zn
