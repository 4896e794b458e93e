#include "platform/board/board.h"

#include <arpa/inet.h>
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <fstream>
#include <mutex>
#include <sstream>

#include "platform/board/frame_queue.h"
#include "platform/board/inputs/sound_ring.h"
#include "platform/board/inputs/source.h"
#include "platform/board/turns.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"

// A name server that never answers.
static std::atomic<bool> name_is_asked_for;

extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wanted,
                           addrinfo** found) {
    if (std::string_view(name ? name : "") == "camera.test") {
        name_is_asked_for = true;
        name_is_asked_for.notify_all();
        for (;;) pause();
    }
    if (std::string_view(name ? name : "") == "nowhere.test") return EAI_NONAME;
    return reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"))(name, service,
                                                                                     wanted, found);
}

// Set by a test that needs a PC on which no more threads start.
static std::atomic<bool> threads_are_refused;

extern "C" int pthread_create(pthread_t* thread, const pthread_attr_t* attributes,
                              void* (*procedure)(void*), void* argument) noexcept {
    if (threads_are_refused) return EAGAIN;
    return reinterpret_cast<decltype(&pthread_create)>(dlsym(RTLD_NEXT, "pthread_create"))(
        thread, attributes, procedure, argument);
}

namespace platform::board {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;
using Kind = Source::Kind;

constexpr uint16_t kSmall = 0x1112, kFull = 0x1114;

// Raw pictures whose even rows have the light `base`, and whose odd rows are lighter by 1.
std::string clip(SIZE size, int base, int pictures = 3) {
    std::string text = "YUV4MPEG2 W" + std::to_string(size.cx) + " H" + std::to_string(size.cy) +
                       " F30:1 Ip C420mpeg2\n";
    for (int i = 0; i < pictures; ++i) {
        text += "FRAME\n";
        for (int row = 0; row < size.cy; ++row) text.append(size.cx, char(base + row % 2));
        text.append(size.cx * size.cy / 4, char(90)).append(size.cx * size.cy / 4, char(170));
    }
    return text;
}

// Grey pictures as text. As with most cameras' streams, the reader knows that a picture has ended
// only when the next begins.
std::string unframed_stream(int light) {
    std::string text;
    for (int i = 0; i < 60; ++i) {
        text += "P2\n32 32\n255\n";
        for (int pixel = 0; pixel < 32 * 32; ++pixel) text += std::to_string(light) + ' ';
        text += '\n';
    }
    return text;
}

class BoardTest : public testing::Test {
 protected:
    BoardTest() {
        di_create(&board_);
        board_->SetNoticeFunc([this](int camera, const std::string& text) {
            const std::lock_guard lock(mutex_);
            if (camera >= 0) notices_ += "camera " + std::to_string(camera + 1) + ' ';
            notices_ += text + '\n';
        });
        put("cameras", "# all drawn\n");
        board_->Open(kBoardNtsc);
        board_->StartCap();
    }
    ~BoardTest() override { di_release(board_); }

    static void put(const std::string& name, const std::string& text) {
        ASSERT_TRUE(replace_file(root_folder() + '/' + name, text));
    }

    void plan(uint16_t resolution) {
        const PlannedCamera camera{0, resolution, 30};
        ASSERT_EQ(board_->SetPathReg(0, {&camera, 1}), 0);
    }

    // Fetches until `wanted` likes the descriptors of a picture.
    bool comes(const std::function<bool(FrameBatch)>& wanted) {
        const auto end = std::chrono::steady_clock::now() + 60s;
        for (bool found = false; std::chrono::steady_clock::now() < end;) {
            board_->WaitFrames(100);
            FrameBatch batch;
            if (board_->GetFrames(&batch) < 0) continue;
            if (batch.back().kind == FrameDescriptor::Kind::kAudio) {
                batch = batch.first(batch.size() - 1);
            }
            found = !batch.empty() && wanted(batch);
            for (const auto& frame : batch) board_->ReleaseFrame(frame.channel, frame.data);
            if (found) return true;
        }
        return false;
    }
    bool comes_light(int light) {
        return comes([=](FrameBatch batch) { return !batch[0].lost && batch[0].data[0] == light; });
    }
    bool comes_loss() {
        return comes([](FrameBatch batch) { return batch[0].lost; });
    }

    std::string notices() {
        const std::lock_guard lock(mutex_);
        return notices_;
    }

    CaptureDevice* board_ = nullptr;
    std::mutex mutex_;
    std::string notices_;
};

TEST_F(BoardTest, AFullPictureComesAsItsEvenAndItsOddRows) {
    put("clip.y4m", clip({704, 480}, 100));
    put("cameras", "1: clip.y4m");
    plan(kFull);
    EXPECT_TRUE(comes([](FrameBatch fields) {
        if (fields[0].lost || fields[0].data[0] != 100) return false;
        EXPECT_EQ(fields.size(), 2u);
        EXPECT_EQ(fields[0].sequence % 2, 0);
        EXPECT_EQ(fields[1].sequence, fields[0].sequence + 1);
        EXPECT_TRUE(fields[1].second_field && fields[1].full_height && !fields[1].half_width);
        for (const int row : {0, 1, 239}) {
            for (const int field : {0, 1}) {
                const auto [rows, step] = fields[field].planes[0];
                EXPECT_EQ(std::count(rows + row * step, rows + row * step + 704, 100 + field), 704);
            }
        }
        EXPECT_EQ(fields[1].planes[1].rows[0], 90);
        EXPECT_EQ(fields[1].planes[2].rows[119 * fields[1].planes[2].step + 351], 170);
        return true;
    }));
}

TEST_F(BoardTest, FollowsItsFileAndItsAdjustments) {
    put("clip.y4m", clip({352, 240}, 60));
    put("cameras", "1: off");
    plan(kSmall);
    EXPECT_TRUE(comes([](FrameBatch batch) { return batch[0].lost && batch[0].off; }));
    put("cameras", "1: gone.y4m");
    EXPECT_TRUE(comes([](FrameBatch batch) { return batch[0].starting && !batch[0].off; }));
    put("cameras", "1: clip.y4m");
    EXPECT_TRUE(comes_light(60));
    board_->SetVidAdj(0, VideoAdjustment::kBrightness, 147);
    board_->SetVidAdj(0, VideoAdjustment::kSaturation, 0);
    EXPECT_TRUE(comes([](FrameBatch batch) {
        return !batch[0].lost && batch[0].data[0] == 80 && batch[0].planes[1].rows[0] == 128;
    }));
}

// The port on which a network camera is asked for its stream.
class CameraPort {
 public:
    CameraPort() : listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in own{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t length = sizeof own;
        EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&own), length), 0);
        listen(listener, 1);
        getsockname(listener, reinterpret_cast<sockaddr*>(&own), &length);
        address = "tcp://me:secret@127.0.0.1:" + std::to_string(ntohs(own.sin_port));
    }
    ~CameraPort() { close(listener); }
    bool is_asked() const {
        pollfd call{listener, POLLIN, 0};
        return poll(&call, 1, 0) == 1;
    }

    const int listener;
    std::string address;
};

TEST_F(BoardTest, InputsWithoutALineAreDrawnUntilACameraIsNamed) {
    const CameraPort port;
    const struct {
        const char* lines;
        std::string set;
        bool off;
    } cases[] = {{"2: off\n", "", false},
                 {"2: clip.y4m\n", "", true},
                 {"1: drawn\n2: clip.y4m\n", "", false},
                 {"# none\n", port.address, true},
                 {"# none\n", "", false}};
    plan(kSmall);
    for (const auto& [lines, set, off] : cases) {
        put("cameras", lines);
        ASSERT_EQ(board_->SetNetworkInput(2, set), 0);
        EXPECT_TRUE(comes([&](FrameBatch batch) {
            return batch[0].off == off && batch[0].lost == off;
        })) << lines;
    }
    EXPECT_THAT(notices(), HasSubstr("camera 2 is not connected any more"));
}

// Many cameras lock a user out after some wrong logins, so an address that is not in use must not
// be tried.
TEST_F(BoardTest, DoesNotAskTheCameraOfALineWhenSetupNamesAnother) {
    const CameraPort before, now;
    board_->Close();
    put("cameras", "1: " + before.address + "\n");
    ASSERT_EQ(board_->Open(kBoardNtsc), 0);
    ASSERT_EQ(board_->SetNetworkInput(0, now.address), 0);
    ASSERT_EQ(board_->StartCap(), 0);
    plan(kSmall);
    close(accept(now.listener, nullptr, nullptr));
    EXPECT_FALSE(before.is_asked());
    ASSERT_EQ(board_->SetNetworkInput(0, ""), 0);
    EXPECT_TRUE(comes([&](FrameBatch) { return before.is_asked(); }));
}

TEST_F(BoardTest, TellsOfANewLineButNotOfOneTakenOutWhenSetupNamesTheCamera) {
    const CameraPort port;
    board_->Close();
    put("cameras", "1: drawn\n");
    ASSERT_EQ(board_->Open(kBoardNtsc), 0);
    ASSERT_EQ(board_->SetNetworkInput(0, port.address), 0);
    ASSERT_EQ(board_->StartCap(), 0);
    for (const auto& [lines, told] : {std::pair{"# none\n", false}, {"1: off\n", true}}) {
        put("cameras", lines);
        // When the second input is seen, what came before it has been read and told.
        for (const uint16_t input : {1, 2}) {
            put("alarm-inputs", std::to_string(input));
            while (board_->GetAlarmIn() != input) board_->WaitAlarmIn(board_->GetAlarmIn(), 100);
        }
        EXPECT_EQ(notices().find("not its new line") != std::string::npos, told) << lines;
    }
}

TEST_F(BoardTest, ACameraThatHangsIsLostAndFoundAgain) {
    const CameraPort port;
    const int listener = port.listener;
    ASSERT_EQ(board_->SetNetworkInput(0, port.address), 0);
    plan(kSmall);

    const int hanging = accept(listener, nullptr, nullptr);
    ASSERT_TRUE(write_all(hanging, unframed_stream(0)));
    EXPECT_TRUE(comes([](FrameBatch batch) { return !batch[0].lost; }));
    EXPECT_TRUE(comes([](FrameBatch batch) { return batch[0].lost && !batch[0].starting; }));

    // The reader still holds back the last picture of the stream that hangs. It must not show that
    // picture as if the camera sent again.
    bool stale = false;
    EXPECT_TRUE(comes([&](FrameBatch batch) {
        stale |= !batch[0].lost;
        return port.is_asked();
    }));
    EXPECT_FALSE(stale);

    const int back = accept(listener, nullptr, nullptr);
    ASSERT_TRUE(write_all(back, unframed_stream(255)));
    EXPECT_TRUE(comes([](FrameBatch batch) { return !batch[0].lost && batch[0].data[0] > 128; }));
    close(hanging);
    close(back);
    EXPECT_THAT(notices(), HasSubstr("camera 1 gives no pictures"));
    EXPECT_THAT(notices(), Not(HasSubstr("secret")));
}

// With a camera's address for snapshots, each stream ends after a picture or a few.
TEST_F(BoardTest, AStreamThatEndsAfterAFewPicturesIsNoTroubleWhenItOpensAgain) {
    const CameraPort port;
    ASSERT_EQ(board_->SetNetworkInput(0, port.address), 0);
    plan(kSmall);
    EXPECT_TRUE(comes([&, times = 0](FrameBatch batch) mutable {
        if (!port.is_asked()) return false;
        const int viewer = accept(port.listener, nullptr, nullptr);
        write_all(viewer, unframed_stream(0));
        close(viewer);
        return ++times > 3 && !batch[0].lost;
    }));
    EXPECT_THAT(notices(), Not(HasSubstr("gives no pictures")));
}

TEST_F(BoardTest, ANameServerThatHangsDelaysNeitherAlarmsNorTheBoardsEnd) {
    put("clip.y4m", clip({352, 240}, 60));
    plan(kSmall);
    put("cameras", "1: rtsp://camera.test/live");
    name_is_asked_for.wait(false);
    put("cameras", "1: clip.y4m");
    EXPECT_TRUE(comes_light(60));
    put("alarm-inputs", "3");
    EXPECT_TRUE(comes([&](FrameBatch) { return board_->GetAlarmIn() == 4; }));
}

TEST_F(BoardTest, TellsWhenACamerasHostDoesNotExist) {
    plan(kSmall);
    put("cameras", "1: rtsp://me:secret@nowhere.test:554/live");
    EXPECT_TRUE(comes([&](FrameBatch) {
        return notices().find("camera 1 gives no pictures: the host in its address is not found") !=
               std::string::npos;
    }));
}

TEST_F(BoardTest, TellsWhenACameraGetsNoThreadAndTriesAgain) {
    put("clip.y4m", clip({352, 240}, 60));
    plan(kSmall);
    threads_are_refused = true;
    put("cameras", "1: clip.y4m");
    EXPECT_TRUE(comes([&](FrameBatch) {
        return notices().find("too many programs run on this PC") != std::string::npos;
    }));
    threads_are_refused = false;
    EXPECT_TRUE(comes_light(60));
}

TEST_F(BoardTest, APictureWithMorePixelsThanAnyCameraHasIsRefused) {
    put("huge.pbm", "P4\n9000 9000\n" + std::string(9000 * 9000 / 8, 0));
    put("cameras", "1: huge.pbm");
    plan(kSmall);
    EXPECT_TRUE(comes([&](FrameBatch) {
        return notices().find("camera 1 gives no pictures") != std::string::npos;
    }));
    EXPECT_TRUE(comes_loss());
}

TEST_F(BoardTest, AnAddressFromTheNetworkNamesNoFile) {
    put("clip.y4m", clip({352, 240}, 60));
    plan(kSmall);
    EXPECT_LT(board_->SetNetworkInput(0, "file://" + root_folder() + "/clip.y4m"), 0);
    EXPECT_TRUE(comes_loss());
}

TEST_F(BoardTest, ScriptsRaiseInputsAndReadOutputs) {
    plan(kSmall);
    put("alarm-inputs", "1 16 # 5\n");
    EXPECT_TRUE(comes([&](FrameBatch) { return board_->GetAlarmIn() == 0x8001; }));
    board_->SetAlarmOut(3, true);
    board_->Close();
    std::ostringstream outputs;
    outputs << std::ifstream(root_folder() + "/outputs").rdbuf();
    EXPECT_THAT(outputs.str(), HasSubstr("\nalarm: 4\n"));
}

TEST(CameraTable, TellsWhatItCannotRead) {
    const struct {
        const char* line;
        Source source;
        const char* told;
    } cases[] = {
        {" 2 : \"/a b.mp4\"\r", {Kind::kClip, "/a b.mp4"}, ""},
        {"2: /dev/video0", {Kind::kDevice, "/dev/video0"}, ""},
        {"2: rtsp://u:p#@host/s", {Kind::kNetwork, "rtsp://u:p%23@host/s"}, ""},
        {"2: /a b.mp4", {Kind::kUnreadable, ""}, "\"/a b.mp4\" (with a blank it needs quotes)"},
        {"2: rtps://u:secret@host", {Kind::kUnreadable, ""}, "\"rtps:…\""},
        {"2: rtsp:/u:secret@host x",
         {Kind::kUnreadable, ""},
         "\"rtsp:…\" (with a blank it needs quotes)"},
        {"2 drawn", {Kind::kUnreadable, ""}, "\"2 drawn\""},
        {"2 rtsp://u:secret@host", {Kind::kUnreadable, ""}, "\"2 rtsp:…\""},
        {"2:", {Kind::kUnreadable, ""}, "\"2:…\""},
        {"17: off", {}, "\"17:…\""},
        {"rtsp://u:secret@host", {}, "\"rtsp:…\""},
    };
    for (const auto& [line, source, told] : cases) {
        EXPECT_EQ(parse_cameras(line)[1], source) << line;
        EXPECT_EQ(kCameraFile.read_line(line).wrong, told);
    }
    EXPECT_EQ(parse_cameras("# 2: off\n")[1], Source{});
    EXPECT_EQ(parse_cameras("2: off\n2: drawn")[1].kind, Kind::kOff);
}

TEST(Turns, ALateThreadTakesTheLastTurnAndCountsThoseOfALongGap) {
    const struct {
        Turns::Time now;
        std::optional<Turns::Time> turn;
        int missed;
    } cases[] = {{50ms, {}, 0},     {100ms, 100ms, 0},   {450ms, 400ms, 0},
                 {999ms, 900ms, 0}, {1500ms, 1500ms, 5}, {11s, 11s, 94}};
    Turns turns;
    turns.take(0s, 10);
    for (const auto& [now, turn, missed] : cases) {
        const Turns::Due due = turns.take(now, 10);
        EXPECT_EQ(due.turn, turn);
        EXPECT_EQ(due.missed, missed);
    }
}

TEST(FrameQueue, KeepsWhatALateRecorderHasNotFetchedAndCountsTheRest) {
    FrameQueue queue;
    Capture capture{{}, {Picture({2, 2})}, std::chrono::steady_clock::now()};
    const auto push = [&](int pictures) {
        for (int i = 0; i < pictures; ++i, capture.time += 25ms) queue.push(capture);
    };
    push(40);
    EXPECT_EQ(queue.take_dropped(0), 0);
    push(160);
    int fetched = 0;
    while (!queue.take().empty()) ++fetched;
    EXPECT_EQ(fetched, kMostLate / 25ms + 1);
    EXPECT_EQ(fetched + queue.take_dropped(0), 200);
}

// The board reads sound in large pieces when it has few pictures to take.
TEST(SoundRing, HasNoGapsWhenReadInLargePieces) {
    SoundRing ring;
    SoundRing::Cursor cursor;
    constexpr int kPacket = 1024;  // 64 ms
    bool heard_before = false;
    for (int ms = 0, written = 0; ms < 10'000; ms += 16) {
        const int late = ms % 1000 < 500 ? 0 : 90;
        for (; written + kPacket <= (ms - late) * kBoardSoundRate / 1000; written += kPacket)
            ring.write(std::vector<uint8_t>(kPacket, 1));
        if (ms % 128) continue;
        std::vector<uint8_t> heard(128 * kBoardSoundRate / 1000, 128);
        ring.read(cursor, heard);
        if (heard_before) {
            ASSERT_EQ(heard, std::vector<uint8_t>(heard.size(), 1)) << ms;
        }
        heard_before |= heard[0] == 1;
    }
    EXPECT_TRUE(heard_before);
}

TEST(SoundRing, GivesSilenceWhenEmptyAndDropsTheOldestWhenFull) {
    SoundRing ring;
    SoundRing::Cursor cursor;
    std::vector<uint8_t> heard(512, 128);
    ring.write(std::vector<uint8_t>(600, 1));
    ring.read(cursor, heard);
    EXPECT_EQ(heard[0], 128);
    ring.write(std::vector<uint8_t>(4000, 2));
    ring.read(cursor, heard);
    EXPECT_EQ(heard[511], 1);
    ring.write(std::vector<uint8_t>(kBoardSoundRate, 3));
    ring.read(cursor, heard);
    EXPECT_EQ(heard[0], 3);
}

TEST(SoundRing, IsNotLateForGoodAfterARush) {
    SoundRing ring;
    SoundRing::Cursor cursor;
    std::vector<uint8_t> heard(512);
    ring.write(std::vector<uint8_t>(kBoardSoundRate * 3 / 4, 0));
    for (int block = 1; block < 250; ++block) {
        ring.write(std::vector<uint8_t>(512, block));
        ring.read(cursor, heard);
    }
    constexpr int kBlocksInHand = kBoardSoundRate / 5 / 512;
    EXPECT_GE(heard[0], 249 - kBlocksInHand);
}

}  // namespace
}  // namespace platform::board
