#include "server/engine/streams/local_streams.h"

#include "media/core/local/shs_server.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/streams/local/local_extract.h"
#include "server/engine/streams/local/local_playback.h"

namespace zn {

void LocalStreams::Start() {
    if (!Open()) TryAgain();
    playback_.Post([this] { LocalPlayback(ctx_, stop_).Run(); });
    advanced_query_.Post([this] { LocalExtract(ctx_, kShsAdvQuery, stop_).Run(); });
    backup_.Post([this] { LocalExtract(ctx_, kShsBackup, stop_).Run(); });
}

LocalStreams::~LocalStreams() {
    opener_.reset();
    stop_ = true;
    ctx_.shs().ReleaseWaiting();
}

bool LocalStreams::Open() {
    constexpr int kSoundStreams[] = {kShsAudioStream, kShsAudioStream + 1};
    ShsServer& streams = ctx_.shs();
    streams.SetListenKey(kDefaultListenKey);
    streams.LiveSetVideoStreamCount(ctx_.GetCamCount());
    streams.LiveSetAudioStreamCount(std::size(kSoundStreams));
    bool opened = true;
    for (int camera = 0; opened && camera < ctx_.GetCamCount(); camera++) {
        opened = streams.LiveCreateStream(camera, kVideoCapacity, kStreamVideo);
    }
    for (const int id : kSoundStreams) {
        opened = opened && streams.LiveCreateStream(id, kAudioCapacity, kStreamAudio);
    }
    opened = opened && streams.Listen();
    if (opened) {
        ctx_.log().WriteLog(kLogNormal, kLogSystem, u"local live listen started.");
    } else {
        streams.Close();  // so that other programs get the memory
    }
    return opened;
}

void LocalStreams::TryAgain() {
    constexpr int64_t kPeriod = 2000;
    ctx_.log().WriteLog(kLogCritical, kLogSystem,
                        u"there are no live pictures for consoles: the system gives the recorder "
                        u"no shared memory (\"ipcs -lm\") or no thread. it tries again.");
    Worker& opener = opener_.emplace(0);
    opener.Every(kPeriod, [this, &opener] {
        if (Open()) opener.Every(0, {});
    });
}

}  // namespace zn
