#include <gtest/gtest.h>
#include <string.h>

#include "common/sync/objects.h"
#include "common/sync/threads.h"
#include "media/core/local/local_source.h"
#include "media/core/local/shs_server.h"
#include "media/core/testing/recorder.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

using zntest::eventually;

constexpr int kKey = 29000;
constexpr ZNGUID kPassport{1, 2, 3, {4}};

struct PlainServer : ShsServer {
    PlainServer() {
        SetListenKey(kKey);
        LiveSetVideoStreamCount(2);
        LiveSetAudioStreamCount(2);
        for (int id : {0, 1}) LiveCreateStream(id, 1000, kStreamVideo);
        for (int id : {32, 33}) LiveCreateStream(id, 1000, kStreamAudio);
        EXPECT_EQ(Listen(), 1);
    }
};

TEST(LocalStreams, AreServedByOneRecorderAndOnlyToItsKindsOfSessions) {
    PlainServer server;
    ShsServer second;
    second.SetListenKey(kKey);
    EXPECT_EQ(second.Listen(), 0);

    ShsClient client;
    EXPECT_EQ(client.Connect(kKey, static_cast<shstype>(5), nullptr), 0);
    ASSERT_EQ(client.Connect(kKey, kShsLive, nullptr), 1);
    SHSSBLK* block;
    ASSERT_EQ(client.SessionLock(block), 1);
    EXPECT_EQ(block->info.camera_bits, 3u) << "audio streams are no cameras";
    EXPECT_EQ(block->info.stream_count, 4);
    EXPECT_EQ(block->video_keys[2], -1);
    client.SessionUnlock(0);
    STREAMHDR* header;
    ASSERT_EQ(client.StreamLock(1, header), 1);
    client.StreamUnlock(1);
    EXPECT_EQ(client.StreamLock(2, header), 0);
    ASSERT_EQ(server.LiveStreamLock(1, header, 80 + kVideoCapacity, 1), 1);
    EXPECT_EQ(header->capacity, 812'032);
    server.LiveStreamUnlock(1);
    EXPECT_EQ(server.LiveStreamLock(1, header, 81 + kVideoCapacity, 1), 0);

    server.Close();
    EXPECT_FALSE(client.IsConnected());
    EXPECT_EQ(client.Connect(kKey, kShsLive, nullptr), 0);
}

TEST(LocalStreams, AQueryIsAskedOnceAndAFrameWaitsUntilItIsTaken) {
    PlainServer server;
    MdSrcProxyLocal source;
    source.SetAttr(kMediaQuery);
    EXPECT_EQ(source.Start(1, 0, 0, kStrmForward, 0), 0) << "not connected";
    ASSERT_EQ(source.Connect(kPassport, 0), 1);
    EXPECT_EQ(source.Stop(1), 0) << "nothing is started";
    EXPECT_EQ(source.Start(3, 100, 200, kStrmBackward, -1), 1);
    EXPECT_EQ(source.GoTo(1, 150, 0, 7, 8), 1);  // queued until the first is taken

    shsreq code = kReqNone;
    EXPECT_TRUE(eventually([&] { return server.QueryStreamWork(code) && code == kReqStart; }));
    uint64_t cameras, audio;
    int64_t from, to;
    strmdir direction;
    int32_t extra;
    EXPECT_EQ(server.QueryGetQueryReq(cameras, audio, from, to, direction, extra), 1);
    EXPECT_EQ(cameras * 1000 + from + to, 3300u);
    EXPECT_EQ(direction, kStrmBackward);
    EXPECT_EQ(server.QueryGetQueryReq(cameras, audio, from, to, direction, extra), 0);
    EXPECT_EQ(direction, kStrmForward);
    EXPECT_TRUE(eventually([&] { return server.QueryStreamWork(code) && code == kReqGoto; }));

    server.QuerySetQueryBit(3);
    for (int64_t number : {1, 2}) {
        ASSERT_EQ(server.QueryStreamCheck(0), 1);
        STREAMHDR* header;
        ASSERT_EQ(server.QueryStreamLock(0, header), 1);
        test::fill_frame(header, 0, number, 5000);
        server.QueryStreamUnlock(0);
        EXPECT_EQ(server.QueryStreamUpdate(0), 1);
        EXPECT_EQ(server.QueryStreamUpdate(0), 0) << "the frame is not taken yet";
        EXPECT_EQ(server.QueryStreamCheck(0), 0);

        int count = 0, stream;
        ASSERT_TRUE(eventually([&] { return source.WaitStream(count); }));
        ASSERT_EQ(source.GetStream(0, stream, header), 1);
        EXPECT_EQ(+header->time, number);
        EXPECT_TRUE(test::is_whole(0, header));
        source.ReleaseStream(0);
    }
}

// A console that copies recordings, and what the recorder does for it.
struct Copying : PlainServer {
    MdSrcProxyLocal source;

    explicit Copying(int64_t from) {
        source.SetAttr(kMediaBackup);
        EXPECT_EQ(source.Connect(kPassport, 0), 1);
        EXPECT_EQ(source.Start(1, from, 0, kStrmForward, -1), 1);
        take_start();
    }
    void take_start() {
        shsreq code = kReqNone;
        EXPECT_TRUE(eventually([&] { return BackupStreamWork(code) && code == kReqStart; }));
    }
    void put_picture(int64_t time) {
        STREAMHDR* header;
        ASSERT_EQ(BackupStreamLock(0, header), 1);
        test::fill_frame(header, 0, time, 5000);
        BackupStreamUnlock(0);
        EXPECT_EQ(BackupStreamUpdate(0), 1);
    }
    bool put_sound(int64_t time) {
        constexpr int kLength = 100'000, kRecord = sizeof(AudioRecord) + kLength;
        STREAMHDR* at;
        if (!BackupAudioStreamLock(at, kRecord)) return false;
        auto* const record = reinterpret_cast<AudioRecord*>(at);
        record->channel = 7;
        test::fill_frame(&record->header, 7, time, kLength);
        BackupAudioStreamUpdate(kRecord);
        BackupAudioStreamUnlock();
        return true;
    }
};

TEST(LocalStreams, AConsoleGetsNothingThatAKilledOneHadAskedFor) {
    Copying killed(100);
    killed.put_picture(150);
    killed.put_sound(150);

    MdSrcProxyLocal next;
    next.SetAttr(kMediaBackup);
    ASSERT_EQ(next.Connect(kPassport, 0), 1);
    int count = 0, stream;
    EXPECT_EQ(next.WaitStream(count), 0) << "it has asked for nothing yet";
    EXPECT_EQ(next.Start(1, 10, 0, kStrmForward, -1), 1);
    killed.take_start();
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(next.WaitStream(count), 0) << "the buffers are as before";
    killed.put_picture(10);
    killed.put_sound(11);
    ASSERT_TRUE(eventually([&] { return next.WaitStream(count); }));
    EXPECT_EQ(count, 2);
    for (int i = 0; i < count; ++i) {
        STREAMHDR* header;
        ASSERT_EQ(next.GetStream(i, stream, header), 1);
        EXPECT_EQ(header->time, stream == 7 ? 11 : 10);
        next.ReleaseStream(i);
    }
}

// The thread that takes frames is late: it asks for them only after a stop and another start.
TEST(LocalStreams, FramesFromBeforeAStopAreNotHandedOutAfterIt) {
    Copying recorder(100);
    recorder.put_picture(150);
    recorder.put_sound(150);
    int count = 0, stream;
    STREAMHDR* header;
    ASSERT_TRUE(eventually([&] { return recorder.source.WaitStream(count); }));
    ASSERT_EQ(count, 2);
    recorder.source.Stop(1);
    recorder.source.Start(1, 10, 0, kStrmForward, -1);
    for (int taken : {0, 1}) {
        for (int i : {0, 1}) EXPECT_EQ(recorder.source.GetStream(i, stream, header), 0);
        if (!taken) recorder.take_start();
    }
    recorder.put_picture(10);
    ASSERT_TRUE(eventually([&] { return recorder.source.WaitStream(count); }));
    ASSERT_EQ(recorder.source.GetStream(0, stream, header), 1);
    EXPECT_EQ(+header->time, 10);
    recorder.source.ReleaseStream(0);
}

TEST(LocalStreams, SoundIsHandedOverOneBufferAtATime) {
    Copying copying(0);
    int64_t number = 0;
    const auto write = [&] { return copying.put_sound(number + 1) && ++number; };
    MdSrcProxyLocal& source = copying.source;
    int64_t heard = 0;
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(write());
        EXPECT_FALSE(write()) << "the buffer is full";
        int count = 0, stream;
        ASSERT_TRUE(eventually([&] { return source.WaitStream(count); }));
        EXPECT_EQ(count, 5);
        for (int i = 0; i < count; ++i) {
            STREAMHDR* header;
            ASSERT_EQ(source.GetStream(i, stream, header), 1);
            EXPECT_EQ(stream, 7);
            EXPECT_EQ(+header->time, ++heard);
            EXPECT_TRUE(test::is_whole(7, header));
            source.ReleaseStream(i);
        }
    }
}

TEST(LocalStreams, ALiveConsoleStopsItsOwnSoundOnly) {
    PlainServer server;
    MdSrcProxyLocal listener, other;
    const auto sound_becomes = [&](uint64_t wanted) {
        return eventually([&] {
            uint64_t channels = 0;
            server.LiveStreamWork();
            server.LiveGetAudioBit(channels);
            return channels == wanted;
        });
    };
    for (MdSrcProxyLocal* console : {&listener, &other}) {
        console->SetAttr(kMediaLive);
        ASSERT_EQ(console->Connect(kPassport, 0), 1);
        console->Start(3, 0, 0, kStrmForward, -1);
    }
    listener.StartAudio(2);
    ASSERT_TRUE(sound_becomes(2));
    other.Stop(3);
    other.StartAudio(1);  // once this sound is on, the stop was taken, too
    ASSERT_TRUE(sound_becomes(3));
    listener.Stop(3);
    EXPECT_TRUE(sound_becomes(1));
}

TEST(LocalStreams, WhatAConsoleWritesIntoTheSharedWordsIsNotTrusted) {
    Copying server(0);
    MdSrcProxyLocal& source = server.source;
    ShsClient liar;
    ASSERT_EQ(liar.Connect(kKey, kShsBackup, nullptr), 1);
    SHSSBLK* block;
    ASSERT_EQ(liar.SessionLock(block), 1);
    block->audio_index = 1'000'000;
    block->audio_records[0] = 1'000'000;
    block->event = kEvtData;
    block->updates = ~uint64_t{0};
    liar.SessionUnlock(0);
    STREAMHDR* header;
    ASSERT_EQ(server.BackupStreamLock(0, header), 1);
    test::fill_frame(header, 0, 1, 100);
    header->data_length = 0x7FFFFFFF;
    server.BackupStreamUnlock(0);

    int count = 0;
    source.WaitStream(count);
    for (int i = 0; i < count; ++i) {
        int stream;
        EXPECT_EQ(source.GetStream(i, stream, header), 0);
    }
    EXPECT_EQ(server.BackupAudioStreamLock(header, 100), 1);
    server.BackupAudioStreamUnlock();
}

TEST(LocalStreams, APictureThatTheRecorderWroteWhenItDiedIsNotHandedOut) {
    Copying recorder(0);
    recorder.put_picture(1);
    STREAMHDR* header;
    std::thread([&] {
        ASSERT_EQ(recorder.BackupStreamLock(0, header), 1);
        test::fill_frame(header, 0, 2, 5000);
    }).join();  // a thread that ends with a lock leaves it as a killed program does
    int count = 0, stream;
    ASSERT_TRUE(eventually([&] { return recorder.source.WaitStream(count); }));
    EXPECT_EQ(recorder.source.GetStream(0, stream, header), 0);
}

const zntest::Part sleeper("console that stops with a frame in its hands",
                           [](zntest::Channel& parent) {
                               ShsClient client;
                               if (!client.Connect(kKey, kShsLive, &kPassport)) return 1;
                               STREAMHDR* header;
                               if (!client.StreamLock(0, header)) return 1;
                               parent.say("has it");
                               parent.hear();
                               return 0;
                           });

TEST(LocalStreams, AConsoleThatStopsCostsNoCameraAFrame) {
    test::Recorder recorder(kKey);
    recorder.network.PassportReg(&kPassport);
    ASSERT_EQ(recorder.Listen(), 1);
    zntest::Process console("console that stops with a frame in its hands");
    ASSERT_EQ(console.hear(), "has it");
    console.stop();

    MdSrcProxyLocal source;
    source.SetAttr(kMediaLive);
    EXPECT_EQ(source.Connect(ZNGUID{}, 0), 0) << "nobody knows this passport";
    ASSERT_EQ(source.Connect(kPassport, 0), 1);
    source.Start(0xFFFF, 0, 0, kStrmForward, -1);
    for (int64_t number = 1; number <= 20; ++number) {
        recorder.publish(number, 10'000);
        int count = 0, stream;
        uint64_t seen = 0;
        ASSERT_EQ(source.WaitStream(count), 1);
        for (int i = 0; i < count; ++i) {
            STREAMHDR* header;
            if (!source.GetStream(i, stream, header)) continue;
            if (header->kind == kStrmVideo) seen |= uint64_t{1} << stream;
            EXPECT_EQ(+header->time, number);
            EXPECT_TRUE(test::is_whole(stream, header));
            source.ReleaseStream(i);
        }
        EXPECT_EQ(seen, 0xFFFFu);
    }
    console.kill();
    recorder.publish(21, 10'000);
    STREAMHDR* header;
    EXPECT_EQ(recorder.LiveStreamLock(0, header, 0, 1), 1);
    EXPECT_EQ(+header->time, 21) << "what a dead console held is free again";
    recorder.LiveStreamUnlock(0);
}

}  // namespace
}  // namespace zn
