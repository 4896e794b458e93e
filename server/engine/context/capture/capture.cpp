// Opening, starting and stopping the board.
#include "server/engine/context/capture/capture.h"

#include <utility>

#include "common/text/value_text.h"
#include "config/records/cameras.h"
#include "platform/board/board.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/context/states/audio_table.h"
#include "store/blockdb/formats.h"

namespace zn {
namespace {

// Before a board may have more cameras, these limits must grow.
static_assert(platform::kBoardCameras <= kMostCameras);
static_assert(platform::kBoardCameras <= int{kTimelineChannels});
static_assert(platform::kBoardCameras <= kAudioInputs);

// The number by which consoles know a model of the board.
uint16_t model_type_of(const platform::BoardInfo& board) {
    static constexpr struct {
        const char16_t* name;
        uint16_t value;  // 0: any
        uint16_t type;
    } kModels[] = {{u"QVB2158", 0, 0x01}, {u"QVB2150", 0, 0x02}, {u"QVB2258", 0, 0x04},
                   {u"QVB2250", 0, 0x08}, {u"QVB2350", 1, 0x10}, {u"QVB2350", 2, 0x20},
                   {u"QVB2358", 0, 0x40}};
    for (const auto& [name, value, type] : kModels) {
        if (str_cmpnc(name, board.model_name) == 0 && (!value || value == board.model_value)) {
            return type;
        }
    }
    return 0;
}

}  // namespace

Capture::Capture(DvrSvrCtx& context) : context_(context) {
    constexpr uint16_t kFirstResolution = 0x0102;
    for (auto& resolution : resolutions_) resolution = kFirstResolution;
}

Capture::~Capture() { Close(); }

int Capture::PrepareCapture(uint16_t video_format) {
    ServerLog& log = context_.log();
    platform::CaptureDevice* board = nullptr;
    if (platform::di_create(&board) < 0) {
        log.WriteLog(kLogFatal, kLogSystem, u"device interace creation fail. out of memory.");
        return 0;
    }
    board->SetNoticeFunc([this, &log](int camera, const std::string& notice) {
        const bool of_board = camera == platform::CaptureDevice::kNoCamera;
        const std::u16string whose =
            of_board ? u"" : camera_text(context_.settings(), camera) + u' ';
        log.WriteLog(kLogCritical, kLogVideo, u"%s%hs", whose, notice);
    });
    video_format_ = video_format == kVideoPal ? kVideoPal : kVideoNtsc;
    if (board->Open(video_format_ == kVideoPal ? platform::kBoardPal : platform::kBoardNtsc) < 0) {
        di_release(board);
        log.WriteLog(kLogFatal, kLogSystem, u"capture board has not been detected");
        return 0;
    }
    log.WriteLog(kLogNormal, kLogSystem, u"capture board is detected");
    const platform::BoardInfo& info = board->GetBoardInfo();
    counts_ = {info.cameras, info.audio_inputs, info.alarm_inputs, info.alarm_outputs, info.chips};
    model_type_ = model_type_of(info);
    log.WriteLog(kLogNormal, kLogSystem, u"%d camera(s) detected", counts_.cameras);
    board_ = board;
    return 1;
}

void Capture::AdjustPictures() {
    using enum platform::VideoAdjustment;
    if (!board_) return;
    const auto cameras = context_.settings().Get<cfgSET_CAMERA>();
    for (int i = 0; i < std::min(counts_.cameras, cameras->items.size()); i++) {
        const cfgSET_CAM_INFO& camera = cameras->items[i];
        board_->SetVidAdj(i, kBrightness, camera.btBrightness);
        board_->SetVidAdj(i, kContrast, camera.btContrast);
        board_->SetVidAdj(i, kHue, camera.btHue);
        board_->SetVidAdj(i, kSaturation, camera.btSaturation);
        board_->SetVidAdjEx(i, camera.bAgc);
    }
}

void Capture::ResetPictures() {
    AdjustPictures();
    if (board_) board_->ResetState();
}

void Capture::Close() {
    if (!board_) return;
    board_->SetLiveAudio(-1);
    board_->ResetState();
    board_->Close();
    di_release(std::exchange(board_, nullptr));
    started_ = false;
    context_.log().WriteLog(kLogNormal, kLogSystem, u"device interface closed.");
}

int Capture::StartCap() {
    if (!SetCamFrameRate() || board_->StartCap() != 0) return 0;
    started_ = true;
    return 1;
}

int Capture::StopCap() {
    if (!board_ || board_->StopCap() != 0) return 0;
    started_ = false;
    return 1;
}

int Capture::SetLiveAudio(int input) {
    if (board_) board_->SetLiveAudio(input);
    return board_ != nullptr;
}

}  // namespace zn
