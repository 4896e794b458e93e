#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>

#include "audio/stream/capture_manager.h"
#include "audio/stream/play_manager.h"
#include "net/sockets/socket.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

constexpr char kHere[] = "127.0.0.1";

// The other end of a line, without the classes that are tested.
struct Peer {
    explicit Peer(int port) : sock(sock_open(0, kSockTcp, 0)) {
        connected = sock_connect(sock, u"127.0.0.1", static_cast<uint16_t>(port));
    }
    ~Peer() { sock_close(sock); }
    Peer(const Peer&) = delete;

    // False when the line is closed, or silent for a while.
    bool read(SpeechFrame& frame) const {
        size_t got = 0;
        for (int tries = 0; got < frame.size() && tries < 600; ++tries) {
            const int more = sock_recv(sock, frame.data() + got, frame.size() - got);
            if (more < 0) return false;
            got += more;
        }
        return got == frame.size();
    }

    const int sock;
    bool connected;
};

class Talk : public testing::Test {
 protected:
    void SetUp() override {
        setenv("ZORVANE_MICROPHONE", "none", 1);
        ASSERT_TRUE(CStreamManagerBase::CreateAudioDll("TwAudio"));
    }
    void TearDown() override {
        setenv("ZORVANE_SOUND", "none", 1);
        unsetenv("ZORVANE_MICROPHONE");
    }
};

using Block = std::vector<int16_t>;

// The blocks on the right channel that are not silent.
std::vector<Block> blocks_heard(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<Block> blocks;
    for (Block both(480); file.read(reinterpret_cast<char*>(both.data()), 960);) {
        Block right;
        for (int i = 1; i < 480; i += 2) right.push_back(both[i]);
        if (right != Block(240)) blocks.push_back(right);
    }
    return blocks;
}

std::vector<Block> decoded(const std::vector<SpeechFrame>& frames, size_t first) {
    CAudCodec codec(2);
    codec.DecodeInit(1);
    std::vector<Block> blocks;
    for (size_t i = first; i < frames.size(); ++i) {
        Block block(240);
        codec.DecodeData(frames[i].data(), reinterpret_cast<char*>(block.data()), 24);
        blocks.push_back(block);
    }
    return blocks;
}

// Compares only the first frames: the queues have room for those, however busy the PC is.
TEST_F(Talk, AListenerHearsWhatTheDecoderMakes) {
    constexpr int kFrames = 60, kCompared = kMostWaitingFrames;
    const zntest::TempFolder folder;
    const std::string spoken = folder.path() + "/spoken", heard = folder.path() + "/heard";
    std::vector<int16_t> samples(240 * kFrames);
    for (size_t i = 0; i < samples.size(); ++i) {
        samples[i] = 9000 * std::sin(i * (0.05 + i * 2e-6));
    }
    std::ofstream(spoken).write(reinterpret_cast<const char*>(samples.data()), 2 * samples.size());
    setenv("ZORVANE_MICROPHONE", spoken.c_str(), 1);
    setenv("ZORVANE_SOUND", heard.c_str(), 1);

    CAudioStreamCaptureManager talker;
    ASSERT_TRUE(talker.Create(3, 0));
    CAudioStreamPlayManager listener;
    ASSERT_TRUE(listener.Create(1, nullptr));
    ASSERT_TRUE(listener.CreatePlayer(kHere, talker.GetPort()));
    ASSERT_TRUE(talker.CaptureStart());
    ASSERT_TRUE(zntest::eventually(
        [&] { return listener.GetFrameCount().gone >= kCompared + kSpeechBlocks; }));
    listener.Destroy();
    talker.Destroy();

    std::vector<SpeechFrame> frames(kFrames);
    CAudCodec codec(2);
    codec.EncodeInit(1);
    for (int i = 0; i < kFrames; ++i) {
        codec.EncodeData(reinterpret_cast<char*>(&samples[240 * i]), frames[i].data(), 480);
    }
    std::vector<Block> blocks = blocks_heard(heard);
    ASSERT_GE(blocks.size(), kCompared - 1);
    blocks.resize(kCompared - 1);
    bool found = false;
    // The listener may have missed some frames at the start.
    for (int late = 0; late < kFrames / 2 && !found; ++late) {
        std::vector<Block> expected = decoded(frames, late);
        std::erase(expected, Block(240));
        expected.resize(blocks.size());
        found = expected == blocks;
    }
    EXPECT_TRUE(found);
}

TEST_F(Talk, AListenerWhoLeavesMakesRoomForAnother) {
    CAudioStreamCaptureManager talker;
    ASSERT_TRUE(talker.Create(2, 0));
    ASSERT_TRUE(talker.CaptureStart());
    SpeechFrame frame;
    Peer first(talker.GetPort());
    ASSERT_TRUE(first.read(frame));
    for (int i = 0; i < 10; ++i) ASSERT_TRUE(Peer(talker.GetPort()).read(frame)) << i;
    talker.DestroyNode(kHere);
    while (first.read(frame)) {
    }
    EXPECT_LT(sock_recv(first.sock, frame.data(), 1), 0);

    talker.CaptureStop();
    ASSERT_TRUE(talker.CaptureStart());
    EXPECT_TRUE(Peer(talker.GetPort()).read(frame));

    setenv("ZORVANE_MICROPHONE", "no_such_card", 1);
    EXPECT_FALSE(talker.CaptureStart());
    EXPECT_FALSE(Peer(talker.GetPort()).connected);
}

// Each frame repeats its number, so that a torn one would show. If Queue() waited for
// the stalled listener, this test would never end.
TEST_F(Talk, AListenerWhoStallsLosesWholeFrames) {
    const platform::ObjectHandle event = platform::create_event({}, false, false);
    CKSocketListener listener;
    ASSERT_TRUE(listener.Create(0, event));
    const Peer peer(listener.GetPort());
    platform::wait_for_objects({&event, 1}, false, platform::kForever);
    std::atomic<uint32_t> sent = 0;
    AudioSendNode node(sent, event);
    ASSERT_TRUE(node.Create(listener, sizeof(SpeechFrame)));
    EXPECT_EQ(node.GetPeerName(), kHere);

    const auto queue = [&](uint32_t number) {
        SpeechFrame frame;
        for (int i = 0; i < 6; ++i) memcpy(&frame[4 * i], &number, 4);
        node.Queue(frame);
    };
    uint32_t number = 0;
    for (uint32_t before = 1; sent != before;) {  // until the line is full
        before = sent;
        for (int i = 0; i < 100'000; ++i) queue(++number);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    const uint32_t stalled_at = number;
    for (uint32_t last = 0; last <= stalled_at;) {
        queue(++number);
        SpeechFrame frame;
        ASSERT_TRUE(peer.read(frame));
        uint32_t parts[6];
        memcpy(parts, frame.data(), sizeof parts);
        ASSERT_EQ(std::ranges::count(parts, parts[0]), 6);
        ASSERT_GT(parts[0], last);
        last = parts[0];
    }
    EXPECT_LT(sent, number);
    node.Destroy();
    platform::close_object(event);
}

TEST_F(Talk, ATalkerWhoSendsNoiseOrLeavesIsSilent) {
    const int door = sock_open(0, kSockTcp, 0);
    ASSERT_TRUE(sock_listen(door, 1));
    CAudioStreamPlayManager listener;
    ASSERT_TRUE(listener.Create(1, nullptr));
    ASSERT_TRUE(listener.CreatePlayer(kHere, sock_port(door)));
    EXPECT_EQ(listener.CreatePlayer(kHere, 1), 1) << "all places are taken";
    EXPECT_EQ(listener.FindPlayer(kHere), 0);
    EXPECT_EQ(listener.FindPlayer("127.0.0.2"), -1);
    EXPECT_TRUE(listener.SetVolume(kHere, -600));
    int32_t volume = 0;
    EXPECT_TRUE(listener.GetVolume(kHere, &volume));
    EXPECT_EQ(volume, -600);

    const int talker = sock_accept(door, 0);
    const std::string noise(24 * 15, '\x9D');
    for (size_t i = 0; i < noise.size(); i += 9) {
        sock_send(talker, &noise[i], std::min<int>(9, noise.size() - i));
    }
    ASSERT_TRUE(zntest::eventually([&] { return listener.GetFrameCount().gone == 15; }));
    EXPECT_EQ(listener.GetAPValue(kHere), 0);
    sock_close(talker);
    sock_close(door);

    listener.DestroyPlayer(kHere);
    EXPECT_EQ(listener.FindPlayer(kHere), -1);
    EXPECT_EQ(listener.CreatePlayer(kHere, 1), 0) << "nobody is there";
    setenv("ZORVANE_SOUND", "no_such_card", 1);
    EXPECT_FALSE(listener.Create(1, nullptr));
}

TEST(StreamManager, PeaksAreThoseOfEveryFourthSample) {
    int16_t block[240] = {};
    block[4] = 19999;
    block[8] = -20000;
    block[9] = 30000;
    block[12] = 20000;
    block[120] = 30000;
    CAudCodec codec(2);
    codec.EncodeInit(1);
    SpeechFrame frame;
    int peak = 1;
    EXPECT_EQ(CStreamManagerBase::cbEncodeBuffer(block, 480, frame.data(), 24, &codec, &peak), 1);
    EXPECT_EQ(peak, -20000);
    EXPECT_EQ(CStreamManagerBase::cbEncodeBuffer(block, 240, frame.data(), 24, &codec, &peak), 0);
    EXPECT_FALSE(CStreamManagerBase::CreateAudioDll("../bin/libTwAudio"));
}

}  // namespace
}  // namespace zn
