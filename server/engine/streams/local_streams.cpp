#include "server/engine/streams/local_streams.h"

#include "server/engine/streams/local/local_extract.h"
#include "server/engine/streams/local/local_playback.h"

namespace zn {

LocalStreams::LocalStreams(DvrSvrCtx& ctx)
    : playback_([this, &ctx] { LocalPlayback(ctx, stop_).Run(); }),
      advanced_query_([this, &ctx] { LocalExtract(ctx, kShsAdvQuery, stop_).Run(); }),
      backup_([this, &ctx] { LocalExtract(ctx, kShsBackup, stop_).Run(); }) {}

LocalStreams::~LocalStreams() {
    stop_ = true;
    for (std::thread* const thread : {&playback_, &advanced_query_, &backup_}) thread->join();
}

}  // namespace zn
