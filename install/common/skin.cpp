#include "install/common/skin.h"

#include "gui/engine/loaders/loaders.h"
#include "gui/engine/vocabulary/skin_vocabulary.h"
#include "gui/res/res_mgr.h"
#include "platform/text/utf.h"

namespace zn {

bool LoadInstallSkin(const std::string& folder) {
    SkinVocabularyTables();
    res_mgr().Load(platform::to_utf16(folder + "\\res\\znresprofile_std_ins.xml").c_str());
    if (tell_unread_skin_files()) return false;
    LoadFontRes();
    return true;
}

}  // namespace zn
