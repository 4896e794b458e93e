#include "services/sound/vol_ctrl.h"

#include <algorithm>

#include "platform/programs/device_library.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

using platform::MixerLineKind;

constexpr uint32_t kControlChanged = 0x3D1;
constexpr char16_t kWindowClass[] = u"zn volume window class";

constexpr struct {
    VolType type;
    MixerLineKind kind;
} kLines[] = {
    {VT_MASTER_OUT, MixerLineKind::kMaster},
    {VT_WAVE_OUT, MixerLineKind::kWave},
    {VT_MIC_IN, MixerLineKind::kMicrophone},
    {VT_LINE_IN, MixerLineKind::kLineIn},
    {VT_CD, MixerLineKind::kCd},
};

platform::MixerLine* open_line(MixerLineKind kind) {
    static const auto open = reinterpret_cast<decltype(&platform::zn_open_mixer_line)>(
        platform::device_function("znsound", "zn_open_mixer_line"));
    return open ? open(kind) : nullptr;
}

}  // namespace

VolCtrl::~VolCtrl() { close(); }

void VolCtrl::close() {
    line_.reset();
    if (window_) platform::destroy_window(window_);
    window_ = nullptr;
    callback_ = nullptr;
    type_ = 0;
}

int VolCtrl::SetVolType(VolType type) {
    close();
    for (const auto& line : kLines) {
        if (line.type == type) line_.reset(open_line(line.kind));
    }
    if (line_) type_ = type;
    return IsAvailable();
}

void VolCtrl::Enable(int on) {
    if (line_) line_->set_muted(!on && type_ != VT_MIC_IN);
}

int VolCtrl::IsMute() const { return line_ && line_->muted(); }
uint32_t VolCtrl::GetMaxVol() const { return line_ ? line_->max_volume() : 0; }
uint32_t VolCtrl::GetVolStep() const { return line_ ? line_->max_volume() + 1 : 0; }
uint32_t VolCtrl::GetCurVol() const { return line_ ? line_->volume() : 0; }

void VolCtrl::GetVol(uint32_t& minimum, uint32_t& maximum) const {
    minimum = GetMinVol();
    maximum = GetMaxVol();
}

void VolCtrl::SetCurVol(uint32_t volume) {
    if (line_) line_->set_volume(std::min(volume, GetMaxVol()));
}

// Makes a window that hears of changes. SetVolType makes none, because the recorder calls it on a
// thread that takes no messages.
void VolCtrl::SetCbFunc(Callback callback, Param user) {
    if (!line_) return;
    callback_ = callback;
    user_ = user;
    if (window_ || !callback) return;
    told_volume_ = GetCurVol();
    told_mute_ = IsMute();

    const platform::WindowProc procedure = {
        [](void* self, platform::HWND window, uint32_t message, Param wParam, Param lParam) {
            if (message != kControlChanged) {
                return platform::kDefaultProc(window, message, wParam, lParam);
            }
            static_cast<VolCtrl*>(self)->mixer_changed();
            return Param{0};
        },
        this};
    platform::register_class(kWindowClass, 0, platform::kDefaultProc);
    platform::CREATESTRUCT how = {};
    how.class_name = kWindowClass;
    window_ = platform::create_window(how, &procedure);
    if (!window_) return;
    line_->watch([window = window_] { platform::post_message(window, kControlChanged, 0, 0); });
}

void VolCtrl::mixer_changed() {
    const uint32_t volume = GetCurVol();
    const int mute = IsMute();
    if (type_ == VT_MASTER_OUT && volume == told_volume_ && mute == told_mute_) return;
    told_volume_ = volume;
    told_mute_ = mute;
    if (callback_) callback_(volume, mute, user_);
}

}  // namespace zn
