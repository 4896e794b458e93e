#include "programs/server/workspace/owner_faults.h"

#include <algorithm>

#include "platform/disks/drives.h"
#include "platform/disks/home.h"
#include "platform/files/owner/owner_file.h"
#include "platform/files/root.h"
#include "platform/machine/secrets.h"
#include "platform/text/format.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/store/db_info.h"

namespace zn {
namespace {

std::vector<std::string> faults_now() {
    std::vector<std::string> faults = platform::owner_file_faults();
    for (const auto& [letter, allotted] : ReadDbInfo()) {
        if (platform::has_drive_line(letter)) continue;
        if (const char16_t now = platform::letter_now(letter); now && now != letter) {
            constexpr char kRenamed[] =
                "drive %c: is drive %c: now. recording goes on there when the recorder is "
                "restarted.";
            faults.push_back(platform::format(kRenamed, static_cast<char16_t>(letter), now));
            continue;
        }
        constexpr char kTakenOut[] =
            "drive %c: has recordings, but no line in \"%hs/drives\" any more. they are kept. to "
            "play them, put the line back.";
        faults.push_back(
            platform::format(kTakenOut, static_cast<char16_t>(letter), platform::root_folder()));
    }
    return faults;
}

}  // namespace

void OwnerFaults::Tell(ServerLog& log) {
    {
        const std::lock_guard guard(lock_);
        seen_ = faults_now();
    }
    TellNew(log);
}

void OwnerFaults::TellNew(ServerLog& log) {
    const std::lock_guard guard(lock_);
    const std::string mended = platform::mend_pc_key();
    if (!mended.empty()) log.WriteLog(kLogCritical, kLogSystem, u"%hs", mended);
    std::vector<std::string> now = faults_now();
    const auto is_gone = [&](const std::string& fault) { return !std::ranges::count(now, fault); };
    std::erase_if(told_, is_gone);
    std::erase_if(seen_, is_gone);
    for (const std::string& fault : seen_) {
        if (std::ranges::count(told_, fault)) continue;
        log.WriteLog(kLogCritical, kLogSystem, u"%hs", fault);
        told_.push_back(fault);
    }
    seen_ = std::move(now);
}

}  // namespace zn
