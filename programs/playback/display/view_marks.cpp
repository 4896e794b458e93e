#include "programs/playback/display/view_marks.h"

#include <algorithm>

#include "app/panels/status/app_sts.h"
#include "app/panels/timeline/evt_panel.h"
#include "app/panels/timeline/span_kinds.h"
#include "app/panels/timeline/tmln_panel.h"
#include "client/media/display/display.h"
#include "programs/playback/playing/stills.h"

namespace zn {

// Spans are in the order of their starts, and only those of sound overlap others. So only the last
// span of pictures that begins by `time` can contain it.
uint32_t recorded_for(const PKB_TIMELINE_RSP& timeline, int camera, utime time) {
    for (const auto& row : timeline.cameras) {
        if (static_cast<int>(row.camera) != camera) continue;
        auto span = std::ranges::upper_bound(row.spans, time, {}, &PKB_TIMELINE_RSP::Span::start);
        while (span != row.spans.begin()) {
            const uint32_t kinds = kinds_of(*--span);
            if (!(kinds & kRecAudio)) return time <= span->end ? kinds : 0;
        }
    }
    return 0;
}

bool is_outdated(const PKB_TIMELINE_RSP& timeline, int camera, utime picture, utime cursor) {
    if (picture == 0 || std::abs(picture - cursor) <= kNearCursor) return false;
    for (const auto& row : timeline.cameras) {
        if (static_cast<int>(row.camera) != camera) continue;
        for (const auto& span : row.spans) {
            if (kinds_of(span) & ~kRecAudio && span.start <= cursor + kNearCursor &&
                span.end >= cursor - kNearCursor)
                return false;
        }
    }
    return true;
}

void update_view_marks(MdDisp& display, const PKB_TIMELINE_RSP* timeline) {
    const AppSts& status = *GetAppSts();
    // The letter on a view says why its picture was recorded. The display keeps one letter for each
    // camera, but the views of a sequence show one camera at several times. So they get no letter.
    if (status.IsQryMode() && status.IsQrySeqMode()) timeline = nullptr;
    const bool among_others = !status.IsQryMode() && !status.IsFullView();
    const int listed = among_others && GetEvtPanel() ? GetEvtPanel()->GetCam() : -1;

    const bool plays = status.IsPlaying() && !status.IsQryMode() && timeline && GetTmlnPanel();
    const utime cursor = plays ? GetTmlnPanel()->GetCurTime() : 0;

    int framed = -1;
    for (int position = 0; position < display.GetCurPageDiv(); ++position) {
        UCAMID shown;
        const uint8_t* picture = nullptr;
        utime time = 0;
        if (!display.GetViewImg(position, picture, nullptr, &time)) continue;
        display.GetUCAMID(position, shown);
        display.SetRecType(shown, timeline ? recorded_for(*timeline, shown.camera, time) : 0);
        if (shown.camera == listed) framed = position;
        if (plays && is_outdated(*timeline, shown.camera, time, cursor))
            display.onDispFrame(shown, {});
    }
    display.SetSelPos(framed);
}

}  // namespace zn
