#include "server/engine/context/store/db_info.h"

#include <algorithm>

#include "common/files/fs.h"
#include "common/xml/profile.h"
#include "platform/disks/room/kept_room.h"
#include "platform/text/format.h"
#include "store/blockdb/catalogue/identity.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/core/space_watch.h"
#include "store/blockdb/files/paths.h"
#include "store/recdb/recording_database.h"

namespace zn {
namespace {

constexpr char16_t kFile[] = u"dbinfo.xml";
// When a drive's disk is missing, the log may advise to delete "dbinfo.xml", so that the recorder
// no longer waits for that disk. This copy then still tells which database is ours. Otherwise the
// recorder would take another recorder's recordings for its own.
constexpr char16_t kCopy[] = u"dbinfo.bak";
constexpr char16_t kInfo[] = u"proj\\zndbinfo";
constexpr char16_t kList[] = u"proj\\zndbinfo\\svrlist";
constexpr char16_t kDatabase[] = u"database";

std::u16string entry_path(int number) { return platform::format(u"%s\\svr#%d", kList, number); }

}  // namespace

std::map<uint32_t, int64_t> ReadDbInfo() {
    std::map<uint32_t, int64_t> drives;
    ProfileXml file;
    if (file.Open(kFile, 0) != 0) return drives;
    for (int i = 0; i < file.GetChildCnt(kList); i++) {
        uint32_t letter = 0;
        int64_t allotted = 0;
        file.GetUint32(entry_path(i).c_str(), u"drive", &letter, 1, 0);
        file.GetInt64(entry_path(i).c_str(), u"allocsize", &allotted, 1, 0);
        if (letter >= u'A' && letter < u'Z') drives.emplace(letter, std::max<int64_t>(allotted, 0));
    }
    return drives;
}

ZNGUID ReadDatabaseId() {
    ZNGUID id{};
    ProfileXml file;
    std::u16string text;
    if (file.Open(kFile, 0) == 0 || file.Open(kCopy, 0) == 0) {
        file.GetString(kInfo, kDatabase, &text, 1, u"");
    }
    const bool is_noted = guid_from_str(&id, text.c_str(), 0) && !is_open_id(id);
    return is_noted ? id : ZNGUID{};
}

bool OwnStore::Has(uint32_t letter) const {
    if (id_ == ZNGUID{} || drives_.contains(letter)) return true;
    const std::u16string storage = storage_path(letter);
    const auto found = read_database_id(storage);
    return found ? *found == id_ || is_open_id(*found) : !is_of_another_user(storage);
}

// The old file stays until the new one is whole, unless the old one cannot be read.
bool WriteDbInfo(std::span<const DB_ALLOC_ITEM> drives, uint32_t kind, const ZNGUID& id) {
    for (char16_t letter = u'A'; letter <= u'Z'; letter++) {
        const auto is_it = [&](const DB_ALLOC_ITEM& drive) {
            return drive.in_use && drive.letter == letter;
        };
        platform::keep_free(letter, std::ranges::any_of(drives, is_it) ? kSpaceHighMark : 0);
    }
    ProfileXml file;
    if (file.Open(kFile, 1) != 0 && (!fs_del_file(kFile) || file.Open(kFile, 1) != 0)) return false;
    file.Empty(1);
    const auto set_text = [&](const char16_t* path, const char16_t* name, std::u16string text) {
        file.SetString(path, name, &text, 1);
    };
    set_text(u"proj", u"name", u"zn");
    set_text(u"proj", u"company", u"tessaro");
    set_text(kInfo, u"version", u"1.00");
    char16_t database[37] = {};
    guid_to_str(&id, database, 0);
    set_text(kInfo, kDatabase, database);

    uint8_t tag[8] = {};
    GetBDBGUID(kind, tag);
    int written = 0;
    for (const DB_ALLOC_ITEM& drive : drives) {
        if (!drive.in_use) continue;
        const std::u16string path = entry_path(written++);
        file.SetUint32(path.c_str(), u"index", &drive.number, 1);
        file.SetUint8(path.c_str(), u"oem", tag, std::size(tag));
        file.SetUint32(path.c_str(), u"drive", &drive.letter, 1);
        file.SetInt64(path.c_str(), u"allocsize", &drive.allotted, 1);
    }
    return file.Save() == 0 && fs_cpy_file(kFile, kCopy);
}

}  // namespace zn
