#include "programs/playback/search/workers/obj_worker.h"

#include "app/panels/shared/panel_help.h"
#include "client/media/processes/query_process.h"

namespace zn {
namespace {

constexpr int kZone = 0;

MdProcQry* query_process() { return current_ctx() ? current_ctx()->GetQryMdProc() : nullptr; }

}  // namespace

uint32_t QryObjWorker::process_kind() const { return kProcQuery; }

void QryObjWorker::Run() {
    MdProcQry* const process = query_process();
    if (!process) return Stop(kNotConnected);
    auto asked = static_cast<const QryObjOpt&>(*options());
    const auto rows = QryObjOpt::rows_of(asked.blocks);
    // A sensitivity of 0 would switch the searcher off, and it would find nothing at all.
    const MdProcQry::ZoneValue on{kZone, 1}, sensitivity{kZone, std::max(asked.sensitivity, 1)};
    const MdProcQry::ZoneBlocks blocks{kZone, rows.data(), QryObjOpt::kBlocks, QryObjOpt::kBlocks};

    process->SetCam(asked.camera_bit());
    process->SetFrameTimeNtf(1);
    process->SetQryType(MdProcQry::kQryObjects);
    process->SetQryParam(MdProcQry::kQryReset, asked.camera, nullptr);
    process->SetQryParam(MdProcQry::kQryZone, asked.camera, &on);
    process->SetQryParam(MdProcQry::kQrySensitivity, asked.camera, &sensitivity);
    process->SetQryParam(MdProcQry::kQryBlocks, asked.camera, &blocks);
    if (!StartMedia(process, asked.camera_bit(), asked.start, asked.end, 1)) Stop(kNotConnected);
}

void QryObjWorker::OnImage(const DecodedPicture& picture) {
    NotifyResult({.camera = options()->camera, .time = picture.time, .picture = &picture});
    if (options()->is_reached_by(++hits_)) Stop(kFinished);
}

void QryObjWorker::OnStop() { StopMedia(query_process(), kEveryCamera); }

}  // namespace zn
