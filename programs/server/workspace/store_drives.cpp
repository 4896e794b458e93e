#include "programs/server/workspace/store_drives.h"

#include <algorithm>

#include "common/time/utime.h"
#include "platform/files/paths.h"
#include "platform/text/format.h"
#include "server/engine/context/store/db_info.h"
#include "server/engine/context/store/drive_scan.h"

namespace zn {

std::vector<DB_ALLOC_ITEM> find_store_drives(const WaitForDrive& wait) {
    constexpr int kRounds = 10;
    constexpr int64_t kBetweenRounds = 10 * kSecond;
    const auto known = ReadDbInfo();
    for (int round = 0;; round++) {
        std::vector<DB_ALLOC_ITEM> drives = scan_drives();
        char16_t awaited = 0;
        for (const auto& [letter, allotted] : known) {
            if (std::ranges::count(drives, letter, &DB_ALLOC_ITEM::letter)) continue;
            const DB_ALLOC_ITEM absent = absent_drive(letter, allotted);
            if (is_present(absent)) continue;  // and no longer one to record on
            drives.push_back(absent);
            awaited = letter;
        }
        if (!awaited || round == kRounds || !wait(awaited, kBetweenRounds)) {
            number_drives(drives);
            return drives;
        }
    }
}

bool has_store(const std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not) {
    char16_t absent = 0;
    for (const DB_ALLOC_ITEM& drive : drives) {
        if (!drive.in_use) continue;
        if (is_present(drive)) return true;
        absent = drive.letter;
    }
    if (absent) {
        why_not = platform::format(
            u"Drive %c: with the recordings is not there; to begin anew without it, delete %hs.",
            absent, platform::native_path(u"dbinfo.xml"));
    }
    return false;
}

}  // namespace zn
