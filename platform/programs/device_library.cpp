#include "platform/programs/device_library.h"

#include <dlfcn.h>
#include <stdio.h>

#include "platform/files/root.h"

namespace platform {

void* device_function(const char* library, const char* name) {
    const std::string path = built_folder() + "/lib" + library + ".so";
    void* const loaded = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    void* const function = loaded ? dlsym(loaded, name) : nullptr;
    if (!function) fprintf(stderr, "%s\n", dlerror());
    return function;
}

}  // namespace platform
