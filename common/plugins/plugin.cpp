#include "common/plugins/plugin.h"

#include <unistd.h>

#include "common/plugins/loaded_files.h"
#include "platform/files/path_parts.h"

namespace zn {

LoadedFiles& loaded_files() {
    static LoadedFiles& files = *new LoadedFiles;
    return files;
}

Plugin::~Plugin() {
    LoadedFiles& loaded = loaded_files();
    CsGuard guard(loaded.lock);
    const auto file = loaded.files.find(platform::name_of(path_.str()));
    if (file == loaded.files.end()) return;
    --file->second.objects;
    file->second.leaving.insert(gettid());
}

int Plugin::IsClassOf(const char16_t* base_class) const {
    ZnStringW name;
    GetBaseClassName(name);
    return base_class && name == base_class;
}

}  // namespace zn
