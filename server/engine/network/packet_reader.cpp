/*
 * Collects one packet over as many calls as its bytes need: first the fixed-size header, then the
 * body. What has come is kept between calls, so after kWaiting the caller simply calls Read again
 * on the same reader.
 */
#include "server/engine/network/packet_reader.h"

#include <algorithm>

#include "server/engine/network/peers/client.h"

namespace zn {

PacketReader::Progress PacketReader::ReadHeader(ZnClient& client, const MayCome& may_come) {
    // Calls that continue a body leave here, which is why may_come is not asked again.
    if (header_bytes_ == sizeof header_) return kComplete;
    const int got = client.Receive(reinterpret_cast<uint8_t*>(&header_) + header_bytes_,
                                   static_cast<int>(sizeof header_ - header_bytes_));
    if (got <= 0) return got == 0 ? kWaiting : kBroken;
    if (header_.magic != kControlMagic && header_.magic != kMediaMagic) return kBroken;
    header_bytes_ += got;
    if (header_bytes_ < sizeof header_) return kWaiting;
    return header_.header_length == sizeof header_ && may_come(header_.body_length) ? kComplete
                                                                                    : kBroken;
}

PacketReader::Progress PacketReader::Read(ZnClient& client, const MayCome& may_come) {
    // Memory grows with the bytes that have come, not with the length that the header promises.
    constexpr size_t kPiece = 64 << 10;
    if (const Progress progress = ReadHeader(client, may_come); progress != kComplete)
        return progress;
    while (body_.size() < header_.body_length) {
        // The body is stretched by a piece and then cut to what came, so its size is also the
        // count of bytes received: with 64 KiB wanted and 1000 received, 1000 stay.
        const size_t had = body_.size(), wanted = std::min(header_.body_length - had, kPiece);
        body_.resize(had + wanted);
        const int got = client.Receive(body_.data() + had, static_cast<int>(wanted));
        body_.resize(had + std::max(got, 0));
        if (got <= 0) return got == 0 ? kWaiting : kBroken;
    }
    return kComplete;
}

}  // namespace zn
