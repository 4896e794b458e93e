// What a stand-alone recorder of the MQ family is asked and answers, as far as a console needs it.
// Every message is a header and a body; answers carry the command of their request.
#pragma once

#include "common/time/utime.h"
#include "services/packets/packet.h"

namespace zn::mq {

struct MQ_PK_HDR {
    uint32_t kind;
    uint32_t header_length;  // always 16
    uint32_t body_length;
    uint32_t command;
};
static_assert(sizeof(MQ_PK_HDR) == 16);

enum Kind : uint32_t { kStillHere = 1, kMessage = 0x10000000, kKeepAlive = 0x20000000 };

enum Command : uint32_t {
    kDatabase = 3948,
    kLive = 10001,
    kLogin = 10007,
    kSetupBlock = 10010,
    kStatus = 10014,
};

enum DatabaseCommand : uint16_t {
    kOpen = 1,
    kStartSearch = 101,
    kStopSearch = 102,
    kNextFrame = 103,
    kRecordedDays = 201,
    kTimeline = 301,
    kStorage = 401,
};

enum Block : uint32_t { kPictureBlock = 0, kCameraBlock = 10, kModelBlock = 15 };

constexpr uint32_t kChannels = 16;
constexpr uint64_t kAllChannels = 0xFFFF;

// The recorder's times count from the year 1, ours from the year 0, which has 366 days.
constexpr utime kEpoch = 366 * kDay;
constexpr int64_t to_mq_time(utime time) { return time - kEpoch; }
utime from_mq_time(int64_t time);  // limits it to the years 1 to 5000

// --- Whole requests

// None when a text is too long. The site may have 7 bytes, the user 11 and the password 255.
std::optional<PacketBytes> login_request(std::u16string_view site, std::u16string_view user,
                                         std::u16string_view password);
PacketBytes live_request(bool start, uint64_t channels);
PacketBytes database_request(DatabaseCommand command);
PacketBytes search_request(uint64_t channels, utime from, bool forward);
PacketBytes days_request(utime first_day, utime last_day);
PacketBytes timeline_request(utime from, utime to);
PacketBytes block_request(Block block);
PacketBytes status_request();

// --- Bodies of answers

struct LoginAnswer {
    enum Result : uint32_t { kAccepted = 0, kUnknownUser = 2, kNotYet = 0x10000003 };
    uint32_t result = 0;

    void fields(Fields& f) {
        f.unused(4);
        f(result);
        f.unused(8);
    }
};

// How every answer of the database begins.
struct DatabaseAnswer {
    uint16_t command = 0;
    uint32_t value = 0;
    uint32_t status = 0;  // 0: success

    void fields(Fields& f) {
        f.unused(2);
        f(command, value, status);
    }
};

struct StorageAnswer {
    int32_t total = 0, used = 0;  // MiB

    void fields(Fields& f) {
        f.unused(376);
        f(total, used);
    }
};

// A search has ended when its next frame has no length.
struct FrameLength {
    int32_t length = 0;

    void fields(Fields& f) {
        f.unused(36);
        f(length);
    }
};

struct PictureHead {
    static constexpr size_t kLiveDataAt = 84, kPlayedDataAt = 80;
    static constexpr uint8_t kKeyFrame = 1;
    uint8_t channel = 0, flags = 0;
    int64_t time = 0;
    uint16_t width = 0, height = 0;

    void fields(Fields& f) {
        f.unused(23);
        f(channel);
        f.require(channel < kChannels);
        f.unused(8);
        f(flags);
        f.unused(7);
        f(time);
        f.unused(4);
        f(width, height);
    }
};

struct BlockAnswer {
    static constexpr uint32_t kWasRead = 64;
    uint32_t block = 0, operation = 0;
    PacketBytes data;

    void fields(Fields& f) {
        f(block, operation);
        f.require(operation == kWasRead);
        f.counted(data);
    }
};

constexpr uint32_t kChannelStates = 4098;

struct StatusAnswer {
    uint16_t channels = 0;  // the bits of those that have lost their signal

    void fields(Fields& f) {
        uint32_t subject = kChannelStates;
        f.unused(8);
        f(subject);
        f.require(subject == kChannelStates);
        f.unused(8);
        f(channels);
    }
};

}  // namespace zn::mq
