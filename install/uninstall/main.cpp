// uninstall: takes the product in its own folder off this PC.
#include <stdio.h>
#include <unistd.h>

#include <iostream>

#include "gui/engine/application/win_app.h"
#include "gui/engine/dialogs/msg_box.h"
#include "install/common/paths.h"
#include "install/common/skin.h"
#include "install/uninstall/removal_panel.h"
#include "platform/desktop/host/host.h"
#include "platform/disks/drives.h"
#include "platform/files/root.h"
#include "platform/programs/program.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

std::string recording_folders() {
    std::string folders;
    const auto drives = platform::drives();
    for (const platform::Drive& drive : *drives) {
        const std::string folder = drive.folder + "/ZNB";
        if (!platform::drive_answers(drive.letter, false)) continue;
        if (access(folder.c_str(), F_OK) == 0) folders += (folders.empty() ? "" : " and ") + folder;
    }
    return folders;
}

std::string question(const std::string& product) {
    const std::string folders = recording_folders();
    return "This will remove " + product +
           " from this PC. Do you want to continue?\n\nYour settings stay in " +
           platform::root_folder() +
           (folders.empty() ? "" : ", and your recordings in " + folders) + ".";
}

class UninstallApp : public WinApp {
 public:
    explicit UninstallApp(const std::string& product) : product_(product) {}
    bool is_removed() const { return removed_; }

    // Runs the whole dialog, and returns false because no message loop is to follow.
    bool InitInstance() override {
        if (!LoadInstallSkin(OwnFolder())) return false;
        const std::u16string title = platform::to_utf16("Remove " + product_);
        const std::u16string text = platform::to_utf16(question(product_));
        if (MsgBox(text.c_str(), title.c_str(), MB_YESNO | MB_ICONQUESTION) != IDYES) return false;
        Removal removal(OwnFolder());
        RemovalPanel panel(removal, product_);
        m_pMainWnd = &panel;
        panel.DoModal();
        m_pMainWnd = nullptr;
        removed_ = panel.is_removed();
        return false;
    }

 private:
    const std::string product_;
    bool removed_ = false;
};

bool remove_at_terminal(const std::string& product) {
    printf("%s (y/n) ", question(product).c_str());
    fflush(stdout);
    std::string answer;
    std::getline(std::cin, answer);
    if (!answer.starts_with('y') && !answer.starts_with('Y')) {
        puts("Not removed.");
        return false;
    }
    Removal removal(OwnFolder());
    const bool removed = removal.Run([](size_t, const std::string&) {});
    puts(removal_result(product, removal, removed).c_str());
    return removed;
}

int run(int argc, char** argv) {
    std::string product;
    for (int i = 1; i < argc; ++i) product += (i > 1 ? " " : "") + std::string(argv[i]);
    if (product.empty()) product = FindProductName(OwnFolder());
    if (product.empty()) return 1;
    if (!platform::desktop::is_watched()) return remove_at_terminal(product) ? 0 : 1;
    UninstallApp app(product);
    app.Main(argc, argv);
    return app.is_removed() ? 0 : 1;
}

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) { return zn::run(argc, argv); }
