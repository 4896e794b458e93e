#include "server/engine/streams/local_streams.h"

#include "server/engine/context/context.h"
#include "server/engine/streams/local/local_extract.h"
#include "server/engine/streams/local/local_playback.h"

namespace zn {

LocalStreams::LocalStreams(DvrSvrCtx& ctx) : ctx_(ctx) {
    playback_.Post([this, &ctx] { LocalPlayback(ctx, stop_).Run(); });
    advanced_query_.Post([this, &ctx] { LocalExtract(ctx, kShsAdvQuery, stop_).Run(); });
    backup_.Post([this, &ctx] { LocalExtract(ctx, kShsBackup, stop_).Run(); });
}

LocalStreams::~LocalStreams() {
    stop_ = true;
    ctx_.shs().ReleaseWaiting();
}

}  // namespace zn
