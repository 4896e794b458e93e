#include "store/blockdb/files/paths.h"

#include "common/files/fs.h"
#include "platform/text/format.h"

namespace zn {

std::u16string channel_folder(const std::u16string& storage, uint32_t channel) {
    return platform::format(u"%s\\%02d", storage, channel + 1);
}

std::u16string table_file_name(TableKey key, uint32_t file_id) {
    return platform::format(u"%02x%02x%04x", key.table, key.channel, file_id);
}

std::u16string table_path(const std::u16string& storage, TableKey key, uint32_t file_id) {
    return channel_folder(storage, key.channel) + u"\\" + table_file_name(key, file_id);
}

bool make_channel_folder(const std::u16string& storage, uint32_t channel) {
    return fs_is_dir(storage.c_str()) && fs_mak_dir(channel_folder(storage, channel).c_str());
}

void move_aside(const std::u16string& folder) {
    std::u16string target = platform::format(u"%c:\\ZNB_Free", folder[0]);
    for (int n = 1; fs_is_exist(target.c_str()); n++) {
        target = platform::format(u"%c:\\ZNB_Free(%d)", folder[0], n);
    }
    fs_mov_dir(folder.c_str(), target.c_str());
}

}  // namespace zn
