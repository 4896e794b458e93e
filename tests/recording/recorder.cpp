#include "tests/recording/recorder.h"

#include <algorithm>
#include <future>
#include <utility>

#include "common/time/utime.h"
#include "media/base/video_formats.h"

namespace zntest {

uint32_t type_at(int camera, utime time) {
    const utime second = (time / kSecond + camera * 7) % 180;
    const bool event = second >= 100 && second < 130;
    if (camera < kCameras / 2) return event ? kRecAlarm : kRecContinuous;
    return event ? kRecMotion : kRecPrealarm;
}

utime next_picture(utime time, int rate) {
    return std::min(time + kSecond / rate, (time / kMinute + 1) * kMinute);
}

Recorder::Recorder(ZNBEngine& engine, const ClipFormat& format)
    : engine_(engine), rate_(format.rate), raw_size_(vdf_calc_size(format.video)) {
    // Makes all clips at the same time: one after the other they take minutes on a busy machine.
    std::vector<std::future<std::unique_ptr<Clip>>> clips;
    for (int i = 0; i < kCameras; i++) {
        clips.push_back(std::async(std::launch::async,
                                   [&format, i] { return std::make_unique<Clip>(i, format); }));
    }
    for (int i = 0; i < kCameras; i++) {
        Camera& camera = cameras_.emplace_back(clips[i].get());
        engine.CreateWriter({.channel = static_cast<uint32_t>(i)}, &camera.writer, 0);
        camera.writer->SetPreRecordTime(kSecondsBefore * kSecond);
        camera.writer->SetSourcePreTime(kRecMotion, i, kSecondsBefore);
    }
}

void Recorder::BeginFiles() {
    for (Camera& camera : cameras_) camera.writer->FinishTables();
}

bool Recorder::Record(utime from, utime to) {
    for (utime time = from; time < to; time = next_picture(time, rate_)) {
        const bool second = time == from || next_picture(time, rate_) / kSecond != time / kSecond;
        for (int i = 0; i < kCameras; i++) {
            if (!RecordPicture(i, time)) return false;
            if (!has_microphone(i) || !second) continue;
            tagZNBFRAME sound = cameras_[i].clip->sound(time);
            sound.time = time;
            if (cameras_[i].writer->WriteAudio(&sound) != kStoreOk) return false;
        }
        // Asks the engine after each round of pictures what was overwritten, because WritePrealarm
        // also overwrites recordings and doesn't tell it in its result.
        int channel;
        utime first, last;
        engine_.GetCoreState(&channel, &first, &last);
        overwritten_ = std::max(overwritten_, last);
    }
    return true;
}

bool Recorder::RecordPicture(int number, utime time) {
    Camera& camera = cameras_[number];
    ZNBWrite& writer = *camera.writer;
    const uint32_t type = type_at(number, time);
    if (type != camera.type) {
        if (camera.type != 0 && camera.type != kRecPrealarm) writer.EndType(camera.type);
        camera.type = type;
        camera.key = true;
    }
    camera.key |= ZNBWrite::IsDayChanged(camera.last_time, time);
    camera.last_time = time;

    const bool buffered = type == kRecPrealarm;
    camera.key |= buffered ? writer.IsPrealarmExpired(time) : writer.NeedsKeyFrame(raw_size_, type);
    const auto record = [&] {
        camera.picture = camera.clip->NextPicture(camera.picture, std::exchange(camera.key, false));
        tagZNBFRAME frame = camera.clip->picture(camera.picture);
        frame.time = time;
        frame.type = type;
        frame.sources = uint64_t{1} << number;
        return buffered ? writer.WritePrealarm(&frame) : writer.WriteFrame(&frame);
    };
    uint32_t result = record();
    if ((camera.key = result == kStoreKeyDue)) result = record();
    if (buffered) return (result & ~kStoreNewFile) == kStoreOk;
    if ((result & ~(kStoreAdvanced | kStoreOverwritten)) != kStoreOk) return false;
    // On the next drive, every camera begins with a key frame.
    if (result & kStoreAdvanced) {
        for (Camera& other : cameras_) other.key = true;
    }
    return true;
}

}  // namespace zntest
