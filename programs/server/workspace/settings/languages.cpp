#include "programs/server/workspace/settings/languages.h"

#include "config/records/system.h"
#include "gui/res/profile.h"
#include "platform/files/paths.h"
#include "server/engine/context/settings/server_settings.h"

namespace zn {

// Only the profile is read: a recorder without a window has no use for the skin itself.
void publish_languages(ServerSettings& settings) {
    std::vector<std::u16string> unread;
    const auto skin = res::read_profile(platform::full_path(kServerProfile), unread);
    if (!skin || skin->language_files.empty()) return;
    settings.Update<cfgSET_LANGUAGE>([&](cfgSET_LANGUAGE& record) {
        if (record.uVer == 0) record.uVer = nsGetCurSetupVer();
        if (!skin->language_files.contains(record.szLang.c_str()))
            record.szLang = skin->primary_language.c_str();
        record.items.resize(skin->language_files.size());
        uint16_t id = 0;
        for (const auto& [name, file] : skin->language_files) {
            record.items[id].uLangID = id;
            record.items[id++].szLangName = name.c_str();
        }
    });
}

}  // namespace zn
