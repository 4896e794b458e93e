#include "server/engine/server.h"

#include "server/engine/context/context.h"
#include "server/engine/devices/ip_cameras/ip_camera_handler.h"
#include "server/engine/devices/keypads/keypad_handler.h"
#include "server/engine/network/handler.h"
#include "server/engine/recording/engine.h"

namespace zn {

DvrSvr::DvrSvr() = default;

// The context's own threads call the engine and the handler, so they end before these are freed.
DvrSvr::~DvrSvr() {
    DvrSvr::Stop();
    if (context_) context_->StopThreads();
    keypads_.reset();
    ip_cameras_.reset();
    handler_.reset();
    engine_.reset();
}

int DvrSvr::Init(std::span<const DB_ALLOC_ITEM> drives, uint32_t most_remote, uint32_t oem) {
    if (!(context_ = CreateCtx())) return 0;
    if (!(engine_ = CreateEngine(*context_))) return 0;
    if (!(handler_ = CreateHandler(*context_))) return 0;
    if (!(ip_cameras_ = CreateIpCamHandler(*context_))) return 0;
    if (!(keypads_ = CreateKpdHandler(*context_))) return 0;
    context_->SetIpCamHandler(ip_cameras_.get());
    context_->SetKpdHandler(keypads_.get());
    context_->SetDvrEngine(engine_.get());
    context_->SetSvrHandler(handler_.get());
    return context_->Init(drives, most_remote, oem) && engine_->Init() && handler_->Init();
}

int DvrSvr::Start() {
    if (!keypads_) return 0;
    ip_cameras_->Start();
    if (!engine_->Start()) {
        Stop();
        return 0;
    }
    handler_->Start();  // its result doesn't matter, because only consoles need it
    keypads_->Start();
    return 1;
}

void DvrSvr::Stop() {
    if (keypads_) keypads_->Stop();
    if (handler_) handler_->Stop();
    if (engine_) engine_->Stop();
    if (ip_cameras_) ip_cameras_->Stop();
}

std::unique_ptr<DvrSvrCtx> DvrSvr::CreateCtx() { return std::make_unique<DvrSvrCtx>(); }

std::unique_ptr<DvrEngine> DvrSvr::CreateEngine(DvrSvrCtx& context) {
    return std::make_unique<ZnEngine>(context);
}

std::unique_ptr<ZnSvrHandler> DvrSvr::CreateHandler(DvrSvrCtx& context) {
    return std::make_unique<ZnSvrHandler>(context);
}

std::unique_ptr<IpCamHandler> DvrSvr::CreateIpCamHandler(DvrSvrCtx& context) {
    return std::make_unique<IpCamHandler>(context);
}

std::unique_ptr<KpdHandler> DvrSvr::CreateKpdHandler(DvrSvrCtx& context) {
    return std::make_unique<KpdHandler>(context);
}

}  // namespace zn
