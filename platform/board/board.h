// The capture board: sixteen cameras with sound, alarm inputs and outputs. Only the recorder uses
// it. The file `cameras` in the root says what each input shows, a script raises alarm inputs in
// the file `alarm-inputs`, and `outputs` tells what the recorder has switched.
//
// No operation waits for a camera, but Close and di_release may take half a second to end the
// sessions of network cameras. Unless said otherwise, each may be called from any thread at any
// time, and returns 0 for success or a negative number. Cameras, inputs and outputs count from 0.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "platform/types.h"

namespace platform {

constexpr int kBoardCameras = 16;
constexpr int kBoardPaths = 4;

// Video standards: fields of 240 lines, or of 288.
constexpr uint8_t kBoardNtsc = 2;
constexpr uint8_t kBoardPal = 6;

// A block of sound lasts 32 ms: 16,000 samples a second, 8 bits, silence 128. It has 8 groups
// of 64 samples for each input; group g of input i lies at (g * 16 + i) * 64.
constexpr int kBoardSoundRate = 16000;
constexpr int kBoardSoundGroup = 64;
constexpr int kBoardSoundGroups = 8;
constexpr int kBoardSoundBlock = kBoardSoundGroups * kBoardCameras * kBoardSoundGroup;

struct BoardInfo {
    const char16_t* model_name;
    uint16_t model_value;
    uint16_t chips, cameras, alarm_inputs, alarm_outputs, audio_inputs;
};

// What the board is to deliver of one camera. Of `resolution` only the lowest four bits count:
// 1 and 2 give 352 x 240, 3 gives 704 x 240 and 4 gives 704 x 480 (288 and 576 with kBoardPal).
struct PlannedCamera {
    int camera;
    uint16_t resolution;
    int rate;  // pictures a second; 0: none
};

// A picture, one field of a picture, or a block of sound.
//
// A picture of full height comes as two descriptors, one after the other, with the same stream and
// the sequence numbers n (even) and n + 1: first the even rows of all three planes, then the odd
// ones. A camera without a signal goes on giving descriptors of its planned size and rate, with
// `lost` set, with `starting` until its source has shown a first picture, and with `off` if the
// input is not in use according to the file `cameras`.
struct FrameDescriptor {
    enum class Kind : uint8_t { kAudio = 1, kVideo = 2 };
    struct Plane {
        const uint8_t* rows;
        int step;  // bytes from each row to the next
    };

    Kind kind;
    uint8_t stream;   // the path
    uint8_t channel;  // the camera
    uint8_t sequence;
    bool second_field, full_height, half_width;
    bool lost, starting, off;
    SIZE scene;    // the shape (width : height) of what the camera sees, whatever size is planned
    int64_t turn;  // when it was due, in ms of the steady clock
    // The samples of a block of sound, valid as long as its batch, or a picture's first row of Y.
    // Null when the signal is lost.
    const uint8_t* data;
    std::array<Plane, 3> planes;        // Y, U, V of a picture, good until ReleaseFrame
    std::shared_ptr<const void> owner;  // the planes stay valid as long as a copy of this lives
};

// At most one picture of each camera. Good until the next GetFrames.
using FrameBatch = std::span<const FrameDescriptor>;

// Each goes from 0 to 255; 127 leaves the picture as it is.
enum class VideoAdjustment { kBrightness = 1, kContrast = 2, kHue = 3, kSaturation = 4 };

// A place on the board's own video output.
struct VipItem {
    uint32_t camera, position;
};

class CaptureDevice {
 public:
    // Sets the function that gets messages for the owner, one sentence at each call. A sentence
    // about a camera begins without its name: "gives no pictures: ...". No sentence has an address
    // in it. The board's own threads call the function, and so may Open and Close; set it before
    // Open.
    static constexpr int kNoCamera = -1;
    virtual void SetNoticeFunc(std::function<void(int camera, const std::string&)> notice) = 0;

    virtual int Open(uint8_t standard) = 0;
    virtual void Close() = 0;
    virtual const BoardInfo& GetBoardInfo() const = 0;
    virtual void SetVidStd(uint8_t standard) = 0;

    // Sets the cameras of one path, in place of those that it had. Works while capturing, too.
    virtual int SetPathReg(int path, std::span<const PlannedCamera> cameras) = 0;
    // From now on the camera shows a stream of the network (rtsp, rtp, tcp, udp, http, https),
    // whatever `cameras` says; "" makes the line in that file count again. With any other address
    // this fails, and the camera has no signal.
    virtual int SetNetworkInput(int camera, const std::string& address) = 0;
    virtual int SetVidAdj(int camera, VideoAdjustment item, uint16_t value) = 0;
    // Automatic gain: a dark picture is made brighter.
    virtual int SetVidAdjEx(int camera, uint8_t on) = 0;

    // Before the first call no camera is asked for anything.
    virtual int StartCap() = 0;
    virtual int StopCap() = 0;
    // Sleeps until GetFrames has something, capture stops or the time is over.
    virtual void WaitFrames(int milliseconds) = 0;
    // Returns at once, with a negative number when there is nothing. Only one thread may call it.
    virtual int GetFrames(FrameBatch* batch) = 0;
    // To be called once for each video descriptor, used or not.
    virtual void ReleaseFrame(int channel, const uint8_t* data) = 0;
    // Drops the camera's pictures that were not fetched yet. The connection to the camera stays as
    // it is.
    virtual void RestartChannel(int channel) = 0;
    // True while a missing picture does not mean a lost signal: the input has just started, or the
    // camera sends, but the decoder waits for a key frame or this PC leaves out what it cannot
    // decode in time.
    virtual bool IsAwaited(int channel) const = 0;
    // How many pictures of the camera were lost since the last call, because this PC was too late
    // to capture or to fetch them.
    virtual int TakeDropped(int channel) = 0;

    // Bit n: input n is closed.
    virtual uint16_t GetAlarmIn() const = 0;
    // Sleeps until GetAlarmIn gives something else than `known`, or the time is over.
    virtual void WaitAlarmIn(uint16_t known, int milliseconds) = 0;
    virtual int SetAlarmOut(int output, bool on) = 0;
    // Switches all alarm outputs off.
    virtual void ResetState() = 0;
    // Plays a sound input on this PC; -1: none. Silent without a sound card.
    virtual void SetLiveAudio(int channel) = 0;

    // There are no analogue outputs: `outputs` tells what they would show.
    virtual int SetSpotOut(int output_from_1, int value) = 0;
    virtual int SetCamVip(int division, std::span<const VipItem> items) = 0;
    virtual int StopVip() = 0;

 protected:
    friend void di_release(CaptureDevice* device);
    virtual ~CaptureDevice() = default;
};

int di_create(CaptureDevice** device);
void di_release(CaptureDevice* device);

}  // namespace platform
