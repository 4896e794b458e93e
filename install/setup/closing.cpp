#include "install/setup/closing.h"

#include <utility>

#include "install/common/paths.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/shell/boot_service.h"

namespace zn {
namespace {

constexpr char kRecorder[] = "znkrostdsvr";

}  // namespace

std::string FirstEntry(const StartUp& start) {
    for (const ScriptPart& part : start.script.parts()) {
        for (const ShortcutEntry& entry : part.shortcuts) {
            const std::string folder = start.folders.ExpandPlaceholders(text_of(entry.folder));
            const std::string name = text_of(entry.name);
            if (folder == start.folders.menu && FindFile(folder + '\\' + name + ".desktop"))
                return name;
        }
    }
    return "";
}

RecorderStart::RecorderStart(const StartUp& start)
    : is_there_(FindFile(start.folders.target + '\\' + kRecorder)) {}

RecorderStart::State RecorderStart::Look() {
    constexpr std::chrono::seconds kPatience{20};
    if (!is_there_) return kNoRecorder;
    const auto stands = progress_.Look();
    if (progress_.records()) {
        // The recorder counts as starting until this time is over. By then it has noticed whether
        // pictures get lost.
        constexpr std::chrono::seconds kProof{10};
        if (stands < kProof) return kStarting;
        return progress_.is_in_vain() ? kInVain : kRecording;
    }
    if (stands < kPatience) return kStarting;
    // Kills the recorder once, because it may still be the old version, which hangs and does not
    // make way. The system then starts the new version.
    if (std::exchange(has_ended_old_, true) ||
        !platform::kill_boot_service(platform::kRecorderService))
        return kNotRecording;
    progress_ = {};
    return kStarting;
}

// When the recorder starts with the PC but fails, the command runs it at the terminal, where it
// says why. Otherwise the command makes it start with the PC, or says why that cannot be done.
std::string RecorderStart::Command() {
    const std::string program =
        platform::native_path(platform::kProgramFolder) + '/' + std::string(kRecorder);
    const bool is_plain = program.find_first_of(" '\"$`\\&()<>|;*?") == program.npos;
    return (is_plain ? program : '\'' + program + '\'') +
           (platform::is_boot_service_on(platform::kRecorderService) ? " --no-window --allocate"
                                                                     : " --at-boot=on");
}

}  // namespace zn
