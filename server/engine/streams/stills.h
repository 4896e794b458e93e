// Answers requests for single recorded pictures (steps, go-tos and thumbnails), both over the
// network and through shared memory. A picture comes with those that it depends on, unless a step
// or a go-to asks for the picture alone.
#pragma once

#include "media/core/model/requests.h"
#include "server/engine/streams/playheads.h"

namespace zn {

// Takes a block to the console; false when it cannot.
using SendBlock = std::function<bool(int camera, const Block& block)>;

struct StillsSent {
    bool any = false;
    // Whether the console must get the end marker, because it would otherwise wait for a picture
    // that does not come.
    bool needs_marker = true;
    int camera = -1;  // the one that was chosen last
};

// Forwards, sends the first picture from the time on. Backwards, sends the last one up to the time
// and those before it, down to their key frame.
StillsSent send_step(Playheads& heads, const MediaStep& request, const SendBlock& send);
// Sends nothing when the picture lies beyond the request's limit, so that the console empties the
// view. If that picture came, the console would ignore it, and keep the old one in the view.
StillsSent send_goto(Playheads& heads, const MediaGoto& request, const SendBlock& send);
// The first picture of each interval that has one. The interval is not 0.
StillsSent send_thumbnails(Playheads& heads, const ThumbSearch& request, const SendBlock& send);
// For each of `request.times`, a picture of exactly that time, from the first camera that has one.
StillsSent send_thumbnails(Playheads& heads, const ThumbRetrieval& request, const SendBlock& send);

}  // namespace zn
