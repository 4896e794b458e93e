// The manager's calls to the media processes of its recorders.
#include "app/context/recorders/ctx_mgr.h"
#include "app/context/recorders/media_line.h"
#include "client/media/processes/playback_process.h"
#include "client/media/processes/watch_process.h"

namespace zn {
namespace {

MdProc* process_of(const AppCtx* context, uint32_t kind) {
    return context ? context->GetMdProc(kind) : nullptr;
}

uint64_t cameras_to_start(const AppCtx& context, uint64_t wanted) {
    if (wanted != kEveryCamera || context.GetCamCount() == AppCtx::kMostChannels) return wanted;
    return (uint64_t{1} << context.GetCamCount()) - 1;
}

}  // namespace

MdProc* CtxMgr::GetMdProc(const ipkey& key, uint32_t kind) const {
    return process_of(GetCtx(key), kind);
}

int CtxMgr::ConnectMds(AppCtx* context, uint32_t kind) {
    MediaLine* const line = context ? context->line(kind) : nullptr;
    if (!line || !line->connect(*context, kind)) return 0;
    poll_soon();
    return 1;
}

int CtxMgr::DisconnectMds(AppCtx* context, uint32_t kind) {
    if (!context || !context->line(kind) || !context->line(kind)->exists()) return 0;
    const ipkey key = context->GetKey();
    const auto alive = life();
    StopMds(context, kind, kEveryCamera);
    if (*alive && GetCtx(key)) GetCtx(key)->line(kind)->disconnect();
    return 1;
}

int CtxMgr::StartMds(AppCtx* context, uint32_t kind, uint64_t cameras, utime from, utime to,
                     int forward) {
    MdProc* const process = process_of(context, kind);
    if (!process) return 0;
    cameras = cameras_to_start(*context, cameras);
    const MediaResult done{StartMedia(process, cameras, from, to, forward), forward, kind, cameras};
    send(kCtxMediaStarted, context->GetKey(), &done);
    return done.result;
}

int CtxMgr::StepMds(AppCtx* context, uint32_t kind, uint64_t cameras, utime from, utime to,
                    int forward, int key_frame, int) {
    MdProc* const process = process_of(context, kind);
    if (!process) return 0;
    cameras = cameras_to_start(*context, cameras);
    const MediaResult done{StepMedia(process, cameras, from, to, forward, key_frame), forward, kind,
                           cameras};
    send(kCtxMediaStepped, context->GetKey(), &done);
    return done.result;
}

int CtxMgr::GotoMds(AppCtx* context, uint32_t kind, uint64_t cameras, utime from, utime to) {
    MdProc* const process = process_of(context, kind);
    if (!process) return 0;
    cameras = cameras_to_start(*context, cameras);
    const MediaResult done{GotoMedia(process, cameras, from, to, 1, from == to), 1, kind, cameras};
    send(kCtxMediaMoved, context->GetKey(), &done);
    return done.result;
}

int CtxMgr::StopMds(AppCtx* context, uint32_t kind, uint64_t cameras) {
    MdProc* const process = process_of(context, kind);
    if (!process) return 0;
    const int result = StopMedia(process, cameras);
    const MediaStopped stopped{kind, cameras};
    send(kCtxMediaStopped, context->GetKey(), &stopped);
    return result;
}

void CtxMgr::stop_all(const std::vector<ipkey>& keys, uint32_t first_kind, uint32_t last_kind) {
    const auto alive = life();
    for (const ipkey& key : keys) {
        for (uint64_t kind = first_kind; kind <= last_kind && *alive; ++kind) {
            StopMds(GetCtx(key), kind, kEveryCamera);
        }
    }
}

void CtxMgr::StopAllMds() { stop_all(keys(), kProcWatch, kProcBackup); }
void CtxMgr::StopAllMds(uint32_t kind) { stop_all(keys(), kind, kind); }
void CtxMgr::StopAllMds(ipkey key) { stop_all({key}, kProcWatch, kProcBackup); }

void CtxMgr::SetAllMdDisp(MdDisp* display) {
    for (const auto& [key, context] : contexts_) {
        if (MdProcWch* const watch = context->GetWchMdProc()) watch->SetMdDisp(display);
        if (MdProcPlb* const playback = context->GetPlbMdProc()) playback->SetMdDisp(display);
    }
}

}  // namespace zn
