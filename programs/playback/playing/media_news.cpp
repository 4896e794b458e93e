#include "programs/playback/playing/media_news.h"

#include "app/panels/timeline/tmln_panel.h"
#include "common/time/clocks.h"
#include "media/base/video_formats.h"
#include "programs/playback/frame/messages.h"
#include "programs/playback/pages/search_page.h"

namespace zn {
namespace {

constexpr int64_t kFrameTimePeriodMs = 1000;

std::atomic<HWND> receiver;
std::atomic<uint32_t> this_round;
std::atomic<int64_t> next_frame_time_ms;

template <class Record>
void post(PlbMessage message, Record* record) {
    const auto drop = [](Param posted, Param) { delete reinterpret_cast<Record*>(posted); };
    if (!post_message(receiver, message, as_param(record), 0, drop)) delete record;
}

void on_news(MdProc* process, uint32_t id, Param a, Param b) {
    switch (id) {
        case kMdEnded:
        case kMdEndedWithNext: {
            const std::unique_ptr<MdEnd> end(reinterpret_cast<MdEnd*>(a));
            return post(kMsgStreamEnd, new StreamEnd{*end, MdEndReason(b), this_round});
        }
        case kMdShown:
            return TmlnPanel::SetDispTime(record_of<utime>(a));
        case kMdPicture: {
            const auto* const data = reinterpret_cast<const uint8_t*>(a);
            const auto& header = record_of<STREAMHDR>(b);
            const int size = vdf_calc_size(header.video.resolution, kDecodedYvu);
            return post(kMsgPicture,
                        new DecodedPicture{
                            process->GetProcId(), {data, data + size}, header.video, header.time});
        }
        case kMdQueried:
            if (hqtime_now_ms() <= next_frame_time_ms) return;
            next_frame_time_ms = hqtime_now_ms() + kFrameTimePeriodMs;
            return post(kMsgFrameTime, new utime(record_of<utime>(a)));
        case kMdSound:
            return post(kMsgSound, reinterpret_cast<MdSound*>(a));
    }
}

}  // namespace

void post_news_to(MdProc& process, HWND frame) {
    receiver = frame;
    process.SetCbFunc(on_news);
}

void begin_round() { ++this_round; }

bool is_of_this_round(const StreamEnd& end) { return end.round == this_round; }

}  // namespace zn
