/*
 * Makes footage that shows which camera and which picture it is, and recognises it again. The
 * chroma of a picture stands for the camera, the luma of its top left corner for the picture's
 * number. Footage reaches a recorder through its file "cameras", or is encoded and written
 * straight into a recording database. Further functions read the marks back from a screen colour,
 * a decoded picture or recorded sound.
 */
#include "tests/display/footage.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

#include "codecs/testing/loaded_codec.h"
#include "media/base/video_formats.h"
#include "platform/avi/avi_file.h"
#include "store/recdb/recording/writer.h"
#include "store/recdb/recording_database.h"

namespace zntest {
namespace {

using Bytes = std::vector<uint8_t>;

// Sixteen cameras form a grid of four by four chroma values, 98, 118, 138 and 158. Camera 6 has u
// = 98 + 20 * 2 = 138 and v = 98 + 20 * 1 = 118.
constexpr int kColourStep = 20, kFirstColour = 98;

uint8_t u_of(int camera) { return kFirstColour + kColourStep * (camera % 4); }
uint8_t v_of(int camera) { return kFirstColour + kColourStep * (camera / 4); }
// Runs from 80 to 175 and repeats after 20 pictures, so 3 and 23 look alike.
uint8_t luma_of(int number) { return 80 + 5 * (number % 20); }

Bytes plain(SIZE size, uint8_t luma, uint8_t second_plane, uint8_t third_plane) {
    const int pixels = size.cx * size.cy;
    Bytes picture(pixels, luma);
    // Each resize fills only what it adds: for 176 x 120, luma ends at 21120, the second plane at
    // 26400 and the third at 31680.
    picture.resize(pixels * 5 / 4, second_plane);
    picture.resize(pixels * 3 / 2, third_plane);
    return picture;
}

Bytes tone(int length) {
    Bytes samples;
    for (int i = 0; i < length; ++i) samples.push_back(128 + 60 * std::sin(i * M_PI / 16));
    return samples;
}

void write_sound(ZNBWrite& writer, Encoder& encoder, utime start, int second) {
    const Bytes samples = second % 3 == 0 ? tone(kSampleRate) : Bytes(kSampleRate, 128);
    Bytes block(kSampleRate);
    tagZNBFRAME frame{.time = start + second * kSecond};
    frame.audio_length = encoder.Encode(samples.data(), block.data(), kSampleRate) / 8;
    frame.audio_data = block.data();
    frame.audio_codec = encoder.GetTypeId();
    frame.audio = {kSampleRate, 1, 8};
    frame.type = kRecAudio;
    frame.duration = kSecond;
    ASSERT_EQ(writer.WriteAudio(&frame), kStoreOk);
}

}  // namespace

// A COLORREF has red in its lowest byte. The tolerance of 7 is less than half a colour step, so at
// most one camera fits; grey gives 128 for both, 10 away from the nearest values, and so -1.
int camera_of(COLORREF colour) {
    const int red = colour & 0xFF, green = colour >> 8 & 0xFF, blue = colour >> 16 & 0xFF;
    const double u = 128 + 0.439 * blue - 0.291 * green - 0.148 * red;
    const double v = 128 + 0.439 * red - 0.368 * green - 0.071 * blue;
    for (int camera = 0; camera < 16; ++camera) {
        if (std::abs(u - u_of(camera)) < 7 && std::abs(v - v_of(camera)) < 7) return camera;
    }
    return -1;
}

// Changes only a small square from picture to picture, because the encoder makes a key frame of its
// own accord when much changes.
Bytes numbered(SIZE size, int camera, int number) {
    // The third colour plane is u here, whereas the Y4M files of film_colours have u before v.
    Bytes picture = plain(size, luma_of(10), v_of(camera), u_of(camera));
    for (int y = 0; y < 16; ++y) std::fill_n(&picture[y * size.cx], 16, luma_of(number));
    return picture;
}

// Coding may shift the luma a little; a tolerance of 2 still tells neighbours apart, which differ
// by 5.
bool is_picture(const uint8_t* picture, int number) {
    return picture && std::abs(picture[0] - luma_of(number)) <= 2;
}

void film_colours(const RealRecorder& recorder) {
    std::string inputs;
    for (int camera = 0; camera < 16; ++camera) {
        const std::string name = std::to_string(camera) + ".y4m";
        const Bytes picture = plain({176, 120}, luma_of(10), u_of(camera), v_of(camera));
        recorder.WriteFile(name, "YUV4MPEG2 W176 H120 F5:1 Ip A1:1 C420\nFRAME\n" +
                                     std::string(picture.begin(), picture.end()));
        inputs += std::to_string(camera + 1) + ": " + recorder.root() + "/" + name + "\n";
    }
    recorder.WriteFile("cameras", inputs);
}

void film_a_tone(const RealRecorder& recorder) {
    constexpr SIZE kSize{176, 120};
    const std::unique_ptr<platform::AviFile> clip(
        platform::CreateAviFile(u"C:\\tone.avi", {1, 50, kSize.cx, kSize.cy, kSampleRate, 1, 8}));
    for (int tenth = 0; tenth < 100; ++tenth) {
        clip->WriteAviFrame(numbered(kSize, 0, tenth).data(), tenth * 100);
        clip->WriteAviAudio(tone(kSampleRate / 10));
    }
    EXPECT_TRUE(clip->Finish());
    recorder.WriteFile("cameras", "1: " + recorder.root() + "/c/tone.avi\n");
}

std::vector<int64_t> onsets(const std::string& path, int pause_ms) {
    std::ifstream file(path, std::ios::binary);
    std::vector<int64_t> found;
    // Lets a sound at the very start count as an onset, as long as pause_ms is below 1000.
    int64_t last_loud = -kSampleRate;
    int16_t frame[2];
    for (int64_t i = 0; file.read(reinterpret_cast<char*>(frame), sizeof frame); ++i) {
        if (std::abs(frame[0]) < 4000) continue;
        // A wave also passes through quiet samples, so only a gap longer than the pause starts a
        // new sound. Results are positions in frames of two samples, of which only the first is
        // looked at.
        if (i - last_loud > kSampleRate * pause_ms / 1000) found.push_back(i);
        last_loud = i;
    }
    return found;
}

void Recordings::write() const {
    ZNBEngine* engine = new_database();
    const int a_second = kSecond / tick;
    for (int camera = 0; camera < cameras; ++camera) {
        const auto encoder = load_codec<Encoder>(u"record.enc");
        const auto sound_encoder = load_codec<Encoder>(u"gsm610audio.enc");
        ZNBWrite* writer = nullptr;
        ASSERT_EQ(engine->CreateWriter({.channel = static_cast<uint32_t>(camera)}, &writer, 0),
                  kStoreOk);
        for (int number = 0; number < seconds * a_second; ++number) {
            tagZNBFRAME frame{
                .time = start + number / a_second * kSecond + number % a_second * tick,
                .video = format,
                .codec = encoder->GetTypeId(),
                .type = kRecContinuous};
            // Skipping camera 0's first picture of a second also leaves out the sound of that
            // second.
            if (vary && !vary(camera, number, frame)) continue;
            const uint16_t resolution = frame.video.resolution;
            if (encoder->GetVidRslFmt() != resolution) encoder->Create(resolution);
            const Bytes picture =
                film ? film(number) : numbered(frame_size(resolution), camera, number);
            Bytes coded(picture.size());
            const bool key = number % a_second == 0;
            const uint32_t length = encoder->Encode(picture.data(), coded.data(), key);
            // Takes the kind from the encoder, not from the request, since it can make key frames
            // unasked; without a film, the two must agree.
            frame.kind = encoder->GetFrameType() == 1 ? kFrameKey : kFrameDependent;
            if (damage) damage(number, {coded.data(), length});
            ASSERT_TRUE(film || key == (frame.kind == kFrameKey));
            frame.data = coded.data();
            frame.length = length;
            ASSERT_EQ(writer->WriteFrame(&frame), kStoreOk);
            if (key && camera == 0) write_sound(*writer, *sound_encoder, start, number / a_second);
        }
        engine->CloseWriter(writer);
    }
    CloseZNB(engine);
}

}  // namespace zntest
