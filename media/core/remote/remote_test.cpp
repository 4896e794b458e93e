#include <gtest/gtest.h>
#include <string.h>

#include <atomic>
#include <string>

#include "common/sync/threads.h"
#include "media/core/remote/remote_source.h"
#include "media/core/remote/sks_server.h"
#include "media/core/testing/recorder.h"
#include "net/sockets/socket.h"
#include "platform/testing/eventually.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr ZNGUID kPassport{0x04030201, 0x0605, 0x0807, {9, 10, 11, 12, 13, 14, 15, 16}};

TEST(SkStream, SkipsWhatASlowConsoleMissed) {
    SksServer server;
    server.LiveSetStreamCount(1);
    EXPECT_EQ(server.LiveCreateStream(0, 100), 1);
    EXPECT_EQ(server.LiveCreateStream(1, 100), 0);
    EXPECT_EQ(server.LiveStreamAccessNewer(0, 0), nullptr);
    const auto publish = [&](int64_t time, int16_t kind) {
        server.LiveStreamGetFree(0)->time = time;
        server.LiveStreamReleaseFree(0, kind);
    };
    const auto next = [&](int64_t time) {
        const STREAMHDR* frame = server.LiveStreamAccessNewer(0, time);
        return frame ? frame->time : 0;
    };
    publish(100, 1);
    publish(140, 2);
    publish(180, 2);
    publish(190, 3);
    EXPECT_EQ(next(0), 100);
    EXPECT_EQ(next(100), 180);
    EXPECT_EQ(next(180), 0);
    publish(200, 1);
    EXPECT_EQ(next(180), 200);
    EXPECT_EQ(next(200), 0);
}

TEST(SksServer, APassportHoldsAsOftenAsItWasGiven) {
    SksServer server;
    server.PassportReg(&kPassport);
    server.PassportReg(&kPassport);
    server.PassportUnreg(&kPassport);
    EXPECT_EQ(server.PassportCheck(&kPassport), 1);
    server.PassportUnreg(&kPassport);
    EXPECT_EQ(server.PassportCheck(&kPassport), 0);
}

// The recorder's end of one media connection, which the test plays byte by byte.
struct RawRecorder {
    explicit RawRecorder(uint32_t kind = kMediaLive) : listener(sock_open(0, kSockTcp, 2)) {
        sock_listen(listener, 0);
        source.SetHost(platform::format(u"127.0.0.1:%d", sock_port(listener)).c_str());
        source.SetAttr(kind);
        connecting = std::thread([this] {
            source.Connect(kPassport, 60'000);
            for (; source.State() == kConnecting; ++looks) thr_sleep_ms(1);
        });
        sock = sock_accept(listener, 2);
        login = hear(40);
    }
    ~RawRecorder() {
        source.Close();
        sock_close(sock);
        sock_close(listener);
    }
    void accept_login() {
        say(0x01000000, "");
        connecting.join();
    }
    std::string hear(size_t length) {
        std::string text(length, 0);
        for (size_t got = 0; got < length;) {
            const int n = sock_recv(sock, text.data() + got, static_cast<int>(length - got));
            if (n < 0) return "gone";
            got += n;
        }
        return text;
    }
    void say(uint32_t code, const std::string& body, uint8_t magic = kMediaMagic) {
        const PK_HDR header{magic, 0, 20, static_cast<uint32_t>(body.size()), code, 0, 0};
        const std::string packet(reinterpret_cast<const char*>(&header), sizeof header);
        ASSERT_EQ(sock_send(sock, packet.data(), 20), 20);
        if (!body.empty()) sock_send(sock, body.data(), static_cast<int>(body.size()));
    }
    static std::string frame(int32_t stream, int64_t number, int length) {
        std::string body(sizeof stream + sizeof(STREAMHDR) + length, 0);
        memcpy(body.data(), &stream, sizeof stream);
        std::vector<char> block(sizeof(STREAMHDR) + length);
        test::fill_frame(reinterpret_cast<STREAMHDR*>(block.data()), stream, number, length);
        memcpy(body.data() + sizeof stream, block.data(), block.size());
        return body;
    }
    // The numbers of the frames in the next batch.
    std::vector<int64_t> take() {
        std::vector<int64_t> numbers;
        int count = 0, stream;
        while (!source.WaitStream(count)) {
        }
        for (int i = 0; i < count; ++i) {
            STREAMHDR* header;
            EXPECT_EQ(source.GetStream(i, stream, header), 1);
            EXPECT_TRUE(test::is_whole(stream, header));
            numbers.push_back(+header->time);
        }
        return numbers;
    }

    const int listener;
    int sock;
    MdSrcProxyRemote source;
    std::atomic<int> looks = 0;  // how often State was asked while it connected
    std::thread connecting;
    std::string login;
};

TEST(RemoteSource, LogsInAnswersPingsAndReadsFramesOfAnySize) {
    RawRecorder recorder;
    EXPECT_EQ(recorder.login,
              std::string("\xCF\0\x14\0\x14\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\1\0\0\0", 24) +
                  "\1\2\3\4\5\6\7\x8\x9\xA\xB\xC\xD\xE\xF\x10");
    // State returns at once while the recorder has not answered the login.
    const int looks = recorder.looks;
    EXPECT_TRUE(zntest::eventually([&] { return recorder.looks > looks + 1; }))
        << "who looks does not wait for the answer";
    recorder.accept_login();
    ASSERT_EQ(recorder.source.State(), 2u);

    recorder.say(kMediaPing, "");
    EXPECT_EQ(recorder.hear(20).substr(8, 4), std::string("\2\0\0\x9", 4));
    recorder.say(0, "", kControlMagic);  // passed over
    recorder.say(kMediaStreamData, RawRecorder::frame(3, 1, 2'000'000));
    EXPECT_EQ(recorder.take(), std::vector<int64_t>{1});

    // A frame whose lengths lie is passed over, the next one is read.
    std::string lie = RawRecorder::frame(3, 2, 100);
    const int32_t length = 1'000'000;
    memcpy(lie.data() + 4 + offsetof(STREAMHDR, data_length), &length, sizeof length);
    recorder.say(kMediaStreamData, lie);
    recorder.say(kMediaStreamData, RawRecorder::frame(3, 3, 100));
    EXPECT_EQ(recorder.take().back(), 3);

    // Answers that nobody waits for do not spoil the next question.
    MEDINFO info{};
    std::thread asking([&] { EXPECT_EQ(recorder.source.QueryInfo(&info), 1); });
    recorder.hear(20);
    recorder.say(response_to(kMediaStart), "");
    recorder.say(response_to(kMediaInfo), std::string(24, '\7'));
    asking.join();
    EXPECT_EQ(info.stream_count, 0x07070707);

    sock_close(recorder.sock);
    while (recorder.source.State() != kNotConnected) thr_sleep_ms(1);
}

TEST(RemoteSource, AsksWhenALiveLineIsSilent) {
    RawRecorder recorder;
    recorder.accept_login();
    EXPECT_EQ(recorder.hear(20).substr(8, 4), std::string("\0\0\1\0", 4));
    // The connection stays, though the recorder's program does not answer the question: its system
    // has confirmed by TCP that the question came.
    EXPECT_EQ(recorder.source.State(), 2u) << "only the recorder's system need answer";
}

TEST(RemoteSource, StopsReadingWhenNobodyTakesTheFrames) {
    RawRecorder recorder;
    recorder.accept_login();
    for (int64_t i = 1; i <= 201; ++i) recorder.say(kMediaStreamData, RawRecorder::frame(0, i, 10));
    std::vector<int64_t> all;
    size_t largest = 0;
    while (all.size() < 201) {
        const std::vector<int64_t> batch = recorder.take();
        largest = std::max(largest, batch.size());
        all.insert(all.end(), batch.begin(), batch.end());
    }
    EXPECT_LE(largest, 200u);
    EXPECT_EQ(all.back(), 201);
}

// The thread that takes frames is late: it asks for them only after a stop and another start.
TEST(RemoteSource, FramesFromBeforeAStopAreNotHandedOutAfterIt) {
    RawRecorder recorder(kMediaQuery);
    recorder.accept_login();
    MdSrcProxyRemote& source = recorder.source;
    source.Start(1, 100, 200, kStrmForward, -1);
    recorder.say(kMediaStreamData, RawRecorder::frame(0, 100, 10));
    int count = 0, stream;
    STREAMHDR* header;
    while (!source.WaitStream(count)) {
    }
    source.Stop(1);
    source.Start(1, 10, 20, kStrmForward, -1);
    EXPECT_EQ(source.GetStream(0, stream, header), 0);
    recorder.say(kMediaStreamData, RawRecorder::frame(0, 101, 10));
    recorder.say(response_to(kMediaStop), "");
    recorder.say(kMediaStreamData, RawRecorder::frame(0, 10, 10));
    EXPECT_EQ(recorder.take(), std::vector<int64_t>{10});
}

TEST(RemoteSource, ARefusedPassportGetsNothing) {
    test::Recorder recorder(29000);
    MdSrcProxyRemote source;
    source.SetHost(platform::format(u"127.0.0.1:%d", recorder.port()).c_str());
    source.SetAttr(kMediaLive);
    source.Connect(kPassport, 60'000);
    while (source.State() == kConnecting) thr_sleep_ms(1);
    EXPECT_EQ(source.State(), 0u);
}

}  // namespace
}  // namespace zn
