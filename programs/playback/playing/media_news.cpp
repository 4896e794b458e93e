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

void on_news(MdProc* process, uint32_t id, Param a, Param b) {
    switch (id) {
        case kMdEnded:
        case kMdEndedWithNext: {
            const auto end = own<MdEnd>(a);
            return post_record(receiver, kMsgStreamEnd,
                               std::make_unique<StreamEnd>(*end, MdEndReason(b), this_round));
        }
        case kMdShown:
            return TmlnPanel::SetDispTime(record_of<utime>(a));
        case kMdPicture: {
            const auto* const data = reinterpret_cast<const uint8_t*>(a);
            const auto& header = record_of<STREAMHDR>(b);
            const int size = vdf_calc_size(header.video.resolution, kDecodedYvu);
            return post_record(
                receiver, kMsgPicture,
                std::unique_ptr<DecodedPicture>(new DecodedPicture{
                    process->GetProcId(), {data, data + size}, header.video, header.time}));
        }
        case kMdQueried:
            if (hqtime_now_ms() <= next_frame_time_ms) return;
            next_frame_time_ms = hqtime_now_ms() + kFrameTimePeriodMs;
            return post_record(receiver, kMsgFrameTime,
                               std::make_unique<utime>(record_of<utime>(a)));
        case kMdSound:
            return post_record(receiver, kMsgSound, own<MdSound>(a));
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
