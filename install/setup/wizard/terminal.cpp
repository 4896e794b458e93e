#include "install/setup/wizard/terminal.h"

#include <stdio.h>
#include <strings.h>
#include <unistd.h>

#include <fstream>
#include <iostream>
#include <sstream>

#include "install/common/paths.h"
#include "install/setup/closing.h"
#include "install/setup/copying/copy_thread.h"
#include "platform/programs/stop_signals.h"

namespace zn {

using platform::StopSignals;

void Terminal::print(const std::string& text) const {
    puts(start_.folders.ExpandPlaceholders(text).c_str());
    fflush(stdout);
}

bool Terminal::ask_licence() const {
    std::stringstream licence;
    licence << std::ifstream(NativePath(start_.set_folder + "\\license.txt")).rdbuf();
    print(licence.str());
    print("Please read the license agreement. To accept it, type: I Agree");
    std::string answer;
    std::getline(std::cin, answer);
    return strcasecmp(answer.c_str(), "I Agree") == 0;
}

bool Terminal::ask_folder() const {
    for (;;) {
        print(
            "Select an installation folder for '<MODEL_NAME>'. Enter alone takes <TARGET_DIR>,\n"
            "which is " +
            NativePath(start_.folders.target) + ".");
        std::string folder;
        if (!std::getline(std::cin, folder)) return false;
        folder = start_.OwnFolderIn(folder);
        const std::string fault = folder.empty() ? "" : start_.CheckTarget(folder);
        if (!folder.empty() && fault.empty()) start_.folders.target = folder;
        if (fault.empty()) return true;
        print(fault);
    }
}

void Terminal::tell_how_to_begin() const {
    // Waits a minute at most for the recorder to start, and looks every 0.1 s.
    constexpr int kLook = 100'000, kMostLooks = 600;
    if (const std::string entry = FirstEntry(start_); !entry.empty())
        print("To begin, open \"" + entry + "\" in your menu.");
    RecorderStart recorder(start_);
    RecorderStart::State state = recorder.Look();
    for (int looks = 0; state == RecorderStart::kStarting && looks < kMostLooks; ++looks) {
        if (StopSignals::was_caught()) return;
        usleep(kLook);
        state = recorder.Look();
    }
    if (state == RecorderStart::kStarting) print("It is still getting its recordings ready.");
    if (state == RecorderStart::kRecording) print("It is recording now.");
    if (state == RecorderStart::kInVain)
        print("It runs, but nothing is recorded. <MODEL_NAME> in your menu says why.");
    if (state == RecorderStart::kNotRecording)
        print("It does not record yet. This starts it:\n" + RecorderStart::Command());
}

void Terminal::ShowProgress(int position, const std::string& status) {
    if (start_.flags & kSilent) return;
    printf("%3d%%  %s\n", position / 10, status.c_str());
    fflush(stdout);
}

std::string Terminal::AskForFile(const std::string& name, const std::string& path) {
    print("Can't find [" + name + "] in the following folder.\n" + FolderOf(path) +
          "\nType the path of the file, or Enter alone to give up.");
    std::string answer;
    std::getline(std::cin, answer);
    return answer;
}

bool Terminal::Run() {
    const bool asks =
        !(start_.flags & kAutomatic) && start_.script.header().install_kind == kFullInstallation;
    if (asks) print("Setup will install <MODEL_NAME> on this PC.\n");
    if (const std::string other = asks ? OtherRecordersUser() : ""; !other.empty())
        print(other + " has a recorder on this PC already. Other PCs reach only one of them.\n");
    if (asks && !(ask_licence() && ask_folder())) {
        print("Not installed.");
        return false;
    }
    // Catches signals, so that they stop the installation only while it unpacks. When it has
    // already begun to put the files into their places, it goes on to the end.
    StopSignals::Catch();
    CopyThread thread(start_, *this);
    thread.StartCopy();
    const CopyThread::Result result = thread.Wait();
    if (result == CopyThread::Result::kDone) {
        print("Thank you for installing <MODEL_NAME>.");
        if (!(start_.flags & (kSilent | kProbe))) tell_how_to_begin();
        return true;
    }
    if (result != CopyThread::Result::kStopped) TellFailure(thread.error(), start_.flags);
    return false;
}

}  // namespace zn
