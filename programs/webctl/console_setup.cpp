#include "programs/webctl/console_setup.h"

#include <fcntl.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/disks/room/kept_room.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/kernel/objects.h"
#include "platform/machine/folders.h"
#include "platform/programs/starting/child.h"
#include "platform/registry/registry.h"
#include "platform/text/utf.h"
#include "platform/web/download.h"
#include "programs/webctl/install_check.h"
#include "programs/webwatch/recorder_line.h"

namespace zn {
namespace {

using IsStopped = std::function<bool()>;

constexpr char16_t kInstaller[] = u"C:\\Program Files\\Vorn\\install.exe";
constexpr char16_t kConsoleFolder[] = u"C:\\Program Files\\Vorn\\VornWebDVR";
constexpr int64_t kLargestVersionFile = 64 << 10, kLargestInstaller = 1 << 30;
constexpr int64_t kConsoleNeeds = 64 << 20;  // with its installer

constexpr char16_t kNoTempFile[] = u"No temporary file can be made. Is the disk full?";
constexpr char16_t kNoVersion[] = u"The recorder does not say which console it has.";
constexpr char16_t kNoVersionFile[] = u"The recorder does not answer. Does it still run?";
constexpr char16_t kNoInstaller[] = u"The recorder did not send the console. Does it still run?";
constexpr char16_t kNoRoom[] = u"The disk has no room for the console.";
constexpr char16_t kInstallFailed[] = u"install failed";

// A user who presses the page's button twice starts this program twice. Only one of the two
// installs at a time.
class Turn {
 public:
    explicit Turn(const IsStopped& is_stopped) : mutex_(platform::create_mutex(u"ZN web console")) {
        constexpr uint32_t kMoment = 100;  // ms
        while (!is_stopped() && platform::wait_for_objects({&mutex_, 1}, false, kMoment).outcome ==
                                    platform::WaitResult::kTimeout) {
        }
    }
    ~Turn() {
        platform::unlock_mutex(mutex_);
        platform::close_object(mutex_);
    }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

 private:
    const platform::ObjectHandle mutex_;
};

// A file that is removed with this object. The path is empty when no file can be made, or when the
// disk is full: an empty file could be made even then.
class TempFile {
 public:
    TempFile() : path_(platform::native_path(platform::temp_folder()) + "/NEWXXXXXX") {
        const int fd = mkostemp(path_.data(), O_CLOEXEC);
        const bool has_room = fd >= 0 && posix_fallocate(fd, 0, kLargestVersionFile) == 0;
        if (fd >= 0) close(fd);
        if (!has_room) remove();
    }
    ~TempFile() { remove(); }
    TempFile(const TempFile&) = delete;
    TempFile& operator=(const TempFile&) = delete;

    const std::string& path() const { return path_; }

 private:
    void remove() {
        unlink(path_.c_str());
        path_.clear();
    }
    std::string path_;
};

// Ready when the recorder publishes the installed version. When it publishes another, there is
// neither `is_ready` nor a message.
ConsoleSetup compare_with_published(const std::string& installed, const std::string& base,
                                    const IsStopped& is_stopped) {
    const TempFile file;
    if (file.path().empty()) return {false, kNoTempFile};
    if (!platform::download(base + "/install/VornWebDVR.ini", file.path(), kLargestVersionFile,
                            is_stopped))
        return {false, kNoVersionFile};
    const std::string published = version_in(file.path());
    if (published.empty()) return {false, kNoVersion};
    return {published == installed};
}

// Writes everything to the disk. Otherwise, after a power cut, the version file could be complete
// and the rest of the console not.
bool flush_drive_of(const std::string& file) {
    const int fd = open(file.c_str(), O_RDONLY | O_CLOEXEC);
    const bool is_flushed = fd >= 0 && syncfs(fd) == 0;
    close(fd);
    return is_flushed;
}

bool run_installer(const std::string& installer) {
    constexpr std::chrono::minutes kForever(24 * 60), kMoment(1);
    platform::ChildProgram program;
    if (chmod(installer.c_str(), 0700) != 0 || program.start(platform::suite_path(installer)) != 0)
        return false;
    const bool is_done = program.wait(kForever) == 0;
    program.wait_for_others(kMoment);  // after a `kill -9` of the installer, its tools still write
    return is_done && flush_drive_of(installer);
}

ConsoleSetup install(const std::string& base, const IsStopped& is_stopped,
                     const std::string& signer) {
    const std::string installer = platform::find_path(kInstaller);
    // Leaves the room that recordings need, because this PC may be a recorder, too.
    const int64_t room = platform::room_for_copies(platform::folder_of(installer)).value_or(0);
    if (room < kConsoleNeeds) return {false, kNoRoom};
    if (!platform::download(base + "/install/install.exe", installer,
                            std::min(room, kLargestInstaller), is_stopped))
        return {false, kNoInstaller};
    const bool is_installed =
        is_from_our_maker(installer, signer) && !is_stopped() && run_installer(installer);
    unlink(installer.c_str());
    return is_installed ? ConsoleSetup{true} : ConsoleSetup{false, kInstallFailed};
}

// Runs before every start of the console, so it writes to the disk only what has changed.
void write_uninstall_entry() {
    constexpr char16_t kKey[] =
        u"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\VornWebDVR";
    const std::pair<const char16_t*, std::u16string> values[] = {
        {u"DisplayName", u"VornWebDVR"},
        {u"UnInstallString", std::u16string(kConsoleFolder) + u"\\UnInstall.exe"},
    };
    for (const auto& [name, text] : values) {
        const auto old = platform::read_registry(platform::HKEY_LOCAL_MACHINE, kKey, name);
        if (old && old->text() == text) continue;
        const auto bytes = reinterpret_cast<const char*>(text.c_str());
        platform::write_registry(
            platform::HKEY_LOCAL_MACHINE, kKey, name,
            {platform::RegistryType::kText, {bytes, (text.size() + 1) * sizeof(char16_t)}});
    }
}

}  // namespace

std::u16string console_program() { return std::u16string(kConsoleFolder) + u'\\' + kConsoleName; }

ConsoleSetup set_up_console(const std::string& base, const IsStopped& is_stopped,
                            const std::string& signer) {
    const Turn turn(is_stopped);
    const std::string folder = platform::find_path(kConsoleFolder);
    const bool is_there = std::filesystem::exists(platform::find_path(console_program()));
    const std::string installed = is_there ? version_in(folder + "/VornWebDVR.ini") : "";
    ConsoleSetup setup;
    if (!installed.empty()) setup = compare_with_published(installed, base, is_stopped);
    if (!setup.is_ready && !setup.message && !is_stopped()) {
        std::error_code ignored;  // what stays is replaced, or the installer fails
        std::filesystem::remove_all(folder, ignored);
        platform::make_folders(folder);
        setup = install(base, is_stopped, signer);
        if (!setup.is_ready) std::filesystem::remove_all(folder, ignored);
    }
    if (setup.is_ready) write_uninstall_entry();
    if (!setup.is_ready && is_stopped()) setup.message = nullptr;
    return setup;
}

}  // namespace zn
