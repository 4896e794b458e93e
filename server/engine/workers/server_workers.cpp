#include "server/engine/workers/server_workers.h"

#include "config/records/devices.h"
#include "platform/board/board.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/camera_states.h"

namespace zn {

ZnSvrThr::ZnSvrThr(DvrSvrCtx& context)
    : mail(context.settings(), context.log()),
      spot_outputs([&context](int output, int camera) {
          if (auto* board = context.capture().board()) board->SetSpotOut(output, camera);
      }),
      reboot(context),
      log_cleaner(context.log()),
      context_(context),
      log_sender_(context.log(), context.clients()) {}

void ZnSvrThr::Init() {
    mail.UpdateThrMailNoti();
    reboot.SetThrReboot();
    UpdateExtOutSetup();
}

void ZnSvrThr::Destroy() {
    mail.Stop();
    spot_outputs.Stop();
    reboot.Stop();
}

void ZnSvrThr::UpdateExtOutSetup() {
    spot_outputs.SetThrExtOut(*context_.settings().Get<cfgSET_EXTOUT>(),
                              context_.states().GetUsedCam());
}

}  // namespace zn
