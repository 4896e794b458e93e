/*
 * Checks when the pictures module is loaded, how a program that uses it ends, and what printing
 * leaves on disk. The first test starts a second process, which reports whether Qt is mapped
 * before and after its first text, then ends on a signal. The second prints PDF files in this
 * process and looks at the results, also when the file cannot be completed or created.
 */
#include "platform/drawing/module/module.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "platform/files/paths.h"
#include "platform/testing/sheet.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

std::string content_of(const std::string& path) {
    return (std::ostringstream() << std::ifstream(path).rdbuf()).str();
}

const char* qt_state() {
    return content_of("/proc/self/maps").find("libQt") == std::string::npos ? "no Qt" : "Qt";
}

const zntest::Part late_writer("writes late", [](zntest::Channel& parent) {
    return run_beside_pictures([&] {
        sigset_t stop;
        sigemptyset(&stop);
        sigaddset(&stop, SIGTERM);
        // Blocked, the signal stays pending until sigwait takes it, even if it comes early;
        // otherwise its default action would kill the process.
        pthread_sigmask(SIG_BLOCK, &stop, nullptr);
        zntest::Sheet sheet(20, 20);
        SelectObject(sheet, create_font(u"Inter", 12));
        // Selecting a font and filling a rectangle come before the first report, because neither
        // may load the module.
        fill_rect(sheet, {0, 0, 5, 5}, 0);
        parent.say(qt_state());
        TextOut(sheet, 0, 0, u"a");
        parent.say(qt_state());
        parent.hear();
        int signal = 0;
        sigwait(&stop, &signal);
        // Here exit runs on the program's thread while the main thread still serves Qt, so the
        // module must end through its exit handler.
        if (zntest::part_arguments()[0] == "exit") exit(signal);
        return signal;
    });
});

TEST(Pictures, ComeWithTheFirstTextAndLeaveSignalsAndTheEndToTheProgram) {
    for (const char* end : {"return", "exit"}) {
        zntest::Process program("writes late", {end});
        EXPECT_EQ(program.hear(), "no Qt");
        ASSERT_EQ(program.hear(), "Qt");
        kill(program.pid(), SIGTERM);
        program.say("go on");
        EXPECT_EQ(program.wait(), SIGTERM) << end;
    }
}

TEST(Pictures, PrintPagesIntoAFile) {
    CDC printer;
    ASSERT_TRUE(printer.Attach(create_printer_dc({u"", u"C:\\log.pdf", true, 1})));
    EXPECT_TRUE(printer.IsPrinting());
    EXPECT_GT(printer.GetDeviceCaps(HORZRES), printer.GetDeviceCaps(VERTRES));
    ASSERT_TRUE(printer.StartDoc(u"Log"));
    for (int page = 0; page < 2; ++page) {
        ASSERT_TRUE(printer.StartPage());
        TextOut(printer, 100, 100, u"Motion detected");
        EXPECT_TRUE(printer.EndPage());
    }
    EXPECT_TRUE(printer.EndDoc());
    EXPECT_NE(content_of(native_path(u"C:\\log.pdf")).find("/Count 2"), std::string::npos);

    rlimit room;
    getrlimit(RLIMIT_FSIZE, &room);
    const rlimit little{1000, room.rlim_max};
    // By default, writing past the size limit kills the process; with the signal ignored, the
    // write fails instead.
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &little);
    CDC cut;
    cut.Attach(create_printer_dc({u"", u"C:\\cut.pdf", false, 1}));
    // The pages still succeed; the 1000 byte limit shows only in EndDoc, and no partial file may
    // remain.
    EXPECT_TRUE(cut.StartDoc(u"Log") && cut.StartPage() && cut.EndPage());
    EXPECT_FALSE(cut.EndDoc());
    setrlimit(RLIMIT_FSIZE, &room);
    EXPECT_NE(access(native_path(u"C:\\cut.pdf").c_str(), F_OK), 0);

    CDC nowhere;
    nowhere.Attach(create_printer_dc({u"", u"C:\\no such folder\\log.pdf", false, 1}));
    EXPECT_FALSE(nowhere.StartDoc(u"Log"));
    EXPECT_FALSE(create_printer_dc({u"no such printer", u"", false, 1}));
}

}  // namespace
}  // namespace platform
