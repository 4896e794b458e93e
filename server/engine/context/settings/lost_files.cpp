#include "server/engine/context/settings/lost_files.h"

#include <pwd.h>
#include <unistd.h>

#include <cerrno>

#include "common/files/fs.h"
#include "config/setup_file.h"
#include "platform/files/path_parts.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"

namespace zn {

namespace {

std::u16string kept_aside(const std::u16string& path) { return path + u".bad"; }

// The usual cause: somebody has started the recorder with sudo, and the files that it wrote then
// belong to root.
void tell_unreadable(const std::u16string& path, ServerLog& log) {
    const passwd* const user = getpwuid(geteuid());
    log.WriteLog(
        kLogCritical, kLogSystem,
        u"\"%s\" cannot be read, so its settings cannot be changed, and are the defaults after a "
        u"start. give it back to the recorder: sudo chown -R %hs \"%hs\"",
        platform::name_of(path), user ? user->pw_name : "USER", platform::root_folder());
}

}  // namespace

void mark_if_lost(const std::u16string& path) {
    const auto bytes = read_setup_file(path);
    const bool lost = bytes ? bytes->empty() : errno == ENOENT;
    if (lost) fs_create_file(kept_aside(path).c_str(), "", 0);
}

bool was_lost(const std::u16string& path) { return fs_is_exist(kept_aside(path).c_str()); }

void note_saved_anew(const std::u16string& path) {
    if (!was_lost(path)) return;
    const std::u16string old = path + u".old";
    fs_del_file(old.c_str());
    fs_mov_file(kept_aside(path).c_str(), old.c_str());
}

void tell_lost_settings(ServerSettings& settings, ServerLog& log) {
    for (const std::u16string& path : settings.UnreadFiles()) tell_unreadable(path, log);
    ffdata found;
    const std::u16string pattern =
        platform::format(u"%s\\*.xml.bad", SetupManager::GetRepositoryName());
    const Param search = fs_find_first(pattern.c_str(), &found);
    if (!search) return;
    do {
        log.WriteLog(kLogCritical, kLogSystem,
                     u"the settings of \"%s\" were lost or damaged. the defaults hold now. check "
                     u"them, and save them anew or delete that file.",
                     found.name);
    } while (fs_find_next(search, &found));
    fs_find_close(search);
}

void tell_unsaved(const std::u16string& path, bool came_whole, ServerLog& log) {
    if (!read_setup_file(path) && errno != ENOENT) return tell_unreadable(path, log);
    if (!came_whole) {
        log.WriteLog(kLogNormal, kLogSetup,
                     u"settings were not saved, because they came damaged from a console.");
        return;
    }
    log.WriteLog(kLogCritical, kLogSetup,
                 u"settings could not be saved. check that drive C: has room and can be written.");
}

}  // namespace zn
