#include "platform/board/board.h"

#include <algorithm>
#include <bitset>

#include "platform/board/capture_clock.h"
#include "platform/board/terminals.h"

namespace platform {
namespace {

using namespace board;

constexpr int kFailed = -1;
constexpr int kAlarmOutputs = 4;
constexpr int kMostRate = 60;
constexpr BoardInfo kInfo{.model_name = u"QVB2350",
                          .model_value = 1,
                          .chips = kBoardPaths,
                          .cameras = kBoardCameras,
                          .alarm_inputs = 16,
                          .alarm_outputs = kAlarmOutputs,
                          .audio_inputs = kBoardCameras};

bool is_camera(int camera) { return camera >= 0 && camera < kBoardCameras; }

class Board : public CaptureDevice {
 public:
    void SetNoticeFunc(CameraNotice notice) override {
        const std::lock_guard lock(mutex_);
        notice_ = std::move(notice);
    }

    int Open(uint8_t standard) override {
        SetVidStd(standard);
        auto terminals = std::make_shared<Terminals>(notice_);
        const std::lock_guard lock(mutex_);
        if (terminals_) return kFailed;
        terminals_ = std::move(terminals);
        tell_alarm_outputs();
        return 0;
    }

    void Close() override {
        std::shared_ptr<Terminals> terminals;  // its threads are joined outside the lock
        const std::lock_guard lock(mutex_);
        clock_.reset();
        queue_.clear();
        terminals.swap(terminals_);
    }

    const BoardInfo& GetBoardInfo() const override { return kInfo; }

    void SetVidStd(uint8_t standard) override {
        change_plan([&] { plan_.standard = standard; });
    }

    int SetPathReg(int path, std::span<const PlannedCamera> cameras) override {
        if (path < 0 || path >= kBoardPaths) return kFailed;
        if (!std::ranges::all_of(cameras, is_camera, &PlannedCamera::camera)) return kFailed;
        return change_plan([&] {
            for (CameraPlan& camera : plan_.cameras) {
                if (camera.path == path) camera.rate = 0;
            }
            for (const PlannedCamera& wanted : cameras) {
                CameraPlan& camera = plan_.cameras[wanted.camera];
                camera.path = path;
                camera.size_step = wanted.resolution & 0xF;
                camera.rate = std::clamp(wanted.rate, 0, kMostRate);
            }
        });
    }

    int SetNetworkInput(int camera, const std::string& address) override {
        const std::lock_guard lock(mutex_);
        if (!terminals_ || !is_camera(camera)) return kFailed;
        const auto source = address.empty() ? std::nullopt : std::optional(network_source(address));
        terminals_->set_source(camera, source);
        return source && source->kind == Source::Kind::kUnreadable ? kFailed : 0;
    }

    int SetVidAdj(int camera, VideoAdjustment item, uint16_t value) override {
        constexpr int Adjustments::* kItems[] = {&Adjustments::brightness, &Adjustments::contrast,
                                                 &Adjustments::hue, &Adjustments::saturation};
        const size_t index = static_cast<size_t>(item) - 1;
        if (!is_camera(camera) || index >= std::size(kItems)) return kFailed;
        return change_plan(
            [&] { plan_.cameras[camera].adjustments.*kItems[index] = std::min<int>(value, 255); });
    }

    int SetVidAdjEx(int camera, uint8_t on) override {
        if (!is_camera(camera)) return kFailed;
        return change_plan([&] { plan_.cameras[camera].adjustments.automatic_gain = on; });
    }

    int StartCap() override {
        const std::lock_guard lock(mutex_);
        if (!terminals_) return kFailed;
        terminals_->connect();
        if (!clock_) clock_.emplace(plan_, terminals_->inputs(), queue_, loudspeaker_);
        return 0;
    }

    int StopCap() override {
        const std::lock_guard lock(mutex_);
        clock_.reset();
        queue_.clear();
        return 0;
    }

    void WaitFrames(int milliseconds) override { queue_.wait(milliseconds); }

    int GetFrames(FrameBatch* batch) override {
        *batch = queue_.take();
        return batch->empty() ? kFailed : 0;
    }

    void ReleaseFrame(int channel, const uint8_t* data) override {
        if (is_camera(channel)) queue_.release(channel, data);
    }

    void RestartChannel(int channel) override {
        if (is_camera(channel)) queue_.clear(channel);
    }

    bool IsAwaited(int channel) const override {
        const std::lock_guard lock(mutex_);
        const auto input =
            terminals_ && is_camera(channel) ? terminals_->inputs().input(channel) : nullptr;
        return input && input->is_awaited();
    }

    int TakeDropped(int channel) override {
        return is_camera(channel) ? queue_.take_dropped(channel) : 0;
    }

    uint16_t GetAlarmIn() const override {
        const std::lock_guard lock(mutex_);
        return terminals_ ? terminals_->alarm_inputs() : 0;
    }

    void WaitAlarmIn(uint16_t known, int milliseconds) override {
        std::unique_lock lock(mutex_);
        const std::shared_ptr<Terminals> terminals = terminals_;
        lock.unlock();
        if (terminals) terminals->wait_for_alarm_inputs(known, milliseconds);
    }

    int SetAlarmOut(int output, bool on) override {
        const std::lock_guard lock(mutex_);
        if (output < 0 || output >= kAlarmOutputs) return kFailed;
        alarm_outputs_[output] = on;
        return tell_alarm_outputs();
    }

    void ResetState() override {
        const std::lock_guard lock(mutex_);
        alarm_outputs_.reset();
        tell_alarm_outputs();
    }

    void SetLiveAudio(int channel) override { loudspeaker_.choose(channel); }

    int SetSpotOut(int output_from_1, int value) override {
        const std::lock_guard lock(mutex_);
        return tell("spot " + std::to_string(output_from_1), ' ' + std::to_string(value));
    }

    int SetCamVip(int division, std::span<const VipItem> items) override {
        std::string state = " division " + std::to_string(division);
        for (const VipItem& item : items) {
            state += ", camera " + std::to_string(item.camera + 1) + " at " +
                     std::to_string(item.position + 1);
        }
        const std::lock_guard lock(mutex_);
        return tell("video", state);
    }

    int StopVip() override {
        const std::lock_guard lock(mutex_);
        return tell("video", "");
    }

 private:
    template <typename Change>
    int change_plan(Change change) {
        const std::lock_guard lock(mutex_);
        change();
        if (clock_) clock_->replan(plan_);
        return 0;
    }

    int tell(const std::string& output, const std::string& state) {
        if (!terminals_) return kFailed;
        terminals_->set_output(output, state);
        return 0;
    }

    int tell_alarm_outputs() {
        std::string state;
        for (int output = 0; output < kAlarmOutputs; ++output) {
            if (alarm_outputs_[output]) state += ' ' + std::to_string(output + 1);
        }
        return tell("alarm", state);
    }

    FrameQueue queue_;
    Loudspeaker loudspeaker_;
    // Guards the rest. But Open reads notice_ without it, because that is set only before Open. The
    // clock's threads neither take this lock nor wait for a camera, so the clock may be ended under
    // it.
    mutable std::mutex mutex_;
    CameraNotice notice_ = [](int, const std::string&) {};
    CapturePlan plan_;
    std::bitset<kAlarmOutputs> alarm_outputs_;
    std::shared_ptr<Terminals> terminals_;
    std::optional<CaptureClock> clock_;
};

}  // namespace

int di_create(CaptureDevice** device) {
    *device = new (std::nothrow) Board;
    return *device ? 0 : kFailed;
}

void di_release(CaptureDevice* device) { delete device; }

}  // namespace platform
