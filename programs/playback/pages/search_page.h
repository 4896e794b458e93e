// The interface through which the rest of the console uses the searches. The panel IDP_QRY_MAIN
// implements it.
#pragma once

#include <vector>

#include "common/types.h"
#include "media/records/formats.h"

namespace zn {

class Response;

enum SearchType : uint32_t {
    kSearchEvents = 1,
    kSearchSequence,
    kSearchThumbnails,
    kSearchObjects,
    kSearchSales,
};

enum ResultMode : uint32_t {
    kResultsEventList = 1,
    kResultsThumbnails,
    kResultsScalableThumbnails,
    kResultsSales,
};

// A picture that a media process has handed over instead of showing it, in planar 4:2:0.
struct DecodedPicture {
    uint32_t process;  // its id
    std::vector<uint8_t> data;
    VIDDATFMT format;
    utime time;
};

class SearchPage {
 public:
    virtual void ToggleSearch() = 0;
    virtual void StopSearch(int tell_user) = 0;
    virtual void ClearResults() = 0;                    // of the result panel that is shown
    virtual void SetRange(utime start, utime end) = 0;  // on the option panel that is shown
    // For another camera or day: removes everything that was found before.
    virtual void BeginAnew() = 0;

    // The workspace calls these when it changes the search type or the result mode.
    virtual void SetSeqMode(int on) = 0;
    virtual void ApplyMode() = 0;
    virtual void ShowScaleCtrls(int on) = 0;

    // The picture on which the blocks of the object search are chosen.
    virtual void ShowObjArea(int show, int refresh, int use_shown_picture) = 0;
    virtual int IsObjAreaShown() const = 0;
    virtual void ClearObjArea() = 0;
    virtual void RefreshObjImage(int use_shown_picture) = 0;

    // Gets each picture that the playback or the query process hands over, in order, on the GUI
    // thread.
    virtual void OnPicture(const DecodedPicture& picture) = 0;
    // A media process has ended a request. Called only while AppSts says "searching". `gave_up`:
    // the process has ended early, because it cannot decode the pictures.
    virtual void OnMediaStopped(uint32_t process, bool gave_up) = 0;
    virtual void ShowFrameTime(utime time) = 0;  // once a second at most
    // The timeline that Days::catch_up has asked for is there.
    virtual void OnCaughtUp() = 0;
    // The answers about sales and their items.
    virtual void OnPosResponse(const Response& response) = 0;
    // The recorder is no longer shown, and its session and processes may be about to be deleted. So
    // this must not open a message box, which would run a message loop.
    virtual void OnRecorderGone() = 0;

 protected:
    ~SearchPage() = default;
};

SearchPage* GetSearchPage();  // null when the skin has none

}  // namespace zn
