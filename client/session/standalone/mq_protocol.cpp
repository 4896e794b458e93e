#include "client/session/standalone/mq_protocol.h"

#include <algorithm>

#include "client/session/standalone/search_info.h"
#include "platform/text/utf.h"

namespace zn::mq {
namespace {

constexpr uint16_t kSessionNumber = 1;
constexpr int64_t kLastTime = 1'826'212 * kDay - 1;  // the end of the year 5000

template <size_t size>
using Zeros = std::array<uint8_t, size>;

template <class... Field>
PacketBytes request(Command command, Field... field) {
    PacketBytes body;
    Fields::writer(body)(field...);
    PacketBytes packet = write_body(
        MQ_PK_HDR{kMessage, sizeof(MQ_PK_HDR), static_cast<uint32_t>(body.size()), command});
    Fields::writer(packet)(body);
    return packet;
}

template <class... Field>
PacketBytes to_database(DatabaseCommand command, uint32_t length, Field... field) {
    return request(kDatabase, kSessionNumber, command, Zeros<8>{}, length, field...);
}

template <size_t size>
std::optional<std::array<char, size>> text_field(std::u16string_view text) {
    const std::string narrow = platform::to_utf8(text);
    std::array<char, size> field{};
    if (narrow.copy(field.data(), size - 1) < narrow.size()) return std::nullopt;
    return field;
}

}  // namespace

utime from_mq_time(int64_t time) { return std::clamp<int64_t>(time, 0, kLastTime) + kEpoch; }

std::optional<PacketBytes> login_request(std::u16string_view site, std::u16string_view user,
                                         std::u16string_view password) {
    constexpr std::array<uint32_t, 4> kHead = {2, 0x10000001, 16, 276};
    const auto site_field = text_field<8>(site);
    const auto user_field = text_field<12>(user);
    const auto password_field = text_field<256>(password);
    if (!site_field || !user_field || !password_field) return std::nullopt;
    return request(kLogin, kHead, *site_field, *user_field, *password_field);
}

PacketBytes live_request(bool start, uint64_t channels) {
    constexpr uint32_t kStart = 7, kStop = 8;
    const uint32_t mask = channels & kAllChannels;
    return request(kLive, 0u, start ? kStart : kStop, 16u, 8u, mask, 0u);
}

PacketBytes database_request(DatabaseCommand command) { return to_database(command, 0, 0u); }

PacketBytes search_request(uint64_t channels, utime from, bool forward) {
    CDBSearchInfo search;
    search.SetSearchStartTime({to_mq_time(from)});
    search.SetDirection(forward);
    search.EnableChannelSearch(1);
    for (uint32_t channel = 0; channel < kChannels; ++channel) {
        search.SetChannel(channel, channels >> channel & 1);
    }
    int32_t length = search.GetBufferSize();
    PacketBytes bytes(length);
    search.FillBuffer(bytes.data(), length);
    return to_database(kStartSearch, length, bytes);
}

PacketBytes days_request(utime first_day, utime last_day) {
    return to_database(kRecordedDays, 24, to_mq_time(first_day), to_mq_time(last_day) + kDay - 1,
                       Zeros<12>{});
}

PacketBytes timeline_request(utime from, utime to) {
    return to_database(kTimeline, 16, to_mq_time(from), to_mq_time(to));
}

PacketBytes block_request(Block block) {
    constexpr uint32_t kRead = 65;
    return request(kSetupBlock, block, kRead, 0u);
}

PacketBytes status_request() { return request(kStatus, 20u, 0u, kChannelStates, Zeros<8>{}); }

}  // namespace zn::mq
