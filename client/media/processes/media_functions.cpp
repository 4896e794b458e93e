#include "client/media/processes/media_functions.h"

#include <string_view>

#include "client/media/backup/backup_process.h"
#include "client/media/sources/backup_folder_source.h"
#include "client/media/sources/package_source.h"
#include "client/media/sources/stand_alone_source.h"
#include "media/core/model/md_factory.h"

namespace zn {
namespace {

constexpr uint32_t kConnected = 2;
constexpr int32_t kNoExtra = -1;
constexpr size_t kLongestAddress = 255;
// Backups from a stand-alone recorder begin this many ms earlier, because the recorder does not go
// back to the key frame by itself.
constexpr utime kStandAloneLead = 3000;
constexpr uint32_t kKindsWithAddress =
    kMediaPlaceholder | kMediaRemote | kMediaBackupDatabase | kMediaStandAlone;

// The sources that the media library does not know.
int make_client_source(const MdLoc* location, Media*& media) {
    if (location->flags & kMediaBackupDatabase) {
        media = new MdSrcProxyZnb(location->addr.text);
    } else if (location->flags & kMediaStandAlone) {
        media = new MdSrcProxyMq(location->addr.text);
    } else if (location->flags & kMediaPackage) {
        media = new MdSrcProxySfx;
    } else {
        return 0;
    }
    return 1;
}

MdSrc* connected_source(MdProc& process) {
    MdSrc* source = process.GetSrc();
    return source && source->State() == kConnected ? source : nullptr;
}

// Starts the process, and returns its source; null when that fails.
MdSrc* start(MdProc& process) {
    MdSrc* source = connected_source(process);
    return source && process.Start() ? source : nullptr;
}

strmdir direction_of(int forward) { return forward ? kStrmForward : kStrmBackward; }

}  // namespace

MdSrc* CreateMediaSrc(uint32_t flags, const char16_t* name, const char16_t* description,
                      const char16_t* address, int32_t key) {
    MdFactory::AddMdcCbFunc(make_client_source);
    MdLoc location;
    location.flags = flags;
    location.name = name ? name : u"";
    location.desc = description ? description : u"";
    if (flags & kMediaLocal) {
        location.addr.key = key;
    } else if (flags & kKindsWithAddress && address) {
        std::u16string_view(address).copy(location.addr.text, kLongestAddress);
    }
    Media* media = nullptr;
    MdFactory().CreateMedia(&location, media);
    auto* source = dynamic_cast<MdSrc*>(media);
    if (!source) delete media;
    return source;
}

int ConnectMedia(MdProc* process, const ZNGUID& passport, uint32_t server_type,
                 int64_t timeout_ms) {
    MdSrc* source = process ? process->GetSrc() : nullptr;
    if (!source || !source->Connect(passport, timeout_ms)) return 0;
    source->SetSvrType(server_type);
    return 1;
}

int StartMedia(MdProc* process, uint64_t cameras, utime from, utime to, int forward) {
    if (!process || !cameras) return 0;
    process->SetPlayInfo(cameras, from, to, forward);
    const auto* backup = dynamic_cast<MdProcBak*>(process);
    if (backup && backup->IsMQType()) from -= kStandAloneLead;
    MdSrc* source = start(*process);
    return source && source->Start(cameras, from, to, direction_of(forward), kNoExtra);
}

int StepMedia(MdProc* process, uint64_t cameras, utime from, utime to, int forward, int key_frame) {
    if (!process || !cameras) return 0;
    process->SetStepInfo(cameras, from, to, forward);
    MdSrc* source = start(*process);
    return source && source->Step(cameras, from, to, direction_of(forward), key_frame, kNoExtra);
}

int GotoMedia(MdProc* process, uint64_t cameras, utime time, utime to, int key_frame, int exact) {
    if (!process || !cameras) return 0;
    process->SetGotoInfo(cameras, time, to);
    MdSrc* source = start(*process);
    return source && source->GoTo(cameras, time, to, key_frame, exact);
}

int StopMedia(MdProc* process, uint64_t cameras) {
    if (process) process->Stop(cameras);
    return 1;
}

int PauseMedia(MdProc* process, uint64_t cameras) {
    if (process) process->Pause(cameras);
    return 1;
}

int StartAudioMedia(MdProc* process, uint64_t cameras) {
    MdSrc* source = process && cameras ? connected_source(*process) : nullptr;
    if (!source || !source->StartAudio(cameras)) return 0;
    process->SetAudPlay(cameras);
    return 1;
}

int StopAudioMedia(MdProc* process, uint64_t cameras) {
    if (!process || !process->GetSrc()) return 0;
    process->StopAudPlay(cameras);
    process->GetSrc()->StopAudio(cameras);
    return 1;
}

}  // namespace zn
