// The port is open to everybody, on a machine whose first duty is to go on recording.
// ZN_FUZZ_SECONDS makes the run longer, and another ZN_FUZZ_SEED gives other requests.
#include <gtest/gtest.h>
#include <sys/ioctl.h>
#include <sys/resource.h>
#include <unistd.h>

#include <map>
#include <random>

#include "common/time/clocks.h"
#include "config/records/devices.h"
#include "config/records/ptz.h"
#include "platform/text/format.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;

int setting(const char* name, int otherwise) {
    const char* const value = getenv(name);
    return value ? atoi(value) : otherwise;
}

// Requests of all codes, from numbers that mean something and from noise.
class Fuzzer {
 public:
    Fuzzer(const ServedRecorder& recorder, unsigned seed) : recorder_(recorder), random_(seed) {}

    // Sends many requests over a new connection. False when the recorder neither answers nor hangs
    // up.
    bool Round() {
        // Each round comes from another PC, because a PC whose logins were refused has to wait.
        const int from = 100 + rounds_++;
        Peer console = recorder_.LogIn(u"fuzzer", from), peer(recorder_.port(), from);
        const int kind = Below(7);
        const bool media = kind >= 1 && kind <= 4;
        if (media) peer.OpenMedia(kind, console.passport);
        if (kind > 4) peer.LogIn(u"fuzzer", kPassword);
        for (int i = 0; i < 50; ++i, ++packets) {
            const bool broken = Below(200) == 0;
            Bytes bytes = Below(20) == 0 ? Below(2) ? MediaRequest() : Request()
                          : media ? MediaRequest()
                                         : Request();
            if (broken) bytes[Below(8)] = Below(256);
            if (Below(10) == 0) bytes = SavingOf(console);
            peer.Send(bytes);
            if (broken) return true;
            if (!Settles(peer)) return false;
        }
        return true;
    }

    int64_t packets = 0;

 private:
    int Below(size_t end) { return static_cast<int>(random_() % end); }

    // Reads up to the answer of a request that is always answered, if only by a refusal.
    static bool Settles(Peer& peer) {
        peer.Send(packet(kControl, 254));
        while (const std::optional<Packet> got = peer.Receive()) {
            if (got->code == kAnswer + 254) return true;
        }
        return peer.IsDropped();
    }

    uint64_t Number() {
        const int64_t kTelling[] = {0,      1,         2,         Below(45), Below(45), -1,
                                    0xFFFF, INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN};
        return Below(8) ? kTelling[Below(std::size(kTelling))] : random_();
    }
    uint64_t Time() {
        const utime near[] = {noon(), earlier(), noon() + 30 * kMinute, now()};
        return Below(3) ? near[Below(4)] + (Below(240) - 40) * kTick / 2 : Number();
    }
    Bytes Body(size_t length) {
        Bytes body;
        if (Below(2)) body.u64(Below(2) ? random_() : Number()).u64(Time()).u64(Time());
        while (body.size() < length) Below(8) ? body.u32(Number()) : body.u64(Time());
        body.resize(length);
        return body;
    }

    Bytes Request() {
        // This request makes the recorder call an address. It names one of this machine, so that
        // nobody else is called.
        if (Below(50) == 0) return packet(kControl, 302, Bytes().u32(0x7F00FFFE).add(Body(84)));
        if (Below(20) == 0) return Below(2) ? Turn() : SearchOfTills();
        const int kFirst[] = {0, 50, 100, 110, 116, 200, 250, 253, 300, 350, 400, 450, 500};
        uint32_t code = kFirst[Below(std::size(kFirst))] + Below(Below(2) ? 3 : 10);
        if (code == 302 || Below(30) == 0) code = random_() | 0x400;
        const int kLongest[] = {16, 40, 40, 250, 1100, 3600};
        return packet(kControl, code, Body(Below(kLongest[Below(std::size(kLongest))])));
    }

    Bytes Turn() {
        const int command = 100 * (2 + Below(7)) + Below(15);
        return packet(kControl, 50, Bytes().u32(Below(2)).u32(command).u32(Number()));
    }

    Bytes SearchOfTills() {
        const char16_t* const kFields[] = {u"", u"ItemName", u"ItemUnitCost", u"TOTAL", u"';--"};
        std::u16string text(Below(30), 0);
        for (char16_t& c : text) c = Below(8) ? u"019.,-e'% "[Below(10)] : random_();
        Bytes body = Bytes().u32(Below(2)).u32(Below(3)).u64(Time()).u64(Time());
        body.u32(Number()).u32(Number()).text(text, 30).text(kFields[Below(5)], 20).u32(Number());
        return packet(kControl, 500, body);
    }

    Bytes MediaRequest() {
        const size_t kLengths[] = {0, 4, 32, 32, 8, 0, 36, 32, 28, 88, 8, 8};
        const int number = Below(std::size(kLengths));
        Bytes body = Bytes().u64(Below(4) ? random_() : Number()).u64(Time()).u64(Time());
        body.add(Body(70)).resize(Below(20) ? kLengths[number] : Below(90));
        return packet(kMedia, 0x10000 + number, body);
    }

    // A request to save a record, with a few of its bytes changed. The record is empty when the
    // recorder gives no answer.
    Bytes SavingOf(Peer& console) {
        const int kTypes[] = {5, 6, 7, 14, 15, 16, 22, 25, 32, 36, 39};
        Bytes body = console.Ask(400, Bytes().u32(kTypes[Below(std::size(kTypes))])).body;
        for (int i = body.size() < 10 ? 0 : Below(4); i > 0; --i) {
            body[8 + Below(body.size() / 2 - 4) * 2] = "019-<>\"/ &"[Below(10)];
        }
        return packet(kControl, 401, body);
    }

    const ServedRecorder& recorder_;
    std::mt19937_64 random_;
    int rounds_ = 0;
};

// A user who takes all that he can get: backups that he does not read, from one PC, and the
// largest bodies, never finished, from several.
std::deque<Peer> greedy_connections(const ServedRecorder& recorder) {
    constexpr int kFrom = 10;
    std::deque<Peer> held;
    const Bytes passport = held.emplace_back(recorder.LogIn(u"greedy", kFrom)).passport;
    while (held.size() < 1000) {
        Peer backup(recorder.port(), kFrom);
        if (backup.OpenMedia(3, passport) != 0) {
            EXPECT_NE(backup.OpenMedia(3, passport), 0u) << "nor the next time";
            break;
        }
        backup.Send(packet(kMedia, 0x10003, range(kEveryCamera, noon())));
        held.push_back(std::move(backup));
    }
    EXPECT_EQ(held.size(), 64u);
    EXPECT_EQ(Peer(recorder.port(), kFrom).LogIn(u"greedy", kPassword), 12u);

    const Bytes largest(0xA00000 - 20);
    Bytes unfinished = packet(kControl, 101, largest);
    unfinished.pop_back();
    for (int i = 1; i <= 3; ++i) {
        Peer& peer = held.emplace_back(recorder.LogIn(u"greedy", kFrom + i));
        // The recorder frees the room of this body when it answers, and keeps the room of the next
        // one.
        EXPECT_EQ(peer.Ask(101, largest).result, 0u);
        EXPECT_TRUE(peer.Send(unfinished));
    }
    Peer one_more = recorder.LogIn(u"greedy", kFrom + 4);
    one_more.Send(unfinished);
    EXPECT_TRUE(one_more.IsDropped());
    EXPECT_EQ(recorder.LogIn(kOwner, kFrom + 4).Ask(101, largest).result, 0u);
    return held;
}

// A machine that stands still for seconds loses pictures by itself, so single gaps are only
// printed.
void expect_recorded(const ServedRecorder& recorder, int camera, utime from, utime to) {
    const std::vector<utime> times = recorder.RecordedTimes(camera, from, to);
    ASSERT_GT(std::ssize(times), (to - from) / kTick / 2);
    EXPECT_GT(times.back(), to - 5 * kSecond);
    const utime span = times.back() - times.front();
    for (size_t i = 1; i < times.size(); ++i) {
        const utime gap = times[i] - times[i - 1];
        if (gap < kTick * 3 / 2) continue;
        std::cout << "no picture for " << gap << " ms, at " << times[i - 1] - from << " ms\n";
    }
    std::cout << "camera " << camera << ": " << times.size() << " pictures in " << span << " of "
              << to - from << " ms, " << (span + kTick / 2) / kTick + 1 - std::ssize(times)
              << " lost\n";
}

TEST(Hostile, TheRecorderGoesOnRecordingAndLetsTheOwnerIn) {
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);

    ServedRecorder recorder(2);
    recorder.RecordEarlierDays();
    // This PTZ camera and this till are not plugged in, but requests still reach the camera's
    // script and the till's database.
    recorder.Change<cfgSET_PTZ_CAM>(
        [](auto& all) { all.items[0] = {1, u"Pelco D", 9600, 1, 3, 0, 0, 8, 1}; });
    recorder.Change<cfgSET_POS_SETTING_LIST>([](auto& tills) { tills.items = {{.uPort = 2}}; });
    recorder.KeepReceipt(noon());
    // Only rights that stop neither a recorder nor its recording when they are used as meant.
    recorder.AddUser(u"fuzzer",
                     {31, 32, 33, 34, 36, 51, 52, 105, 112, 131, 141, 155, 161, 162, 178});
    recorder.AddUser(u"greedy", {52});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    const utime begun = now();

    Peer idle = recorder.LogIn();
    Peer stopped = recorder.OpenMedia(idle, 1), paused = recorder.OpenMedia(idle, 2);
    stopped.Send(packet(kMedia, 0x1000A, Bytes().u64(kEveryCamera)));
    stopped.Send(packet(kMedia, 0x10003, range(kEveryCamera)));
    for (int i = 0; i < 1000; ++i)
        paused.Send(packet(kMedia, 0x10003, range(kEveryCamera, noon())));
    Peer deaf = recorder.LogIn();
    deaf.Ask(103, Bytes().u64(0xFFFF).u32(0));
    for (int i = 0; i < 100; ++i) deaf.Send(packet(kControl, 109));
    const std::deque<Peer> greedy = greedy_connections(recorder);

    Peer owner(recorder.port(), 3), hesitant(recorder.port(), 3);
    std::deque<Peer> silent;
    for (int i = 0; i < 1000; ++i) silent.emplace_back(recorder.port(), 4);
    EXPECT_EQ(owner.LogIn(kOwner, kPassword), 0u);

    Fuzzer fuzzer(recorder, setting("ZN_FUZZ_SEED", 1));
    // The run ends after a number of packets, because a busy PC would send fewer in a fixed time.
    constexpr int kPackets = 10'000;
    const int64_t end = hqtime_now_ms() + setting("ZN_FUZZ_SECONDS", 0) * kSecond;
    while ((fuzzer.packets < kPackets || hqtime_now_ms() < end) && !HasFailure()) {
        ASSERT_TRUE(fuzzer.Round()) << recorder.output();
        silent.pop_front();
        silent.emplace_back(recorder.port(), 4);
    }
    ASSERT_FALSE(HasFailure()) << recorder.output();
    EXPECT_TRUE(hesitant.IsDropped());
    EXPECT_EQ(idle.Ask(101).result, 0u);
    recorder.LogIn(kOwner, 5);

    const utime ended = now();
    std::cout << fuzzer.packets << " packets\n";
    for (const int camera : {0, 1}) expect_recorded(recorder, camera, begun, ended);
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

TEST(Hostile, OnlyThePcThatGuessesPasswordsHasToWait) {
    ServedRecorder recorder;
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    std::deque<Peer> guessing;
    for (int i = 0; i < 100; i++) {
        guessing.emplace_back(recorder.port(), kRemote);
        guessing.back().Send(packet(kControl, 0, login_body(kOwner, u"guess")));
    }
    std::map<uint32_t, int> results;
    for (Peer& peer : guessing) ++results[peer.Receive().value_or(Packet()).result];
    EXPECT_LT(results[4], 40) << "were told that it is the wrong one";
    recorder.LogIn(kOwner, 3);
    recorder.LogIn(kOwner, kLocal);
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
    const std::string log = recorder.output();
    EXPECT_NE(log.find("Client is denied(invalid password)"), log.npos);
}

TEST(Hostile, ConsolesThatReadNoAnswersDelayNobodyElse) {
    ServedRecorder recorder;
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Bytes questions;
    for (int i = 0; i < 5000; i++) questions.add(packet(kControl, 400, Bytes().u32(1)));
    std::deque<Peer> deaf;
    for (int i = 0; i < 4; i++) deaf.emplace_back(recorder.LogIn()).Send(questions);
    const auto unread = [&] {
        int count = 0;
        for (const Peer& peer : deaf) {
            int more = 0;
            ioctl(peer.socket(), FIONREAD, &more);
            count += more;
        }
        return count;
    };
    EXPECT_TRUE(eventually([&] {
        const int before = unread();
        return usleep(500'000), unread() == before;
    }));
    EXPECT_EQ(recorder.LogIn().Ask(400, Bytes().u32(1)).result, 0u);
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

TEST(Hostile, TheOwnerGetsInFromHisPcWhileManyOthersGuess) {
    constexpr int kOwnPc = 3, kOthers = 1000;
    ServedRecorder recorder;
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    recorder.LogIn(kOwner, kOwnPc);
    ASSERT_EQ(recorder.Stop(), 0);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    std::map<uint32_t, int> results;
    for (int i = 0; i < 150; i++) {
        const std::u16string guess = platform::format(u"%04d", i);
        ++results[Peer(recorder.port(), kOthers + i).LogIn(kOwner, guess)];
    }
    EXPECT_LT(results[4], 110) << "were told that it is the wrong one";
    recorder.LogIn(kOwner, kOwnPc);
    EXPECT_TRUE(recorder.WaitForOutput("Somebody is guessing the password of owner"));
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

}  // namespace
}  // namespace zntest
