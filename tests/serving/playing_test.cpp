// Recordings as consoles get them, over the network and in shared memory.
#include <gmock/gmock.h>
#include <unistd.h>

#include <map>

#include "common/time/clocks.h"
#include "media/core/local/local_source.h"
#include "platform/disks/drives.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;

// A stream in short: "F0-9" for the pictures 0 to 9 of the front camera, counted from noon, "!1"
// after a picture whose state is 1 and not the ordinary 2, and "end", "next" or "none" for a
// marker.
class Summary {
 public:
    // False at the last block of the stream.
    bool Add(const Streamed& block) {
        // Sound is counted but leaves no word in the text, because its place between the pictures
        // is not fixed.
        if (block.sound) return ++sounds, true;
        if (block.is_marker()) {
            // Feature 7 carries the time at which the console should go on. Without it `next` is
            // 0, and the marker reads "end" or "none".
            next = block.feature == 7 ? block.feature_value : 0;
            marker = block;
            Append(block.state == 1 ? "end" : next ? "next" : "none");
            return false;
        }
        EXPECT_EQ(block.data, picture_of(block.camera, block.time));
        const int64_t number = (block.time - noon()) / kTick, step = block.direction ? 1 : -1;
        // A picture that follows the last one in the direction of play only replaces the end of
        // the run. F10, F11 and F12 make the word "F10" and the run "-11", then "-12", so the text
        // is "F10-12". A gap or another camera begins a new word.
        if (block.camera == camera_ && number == last_ + step) {
            run_ = "-" + std::to_string(number);
        } else {
            const std::map<int, std::string> kNames = {
                {kFront, "F"}, {kBack, "B"}, {kDoor, "D"}, {kYard, "Y"}};
            Append(kNames.at(block.camera) + std::to_string(number));
        }
        camera_ = block.camera;
        last_ = number;
        record_types |= block.feature == 6 ? block.feature_value : 0;
        // The state closes the word: with no camera remembered, even the very next picture starts
        // a new one. That is why two thumbnails in a row stay apart, as in "F18000!3
        // F18000-18002!3".
        if (block.state != 2) {
            run_ += "!" + std::to_string(block.state);
            camera_ = -1;
        }
        // State 3 ends one thumbnail, and more may follow. Any other state than 2, such as 1 or 4,
        // ends the stream.
        return block.state == 2 || block.state == 3;
    }
    std::string text() const { return text_ + run_; }

    int sounds = 0;
    int64_t record_types = 0;
    utime next = 0;
    std::optional<Streamed> marker;

 private:
    // The open run belongs to the word before, so it must be written out before the space and the
    // new word.
    void Append(const std::string& word) {
        text_ += run_ + (text_.empty() ? "" : " ") + word;
        run_.clear();
    }

    std::string text_, run_;
    int camera_ = -1;
    int64_t last_ = 0;
};

// Pictures of the front camera lie exactly on these times. Those of the back camera come half a
// tick later, so B23 is at at(23) + kTick / 2.
utime at(int picture) { return noon() + picture * kTick; }

utime earlier_midnight() {
    SYSTEMTIME day = utime_to_localstm(earlier());
    day.wHour = 0;
    return get_previous_day(day, 0);
}

// The number of the front camera's first picture after its pause.
const int kLater = 30 * kMinute / kTick;

// The body is 3 * 8 + 3 * 4 = 36 bytes. One byte more is refused with result 2, as a case below
// shows.
Bytes step(uint64_t cameras, utime time, utime limit, bool forward, bool from_key_frame) {
    return Bytes().u64(cameras).u64(time).u64(limit).u32(forward).u32(from_key_frame).u32(0);
}

Bytes go_to(uint64_t cameras, utime time, utime limit, bool from_key_frame, bool exactly) {
    return Bytes().u64(cameras).u64(time).u64(limit).u32(from_key_frame).u32(exactly);
}

// Both cameras are asked for, but the streams that the cases expect hold pictures of the front
// camera alone.
Bytes thumbnails(utime from, utime to, uint32_t minutes) {
    return Bytes().u64(kFrontBit | kBackBit).u64(from).u64(to).u32(minutes);
}

class Playing : public testing::Test {
 protected:
    // The recordings are made before the recorder starts, and the login needs a running recorder,
    // so `console` is filled last. If the start fails, the assertion keeps the test body from
    // running with an empty `console`.
    void SetUp() override {
        recorder.RecordEarlierDays();
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        console.emplace(recorder.LogIn());
    }
    void TearDown() override { EXPECT_EQ(recorder.Stop(), 0) << recorder.output(); }

    Summary Remote(uint32_t kind, const Bytes& start, uint64_t sound = 0) {
        Peer media = recorder.OpenMedia(*console, kind);
        media.Send(packet(kMedia, 0x1000A, Bytes().u64(sound)));
        // The sound request before this one is not awaited. If it had an answer, AskMedia would
        // return that one here, and the code would not fit.
        EXPECT_EQ(media.AskMedia(0x10003, start).code, kAnswer + 0x10003);
        Summary summary;
        // Nothing is read after the last block, because waiting for another would cost the 60
        // seconds of Receive.
        for (auto block = media.NextStreamed(); block && summary.Add(*block);) {
            block = media.NextStreamed();
        }
        return summary;
    }

    std::unique_ptr<MdSrcProxyLocal> Source(uint32_t flags) {
        auto source = std::make_unique<MdSrcProxyLocal>();
        source->SetAttr(flags);
        EXPECT_TRUE(source->Connect(console->passport.get<ZNGUID>(0), 0));
        return source;
    }

    // Takes the stream like a console, which stops the source at the end.
    static Summary Take(MdSrc& source, bool stop = true) {
        Summary summary;
        bool more = true;
        // A source that never sends its last block leaves a short text after a minute, so the test
        // fails and does not hang.
        for (const int64_t end = hqtime_now_ms() + 60'000; more && hqtime_now_ms() < end;) {
            int count = 0;
            if (!source.WaitStream(count)) usleep(200);
            // The last block can come in the middle of a batch. What lies behind it is left alone.
            for (int i = 0; more && i < count; ++i) {
                int32_t camera;
                STREAMHDR* block;
                if (!source.GetStream(i, camera, block)) continue;
                // The block lies in the source's memory until ReleaseStream, so its header of 80
                // bytes, its data and its features are copied first.
                more = summary.Add(Streamed::Of(
                    camera, Bytes().add(block, 80 + block->data_length + block->features_length)));
                source.ReleaseStream(i);
            }
        }
        // The thumbnail test passes false, because it sends further requests to the same session
        // and reads their pictures from this source.
        if (stop) source.Stop(kEveryCamera);
        return summary;
    }

    ServedRecorder recorder;
    std::optional<Peer> console;
};

TEST_F(Playing, RangesOverTheNetwork) {
    // Key frames of these two cameras are the pictures 0, 10, 20 and so on. Playing from 15
    // therefore begins with F10, and playing backwards from 45 to 33 goes down to F30. The front
    // camera pauses after picture 99 and goes on with 18000, which is kLater. A limit of at(2) for
    // both cameras stops after F2, and the next time is that of B2, half a tick later.
    const struct {
        uint32_t kind;
        Bytes start;
        std::string stream;
        utime next = 0;
    } kCases[] = {
        {2, range(kFrontBit, at(15)), "F10-99 F18000-18019 end"},
        {2, range(kFrontBit, at(15), at(30)), "F10-30 next", at(31)},
        {2, range(kFrontBit, at(90), at(200)), "F90-99 next", at(kLater)},
        {2, range(kFrontBit | kBackBit, at(0), at(2)), "F0 B0 F1 B1 F2 next", at(2) + kTick / 2},
        {2, range(kBackBit, 0), "B0-99 end"},
        {2, range(kBackBit, now()), "end"},
        {2, range(kBackBit, INT64_MIN, 0, false), "end"},
        {2, range(kBackBit, INT64_MAX, 0, false), "B99-0 end"},
        {2, range(kFrontBit, at(25), 0, false), "F25-0 next", earlier_midnight()},
        {2, range(kFrontBit, at(45), at(30), false), "F45-30 next", at(29)},
        {2, range(kFrontBit, at(45), at(33), false), "F45-30 end"},
        {2, range(kFrontBit, at(200), at(150), false), "next", at(99)},
        {3, range(kFrontBit, at(15), at(30) - 1), "F10-30!1"},
        {3, range(kBackBit, at(0), now()), "B0-99 end"},
        {3, range(kFrontBit, at(200), at(300)), "end"},
        {4, range(kFrontBit, at(15), at(30)), "F10-30!4"},
        {4, range(kFrontBit, at(45), at(33), false), "F45-30!1"},
        {4, range(kFrontBit, at(200), at(300)), "none"},
        {4, range(kBackBit, at(90)), "B90-99 end"},
    };
    for (const auto& row : kCases) {
        const Summary summary = Remote(row.kind, row.start);
        EXPECT_EQ(summary.text(), row.stream) << "case " << &row - kCases;
        EXPECT_EQ(summary.next, row.next) << row.stream;
        // Pictures of a backup carry their record type, which is 1 here. In the other kinds, and
        // in a backup without pictures, the sum stays 0.
        EXPECT_EQ(summary.record_types, row.kind == 3 && row.stream != "end") << row.stream;
        // A marker must name a camera that the console has started, because consoles ignore all
        // others.
        EXPECT_TRUE(!summary.marker || row.start.get<uint64_t>(0) >> summary.marker->camera & 1);
    }
    // Here the sound of the front camera is asked for too. 18000 ticks are 30 minutes, so a tick
    // is a tenth of a second, and the pictures 0 to 99 last ten seconds.
    const Summary backup = Remote(3, range(kFrontBit, at(0)), kFrontBit);
    EXPECT_GE(backup.sounds, 9);
    EXPECT_EQ(backup.marker->feature, 6);
}

TEST_F(Playing, SinglePicturesOverTheNetwork) {
    constexpr uint64_t kBoth = kFrontBit | kBackBit;
    // A step forward from at(13) + 1 finds B13 first, and the key frame flag adds the pictures
    // from B10 on. Thumbnails every ten minutes from just before F2 give F2 with its pictures
    // since F0. The next point lies in the pause and gives F18000, and the point after 30 minutes
    // gives F18002. The request 0x10009 has room for ten times: no picture lies at at(5) + 1, so
    // that one is passed over.
    const struct {
        uint32_t code;
        Bytes request;
        std::string stream;
        // `answer` takes the code of its own row unless the row names another. The two rows whose
        // exact time or empty camera set finds nothing expect 0x10004 in its place.
        uint32_t result = 0, answer = code;
    } kCases[] = {
        {0x10006, step(kBoth, at(13), 0, true, false), "F13!1"},
        {0x10006, step(kBoth, at(13) + 1, 0, true, true), "B10-13!1"},
        {0x10006, step(kBoth, at(13), 0, false, false), "F13-10!1"},
        {0x10006, step(kBoth, at(200), at(300), true, true), "end"},
        {0x10006, step(kBoth, at(13), 0, true, true).u8(0), "", 2},
        {0x10007, go_to(kBoth, at(23) - 1, 0, true, false), "F20-23!1"},
        {0x10007, go_to(kBoth, at(23) + kTick / 2, 0, false, true), "B23!1"},
        {0x10007, go_to(kBoth, at(23) + 1, 0, true, true), "end", 1, 0x10004},
        {0x10007, go_to(0, at(23), 0, true, false), "end", 1, 0x10004},
        {0x10008, thumbnails(at(2) - 1, noon() + kHour, 10), "F0-2!3 F18000!3 F18000-18002!3 end"},
        {0x10008, thumbnails(at(2), at(3), 1), "F0-2!3"},
        {0x10008, thumbnails(at(2), at(1), 1), ""},
        {0x10008, thumbnails(at(2), at(3), 0), "", 2},
        {0x10009, Bytes().u64(kBoth).u64(at(11)).u64(at(5) + 1).u64(at(0)).add(Bytes(56)),
         "F10-11!3 F0!3"},
        {0x10009, Bytes().u64(kBoth).add(Bytes(80)), "end"},
        {0x10002, range(kBoth, at(0)), ""},
        {0x10002, range(kBoth, now()), "", 1},
        {0x10001, Bytes().u32(40), "", 1},
    };
    // All rows run over one connection, so a refused request must not spoil those that come after
    // it.
    Peer media = recorder.OpenMedia(*console, 2);
    for (const auto& row : kCases) {
        SCOPED_TRACE(&row - kCases);
        const Packet answer = media.AskMedia(row.code, row.request);
        EXPECT_EQ(answer.code, kAnswer + row.answer);
        EXPECT_EQ(answer.result, row.result);
        // Result 2 comes with the magic of control packets, although the request was a media
        // packet.
        EXPECT_EQ(answer.magic, row.result == 2 ? kControl : kMedia);
        // The pictures come before the answer, so AskMedia has already put them into `unasked`.
        // Emptying it shows the whole stream without waiting, even where no picture is expected.
        Summary summary;
        while (!media.unasked.empty()) summary.Add(*media.NextStreamed());
        EXPECT_EQ(summary.text(), row.stream);
    }
    // The body begins with its own length: 4 + 4 + 8 + 8 = 24.
    EXPECT_EQ(media.AskMedia(0x10000).body, Bytes().u32(24).u32(0x10200002).u64(16).u64(0xFFFF));
}

TEST_F(Playing, PlaybackInSharedMemory) {
    // Most rows repeat network cases. Playing backwards from 45 to 33 differs: it also goes down
    // to F30, but here the marker names picture 29 as the next one, where the network stream just
    // ends.
    const struct {
        uint64_t cameras;
        utime from, to;
        strmdir direction;
        std::string stream;
        utime next = 0;
    } kCases[] = {
        {kFrontBit, at(15), 0, kStrmForward, "F10-99 F18000-18019 end"},
        {kFrontBit, at(15), at(30), kStrmForward, "F10-30 next", at(31)},
        {kBackBit, now(), 0, kStrmForward, "end"},
        {kBackBit, now(), 0, kStrmBackward, "B99-0 end"},
        {kFrontBit, at(25), 0, kStrmBackward, "F25-0 next", earlier_midnight()},
        {kFrontBit, at(45), at(33), kStrmBackward, "F45-30 next", at(29)},
        {kFrontBit, at(200), at(150), kStrmBackward, "next", at(99)},
    };
    // One source serves all rows. Take stops it after each stream, before the next Start.
    const auto source = Source(kMediaQuery);
    for (const auto& row : kCases) {
        source->Start(row.cameras, row.from, row.to, row.direction, 0);
        const Summary summary = Take(*source);
        EXPECT_EQ(summary.text(), row.stream);
        EXPECT_EQ(summary.next, row.next) << row.stream;
    }
    // Backwards, each camera plays down to the key frame that its pictures need: the yard to 24015,
    // the door to 24010. The door must get there although the yard has ended before.
    source->Start(1 << kDoor | 1 << kYard, at(24'017), at(24'016), kStrmBackward, 0);
    // The console may take several pictures of one camera before the other's.
    EXPECT_THAT(Take(*source).text(), testing::ContainsRegex("D(240..-)?24010 "));
    source->Step(kFrontBit, at(13), 0, kStrmBackward, 0, 0);
    EXPECT_EQ(Take(*source).text(), "F13-10!1");
    // F23 lies just before the start and B23 half a tick after it, so B23 is the first picture
    // found, sent from its key frame B20. The two requests below find nothing: one has its limit
    // before its start, the other lies in the pause.
    source->GoTo(kFrontBit | kBackBit, at(23) + 1, at(24), 1, 0);
    EXPECT_EQ(Take(*source).text(), "B20-23!1");
    source->GoTo(kFrontBit | kBackBit, at(23) + 1, at(23), 1, 0);
    EXPECT_EQ(Take(*source).text(), "end");
    source->GoTo(kFrontBit, at(200), at(300), 1, 0);
    EXPECT_EQ(Take(*source).text(), "end");
}

TEST_F(Playing, BackupsAndSearchesInSharedMemoryRunBesideEachOther) {
    const auto backup = Source(kMediaBackup), search = Source(kMediaAdvancedQuery);
    backup->StartAudio(kFrontBit);
    // Nobody reads the backup until the search has ended. A search that had to wait for it would
    // run into the time limit of Take.
    backup->Start(kFrontBit, at(0), at(99), kStrmForward, 0);
    search->Start(kFrontBit | kBackBit, at(10) - 1, at(12), kStrmForward, 0);
    // B12 is missing because it lies half a tick after the limit.
    EXPECT_EQ(Take(*search).text(), "F10 B10 F11 B11 F12 end");
    const Summary copied = Take(*backup);
    EXPECT_EQ(copied.text(), "F0-99 end");
    EXPECT_EQ(copied.record_types, 1);
    EXPECT_GE(copied.sounds, 9);

    // None of our consoles asks for thumbnails in this way, so the test writes the request itself.
    const auto ask = [&](const Bytes& parameters) {
        ShsClient client;
        SHSSBLK* words;
        const ZNGUID passport = console->passport.get<ZNGUID>(0);
        ASSERT_TRUE(client.Connect(kDefaultListenKey, kShsAdvQuery, &passport));
        // The request word is shared with the recorder, so it is written only while the session is
        // locked and no other request waits. The parameters go in first. The lock is given back in
        // both cases, and a busy session is tried again.
        ASSERT_TRUE(eventually([&] {
            if (!client.SessionLock(words)) return false;
            const bool free = words->request == kReqNone;
            if (free) std::ranges::copy(parameters, words->parameters);
            if (free) words->request = kReqThumbSearch;
            client.SessionUnlock(1);
            return free;
        }));
    };
    // Starting at the present brings nothing but the end marker. The source stays started, so the
    // pictures that follow can only come from the requests below.
    search->Start(kFrontBit, now(), 0, kStrmForward, 0);
    EXPECT_EQ(Take(*search, false).text(), "end");
    // The second point, after 40 minutes, lies behind the last picture, 18019, so there is one
    // thumbnail.
    ask(thumbnails(at(2) - 1, noon() + kHour, 40));
    EXPECT_EQ(Take(*search, false).text(), "F0-2!3 end");
    // An interval of 0 just ends the stream here, while the network refuses it with result 2.
    ask(thumbnails(at(0), at(9), 0));
    EXPECT_EQ(Take(*search, false).text(), "end");
}

TEST(Reallocation, WaitsForNoConsoleAndDisturbsNoPlaying) {
    constexpr int kPictures = 1000;  // more than the sockets hold
    ServedRecorder recorder;
    recorder.RecordLong(kFront, kPictures, kTick, 30'000);
    platform::set_drive({u'E', platform::DriveKind::kFixed, false, true, u"More",
                         recorder.root() + "/e", uint64_t{3} << 30});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Peer console = recorder.LogIn(), paused = recorder.OpenMedia(console, 2);
    // From here on nobody reads this connection until the drives are changed, so the recorder is
    // stuck in the middle of sending.
    paused.AskMedia(0x10003, range(kFrontBit, noon()));

    Bytes drives = console.Ask(255).body.part(4);
    // The list has entries of 320 bytes. This makes sure that the third is drive E before its flag
    // at byte 2 * 320 + 24 = 664 is flipped.
    ASSERT_EQ(drives.get<uint32_t>(2 * 320 + 12), uint32_t{'E'});
    drives[2 * 320 + 24] ^= 1;
    // The answer must come although `paused` has not been read.
    EXPECT_EQ(console.Ask(256, Bytes().u32(drives.size()).u32(0).add(drives)).result, 0u);
    const auto pictures = [&] {
        int count = 0;
        while (!paused.NextStreamed().value().is_marker()) ++count;
        return count;
    };
    // Exactly this count shows that the change cost the playing console no picture and gave it
    // none twice.
    EXPECT_EQ(pictures(), kPictures);
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
    platform::detach_drive(u'E');
}

TEST_F(Playing, ThePicturesOfTheLastSecondAreThereOnRequest) {
    Peer live = recorder.OpenMedia(*console, 1);
    live.AskMedia(0x10003, range(1));
    const utime seen = live.NextStreamed().value().time;
    // The wait goes by the times in the pictures and not by the clock, so it ends when the stream
    // itself is a second further.
    while (live.NextStreamed().value().time < seen + kSecond) {
    }
    EXPECT_GE(recorder.RecordedTimes(0, seen, 0).back(), seen);
}

}  // namespace
}  // namespace zntest
