#include "programs/playback/copies/printing.h"

#include "app/panels/printing/img_prt_panel.h"
#include "app/panels/printing/product_name.h"
#include "app/panels/shared/panel_help.h"
#include "client/media/display/display.h"
#include "media/base/pixels/square_picture.h"
#include "media/base/video_formats.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"

namespace zn {

// Copies everything before the dialog opens, because playback goes on behind the dialog, and the
// recorder may disconnect.
void print_picture(const PlbFrame& frame) {
    MdDisp& display = *frame.GetMdDisp();
    const int position = frame.views().close_up();
    const AppCtx* const context = current_ctx();
    UCAMID camera;
    const uint8_t* picture = nullptr;
    VIDDATFMT format{};
    utime time = 0;
    if (!context || !display.GetUCAMID(position, camera) ||
        !display.GetViewImg(position, picture, &format, &time))
        return;
    if (!picture) return void(warn(u"IDS_PRINT_NOIMG", MB_OK));

    ImgPrtPanel panel;
    panel.SetProductName(product_name(context->GetSvrModel()));
    panel.SetSysName(context->GetSysName());
    panel.SetCamId(camera.camera, context->GetCamName(camera.camera));
    panel.SetTime(time);
    panel.SetDateFormat(frame.GetDateFormat());
    panel.SetTimeFormat(frame.GetTimeFormat());
    const SquarePicture square({picture, static_cast<size_t>(vdf_calc_size(format))},
                               format.resolution);
    panel.SetImg(square.planes.data(), square.size.cx, square.size.cy);
    if (panel.DoModal() == IDOK && !panel.Print()) warn(u"IDS_PRINT_FAILED");
}

}  // namespace zn
