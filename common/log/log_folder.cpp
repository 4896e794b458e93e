#include "common/log/log_folder.h"

#include "common/xml/profile.h"

namespace zn {

std::u16string event_log_folder() {
    ProfileXml settings;
    std::u16string folder;
    if (settings.Open(u"setup\\log.xml", 0) == 0)
        settings.GetString(u"proj\\znset\\log", u"szPath", &folder, 1, {});
    return folder;
}

}  // namespace zn
