// The messages that only the playback console's frame knows; playing/media_news.h posts them.
#pragma once

#include "app/console/messages.h"

namespace zn {

struct DecodedPicture;
struct StreamEnd;

constexpr FrameMessage<std::unique_ptr<DecodedPicture>> kMsgPicture{kFirstOwnMessage};
constexpr FrameMessage<std::unique_ptr<utime>> kMsgFrameTime{kFirstOwnMessage + 1};
constexpr FrameMessage<std::unique_ptr<StreamEnd>> kMsgStreamEnd{kFirstOwnMessage + 2};

}  // namespace zn
