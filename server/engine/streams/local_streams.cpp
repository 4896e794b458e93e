#include "server/engine/streams/local_streams.h"

#include "server/engine/streams/local/local_extract.h"
#include "server/engine/streams/local/local_playback.h"

namespace zn {

LocalStreams::LocalStreams(DvrSvrCtx& ctx) {
    playback_.Post([this, &ctx] { LocalPlayback(ctx, stop_).Run(); });
    advanced_query_.Post([this, &ctx] { LocalExtract(ctx, kShsAdvQuery, stop_).Run(); });
    backup_.Post([this, &ctx] { LocalExtract(ctx, kShsBackup, stop_).Run(); });
}

}  // namespace zn
