// The real program znkrostdsvr for a test. It has its own root folder, as if it ran on another PC,
// with a small drive D:, a reserved port, and a few cameras whose pictures the recorder draws
// itself.
//
//     zntest::RealRecorder recorder;
//     recorder.Change<cfgSET_SYSTEM>([](auto& system) { system.uWaterMark = 1; });
//     ASSERT_TRUE(recorder.Start()) << recorder.output();
//     ... connect to 127.0.0.1 at recorder.port() ...
//     EXPECT_EQ(recorder.Stop(), 0);  // a clean end, without reports of the sanitizers
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/record_types.h"
#include "config/setup_manager.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"

namespace zntest {

// A port that no other program gets by chance, because a socket is bound to it. That socket does
// not listen, so a program that is told to use this port can listen there.
class ReservedPort {
 public:
    ReservedPort();
    ~ReservedPort();
    ReservedPort(const ReservedPort&) = delete;
    ReservedPort& operator=(const ReservedPort&) = delete;
    uint16_t number() const { return number_; }
    void Occupy() const;  // makes the port listen, so that no program can

 private:
    int socket_;
    uint16_t number_ = 0;
};

class RealRecorder {
 public:
    struct Options {
        int cameras = 2;  // the others are switched off
        // The room for recordings on drive D:, before old ones are overwritten. With 400 or less,
        // the drive is full from the start. With 0, the PC has no drive D:.
        int room_mb = 1000;
        // Uses the test's own root folder, so that shared memory and window messages reach the
        // recorder. Its settings and recordings are made anew.
        bool on_this_pc = false;
    };
    RealRecorder() : RealRecorder(Options{}) {}
    explicit RealRecorder(Options options);
    // Kills what still runs.
    ~RealRecorder();

    // --- Its PC
    const std::string& root() const { return root_; }
    uint16_t port() const { return port_.number(); }
    std::u16string storage() const;  // its "D:\ZNB", as a path of the test's PC
    // Replaces a file in its root: "cameras", "alarm-inputs", "options".
    void WriteFile(const std::string& name, const std::string& text) const;
    std::string ReadFile(const std::string& name) const;

    // Changes a record in its settings folder, which it reads when it starts.
    template <class Record, class Edit>
    void Change(Edit edit) {
        Record record;
        settings_.Load(&record, zn::kSetupTypeOf<Record>, 1);
        edit(record);
        settings_.Save(&record, zn::kSetupTypeOf<Record>);
    }

    // --- Its life; it may be started again after each end.
    // Waits until the recorder prints that it records. Without a picture to record for some
    // seconds, it prints that it is listening, and this waits no longer. False when it ends first.
    bool Start();
    void Launch(const std::vector<std::string>& arguments = {"--allocate"});  // returns at once
    int Stop();  // SIGTERM; its exit code, or -signal
    void Kill();
    int Wait();  // for its own end
    pid_t pid() const { return process_ ? process_->pid() : -1; }

    // What it has printed since its last start: after the first lines, its event log.
    std::string output() const { return ReadFile("output"); }
    bool WaitForOutput(const std::string& text) const;

 private:
    bool has_ended() const;

    TempFolder folder_;
    std::string root_;
    zn::SetupManager settings_;
    const ReservedPort port_;
    std::unique_ptr<Process> process_;
};

}  // namespace zntest
