// The plug-in files that this process has loaded, and how many objects of each exist.
#pragma once

#include <sys/types.h>

#include <map>
#include <set>
#include <string>

#include "common/plugins/plugin.h"
#include "common/sync/cs.h"

namespace zn {

// The six exports of a file.
struct PLUGINPROC {
    ZNGUID* (*GetId)(ZNGUID*);
    ZNGUID* (*GetTypeId)(ZNGUID*);
    ZNVER* (*GetVer)(ZNVER*);
    char16_t* (*GetName)(char16_t*);
    char16_t* (*GetDesc)(char16_t*);
    Plugin* (*CreatePlugin)();
};

struct LoadedFile {
    int objects = 0;
    // Threads that destroyed an object. They may still be running the end of its destructor, whose
    // code lies in the file.
    std::set<pid_t> leaving;
    Param library = 0;
    PLUGINPROC proc{};
};

struct LoadedFiles {
    Cs lock;                                     // guards `files`
    std::map<std::u16string, LoadedFile> files;  // by file name, without the folder
};

// One for all loaders of the process. It outlives every object: the last ones may be destroyed
// while the process ends.
LoadedFiles& loaded_files();

}  // namespace zn
