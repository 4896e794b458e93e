#include "client/session/adapters/backup_folder_adapter.h"

#include <algorithm>
#include <bit>

#include "common/time/utime.h"
#include "config/records/system.h"
#include "services/packets/account_bodies.h"
#include "services/packets/status_bodies.h"

namespace zn {
namespace {

// Accepts everybody, because whoever may open the folder may see all that is in it.
std::optional<PacketBytes> login(PacketView body) {
    const auto request = read_body<PKB_LOGIN_REQ>(body);
    if (!request) return std::nullopt;
    PKB_LOGIN_RSP answer{{}, request->rights_wanted, Bitmask256(1)};
    guid_gen(&answer.passport);
    return write_body(answer);
}

// The same time of day, `days` days later.
utime days_later(utime time, int days) {
    const utime local = utime_to_localutime(time);
    if (days) localutime_to_utime(local + days * kDay, time);
    return time;
}

}  // namespace

std::optional<PacketBytes> ZnbSvrAdapter::Answer(uint32_t code, PacketView request) {
    if (code == kPkLogin) return login(request);
    if (code == kPkGetSvrInfo) return server_info();
    if (code == kPkGetRecPeriod) return recorded_period();
    const auto range = read_body<PKB_RANGE_REQ>(request);
    if (range && code == kPkGetTmln) return timeline(*range);
    if (range && code == kPkGetRecDay) return recorded_days(*range);
    return std::nullopt;
}

std::optional<PacketBytes> ZnbSvrAdapter::server_info() {
    const uint64_t recorded = GetCambit();
    if (!recorded) return std::nullopt;
    PKB_SVR_INFO_RSP info;
    ver_get_zncms(&info.version);
    info.protocol = kProtocolVersion;
    info.name = u"Zorvane";
    info.video_format = kVideoNtsc;
    // Reports 4, 8, 16 or 32 cameras: enough to include the last recorded one.
    const uint32_t count = std::max<uint32_t>(std::bit_floor(GetLayoutCountByBakZnbr()),
                                              std::bit_ceil<uint32_t>(std::bit_width(recorded)));
    for (uint32_t camera = 0; camera < count; ++camera) {
        const bool named = recorded >> camera & 1;
        info.cameras.push_back({named ? platform::format(u"Camera %d", camera + 1) : u"", 1, 0, 1});
    }
    return write_body(info);
}

PacketBytes ZnbSvrAdapter::timeline(const PKB_RANGE_REQ& range) {
    PKB_TIMELINE_RSP answer;
    for (uint32_t camera = 0; camera < kCameras; ++camera) {
        if (!(range.cameras >> camera & 1)) continue;
        PKB_TIMELINE_RSP::Camera line{camera, {}};
        for (const tagEXTTLItem& item : GetTmlnInfo(camera, range.from, range.to)) {
            if (item.end < range.from || item.start > range.to) continue;
            line.spans.push_back({item.start, item.end, {{item.kind, item.sources}}});
        }
        if (!line.spans.empty()) answer.cameras.push_back(std::move(line));
    }
    return answer.cameras.empty() ? write_body(uint32_t{0}) : write_body(answer);
}

// The days of all cameras, whichever were asked for. Reads each camera's timeline only once.
PacketBytes ZnbSvrAdapter::recorded_days(const PKB_RANGE_REQ& range) {
    PKB_REC_DAY_RSP answer{range};
    const int count = std::ssize(answer.days);
    for (int camera = 0; camera < kCameras; ++camera) {
        if (!(GetCambit() >> camera & 1)) continue;
        const auto spans = GetTmlnInfo(camera, range.from, days_later(range.from, count));
        for (int day = 0; day < count; ++day) {
            const utime from = days_later(range.from, day), to = days_later(range.from, day + 1);
            answer.days[day] |= std::ranges::any_of(spans, [&](const tagEXTTLItem& span) {
                return span.start < to && span.end >= from;
            });
        }
    }
    return write_body(answer);
}

PacketBytes ZnbSvrAdapter::recorded_period() {
    PKB_REC_PERIOD_RSP period{};
    GetRecPeriod(period.first, period.last);
    return write_body(period);
}

}  // namespace zn
