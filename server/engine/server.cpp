#include "server/engine/server.h"

#include "server/engine/context/context.h"
#include "server/engine/network/handler.h"
#include "server/engine/recording/engine.h"

namespace zn {

DvrSvr::DvrSvr() = default;

// The context's own threads call engine and handler, so they end before those are freed.
DvrSvr::~DvrSvr() {
    DvrSvr::Stop();
    if (context_) context_->StopThreads();
    handler_.reset();
    engine_.reset();
}

int DvrSvr::Init(std::span<const DB_ALLOC_ITEM> drives, uint32_t most_remote, uint32_t oem) {
    if (!(context_ = CreateCtx())) return 0;
    if (!(engine_ = CreateEngine(*context_))) return 0;
    if (!(handler_ = CreateHandler(*context_))) return 0;
    context_->SetDvrEngine(engine_.get());
    context_->SetSvrHandler(handler_.get());
    return context_->Init(drives, most_remote, oem) && engine_->Init() && handler_->Init();
}

int DvrSvr::Start() {
    if (!handler_) return 0;
    // Without its port the recorder must not run: consoles would reach whoever has it.
    if (engine_->Start() && handler_->Start()) return 1;
    Stop();
    return 0;
}

void DvrSvr::Stop() {
    if (handler_) handler_->Stop();
    if (engine_) engine_->Stop();
}

std::unique_ptr<DvrSvrCtx> DvrSvr::CreateCtx() { return std::make_unique<DvrSvrCtx>(); }

std::unique_ptr<DvrEngine> DvrSvr::CreateEngine(DvrSvrCtx& context) {
    return std::make_unique<ZnEngine>(context);
}

std::unique_ptr<ZnSvrHandler> DvrSvr::CreateHandler(DvrSvrCtx& context) {
    return std::make_unique<ZnSvrHandler>(context);
}

}  // namespace zn
