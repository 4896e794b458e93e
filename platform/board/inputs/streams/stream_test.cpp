#include "platform/board/inputs/streams/stream.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <future>
#include <set>

#include "platform/board/inputs/streams/omissions.h"
#include "platform/board/inputs/streams/stream_input.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/testing/web_server.h"

namespace platform::board {
namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;
using namespace std::string_view_literals;
using testing::ElementsAre;
using testing::HasSubstr;

// A camera that is asked by RTSP and sends what the test wants.
class Camera {
 public:
    Camera() {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t length = sizeof address;
        bind(listener_, reinterpret_cast<sockaddr*>(&address), length);
        listen(listener_, 1);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &length);
        source_ = {Source::Kind::kNetwork,
                   "rtsp://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/live"};
    }
    ~Camera() {
        close(viewer_);
        close(listener_);
    }

    const Source& source() const { return source_; }

    // Answers the viewer's requests up to the one that begins with `last`, which gets `status`.
    // False when the viewer leaves before.
    bool answer(const std::string& last, const std::string& status = "200 OK") {
        if (viewer_ < 0) viewer_ = accept(listener_, nullptr, nullptr);
        static const std::string kTracks =  // pictures of 64 x 64 pixels
            "v=0\r\nm=video 0 RTP/AVP 96\r\na=rtpmap:96 H265/90000\r\na=fmtp:96 "
            "sprop-vps=QAEMAf//AWAAAAMAkAAAAwAAAwAekoCQ; "
            "sprop-sps=QgEBAWAAAAMAkAAAAwAAAwAeoCCBBZZKkkyvAWgIAAADAAgAAAMAyEA=; "
            "sprop-pps=RAHBcaES\r\n";
        for (std::string asked;;) {
            for (char letter; !asked.ends_with("\r\n\r\n"); asked += letter) {
                if (read(viewer_, &letter, 1) != 1) return false;
            }
            const bool is_last = asked.starts_with(last);
            const size_t number = asked.find("CSeq");
            const std::string body = asked.starts_with("DESCRIBE") ? kTracks : "";
            const std::string text = "RTSP/1.0 " + (is_last ? status : "200 OK") + "\r\n" +
                                     asked.substr(number, asked.find('\n', number) + 1 - number) +
                                     "Session: 1\r\nTransport: RTP/AVP/TCP;interleaved=0-1\r\n" +
                                     "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
                                     body;
            write(viewer_, text.data(), text.size());
            if (is_last) return true;
            asked.clear();
        }
    }

    void send(std::string_view picture) {
        std::string packet = "$\0\0\0\x80\xe0\0\0\0\0\0\0\0\0\0\1"s;
        packet[3] = char(packet.size() - 4 + picture.size());
        packet[7] = packet[8] = ++sent_;  // its number and its time
        packet += picture;
        write(viewer_, packet.data(), packet.size());
    }

 private:
    const int listener_ = socket(AF_INET, SOCK_STREAM, 0);
    int viewer_ = -1;
    char sent_ = 0;
    Source source_;
};

std::shared_ptr<const AVFrame> picture_of(const Stream& stream) {
    std::shared_ptr<const AVFrame> picture;
    for (const auto end = Stream::Clock::now() + 60s; !picture && Stream::Clock::now() < end;) {
        std::this_thread::sleep_for(1ms);
        picture = stream.newest();
    }
    return picture;
}

constexpr auto kLight200 = "\x2a\x01\xac\x08\xf5\xc2\x68\x24\x17\xa7\x8f\x76\xd5\x7b\x0d\x23\xf0"sv;
constexpr auto kLikeTheOneBefore = "\x02\x01\xd0\x09\x7e\x10\xc6\x37\xf0\x3c"sv;

// Some cameras send a picture only every few seconds. Some take only one viewer, and wait a minute
// for one who went without ending his session.
TEST(Stream, ShowsTheFirstKeyPictureAndEndsItsSessionInDueForm) {
    Camera camera;
    Stream stream(camera.source(), [](const std::string&) {});
    ASSERT_TRUE(stream.start());
    ASSERT_TRUE(camera.answer("PLAY"));
    camera.send(kLikeTheOneBefore);
    camera.send(kLikeTheOneBefore);
    camera.send(kLight200);
    camera.send(kLikeTheOneBefore);  // a picture is complete only when the next one begins
    const auto picture = picture_of(stream);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->data[0][0], 200);
    stream.ask_to_stop();
    EXPECT_TRUE(camera.answer("TEARDOWN"));
}

TEST(Stream, TellsWhyACameraRefuses) {
    const std::pair<const char*, const char*> cases[] = {
        {"401 Unauthorized", "it refuses the user or the password"},
        {"453 Not Enough Bandwidth", "it refuses, perhaps because others watch it"},
        {"503 Service Unavailable", "it refuses, perhaps because others watch it"}};
    for (const auto& [status, reason] : cases) {
        Camera camera;
        std::promise<std::string> told;
        Stream stream(camera.source(),
                      [&](const std::string& trouble) { told.set_value(trouble); });
        ASSERT_TRUE(stream.start());
        ASSERT_TRUE(camera.answer("DESCRIBE", status));
        EXPECT_THAT(told.get_future().get(), HasSubstr(reason));
    }
}

TEST(Stream, AClipIsReadAheadAndNoPictureIsShownEarly) {
    std::string clip = "YUV4MPEG2 W16 H16 F20:1 Ip C420mpeg2\n";
    for (int i = 0; i < 20; ++i) clip += "FRAME\n" + std::string(16 * 16 * 3 / 2, char(i));
    const std::string path = root_folder() + "/clip.y4m";
    ASSERT_TRUE(replace_file(path, clip));
    const auto start = Stream::Clock::now();
    Stream stream({Source::Kind::kClip, path}, [](const std::string&) {});
    ASSERT_TRUE(stream.start());
    for (int seen = 0; seen < 15;) {
        seen = std::max<int>(seen, picture_of(stream)->data[0][0]);
        ASSERT_GE(Stream::Clock::now() - start, seen * 50ms);
    }
}

// H.264, 1280 x 16, Y 100, U 90, V 170, without a word about its colours.
constexpr auto kHighDefinition =
    "\0\0\0\1\x67\x64\0\x16\xac\x72\x04\x40\x50\xec\x04\x40\0\0\x03\0\x40"
    "\0\0\x0c\x83\xc5\x8b\x61"
    "\x18\0\0\0\1\x68\xe8\x43\x81\x0c\xb2\x2c\0\0\1\x65\x88\x81\0\x1d\x7f"
    "\xfe\xe6\xc0\xf9\x96\x4c"
    "\x1c\xed\xff\xf5\xa4\xef\x7e\xd0\xd2\x2e\x52\x5e\x29\x30\xca\xde\x0f"
    "\xa7\x10\x0c\xb9\x0d\x0f"
    "\x2e\x7c\0\0\3\0\0\3\0\0\3\0\0\3\0\x18\x11"sv;

// A file as it lies on a web server: the picture above, ten times a second for two seconds.
std::string two_seconds() {
    AVFormatContext* file = nullptr;
    avformat_alloc_output_context2(&file, nullptr, "mpegts", nullptr);
    AVCodecParameters& sent = *avformat_new_stream(file, nullptr)->codecpar;
    sent.codec_type = AVMEDIA_TYPE_VIDEO;
    sent.codec_id = AV_CODEC_ID_H264;
    sent.width = 1280;
    sent.height = 16;
    avio_open_dyn_buf(&file->pb);
    EXPECT_GE(avformat_write_header(file, nullptr), 0);
    std::string picture(kHighDefinition);
    for (int i = 0; i < 20; ++i) {
        const AvOwned<AVPacket> packet(av_packet_alloc());
        packet->data = reinterpret_cast<uint8_t*>(picture.data());
        packet->size = picture.size();
        packet->pts = packet->dts = i * 9000;
        packet->flags = AV_PKT_FLAG_KEY;
        EXPECT_GE(av_write_frame(file, packet.get()), 0);
    }
    av_write_trailer(file);
    uint8_t* bytes = nullptr;
    const int size = avio_close_dyn_buf(file->pb, &bytes);
    const std::string text(reinterpret_cast<char*>(bytes), size);
    av_free(bytes);
    avformat_free_context(file);
    return text;
}

TEST(Stream, APlayListThatBringsSecondsAtOnceShowsThemOneAfterTheOther) {
    const std::string list = "#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\nseconds.ts\n",
                      seconds = two_seconds();
    const zntest::WebServer server([&](const std::string& path) {
        return zntest::WebServer::good(path == "/seconds.ts" ? seconds : list);
    });
    Stream stream({Source::Kind::kNetwork, server.address() + "/live.m3u8"},
                  [](const std::string&) {});
    ASSERT_TRUE(stream.start());
    std::set<std::shared_ptr<const AVFrame>> shown{picture_of(stream)};
    for (const auto end = Stream::Clock::now() + 1500ms; Stream::Clock::now() < end;) {
        std::this_thread::sleep_for(10ms);
        shown.insert(stream.newest());
    }
    EXPECT_GT(shown.size(), 3u);
}

TEST(Stream, HighDefinitionHasItsOwnColours) {
    const std::string path = root_folder() + "/hd.h264";
    ASSERT_TRUE(replace_file(path, kHighDefinition));
    const auto stream =
        std::make_shared<Stream>(Source{Source::Kind::kClip, path}, [](const std::string&) {});
    ASSERT_TRUE(stream->start());
    ASSERT_TRUE(picture_of(*stream));
    StreamInput input(stream);
    const Picture picture = input.look({352, 240});
    ASSERT_TRUE(picture);
    EXPECT_EQ(input.scene(), (SIZE{80, 1}));
    EXPECT_THAT((std::array{picture.plane(0)[0], picture.plane(1)[0], picture.plane(2)[0]}),
                ElementsAre(104, 86, 172));
}

TEST(Stream, ASecondStreamHasTheShapeOfItsCamera) {
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t length = sizeof address;
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    bind(listener, reinterpret_cast<sockaddr*>(&address), length);
    listen(listener, 1);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    const std::string port = std::to_string(ntohs(address.sin_port));
    for (const auto& [size, scene] :
         {std::pair{SIZE{704, 576}, SIZE{16, 9}}, {SIZE{720, 1280}, SIZE{9, 16}}}) {
        const auto stream = std::make_shared<Stream>(
            Source{Source::Kind::kNetwork, "tcp://127.0.0.1:" + port}, [](const std::string&) {});
        ASSERT_TRUE(stream->start());
        const int viewer = accept(listener, nullptr, nullptr);
        std::string pictures = "YUV4MPEG2 W" + std::to_string(size.cx) + " H" +
                               std::to_string(size.cy) + " F20:1 Ip C420mpeg2\n";
        for (int i = 0; i < 3; ++i)
            pictures += "FRAME\n" + std::string(size.cx * size.cy * 3 / 2, 'x');
        write(viewer, pictures.data(), pictures.size());
        ASSERT_TRUE(picture_of(*stream));
        StreamInput input(stream);
        EXPECT_TRUE(input.look({704, 480}));
        EXPECT_EQ(input.scene(), scene);
        close(viewer);
    }
    close(listener);
}

TEST(Omissions, ASlowPcGoesOnWithAPictureThatNeedsNoneBeforeIt) {
    constexpr bool kKey = true, kOther = false;
    const struct {
        std::chrono::milliseconds now, arrived;
        bool key, left_out;
    } cases[] = {
        {0ms, 0ms, kOther, true},          // nothing has been decoded yet
        {40ms, 0ms, kKey, false},          //
        {1000ms, 40ms, kOther, false},     //
        {1100ms, 80ms, kOther, true},      // too old
        {1100ms, 1050ms, kOther, true},    // needs the one before
        {2200ms, 1100ms, kKey, true},      // too old itself
        {2200ms, 1200ms, kKey, false},     //
        {2240ms, 2240ms, kOther, false},   //
        {4000ms, 2280ms, kOther, true},    // too old: waits for a key picture
        {16000ms, 16000ms, kOther, false}  // waited 12 s: the stream may mark no key picture
    };
    const Omissions::Time start{};
    Omissions omissions;
    omissions.wait_for_key(start);
    for (const auto& [now, arrived, key, left_out] : cases) {
        EXPECT_EQ(omissions.leaves_out(start + arrived, key, start + now), left_out)
            << now.count() << ' ' << arrived.count();
    }
}

}  // namespace
}  // namespace platform::board
