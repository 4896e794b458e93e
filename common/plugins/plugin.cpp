#include "common/plugins/plugin.h"

#include <unistd.h>

#include "common/plugins/loaded_files.h"

namespace zn {

LoadedFiles& loaded_files() {
    static LoadedFiles& files = *new LoadedFiles;
    return files;
}

std::u16string file_name_of(const ZnStringW& path) {
    return path.str().substr(path.str().rfind(u'\\') + 1);
}

Plugin::~Plugin() {
    LoadedFiles& loaded = loaded_files();
    CsGuard guard(loaded.lock);
    const auto file = loaded.files.find(file_name_of(path_));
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
