// Functions of a loaded library, by their names.
#pragma once

#include <dlfcn.h>

namespace zn {

template <class Function>
bool find_function(void* library, const char* name, Function& function) {
    function = library ? reinterpret_cast<Function>(dlsym(library, name)) : nullptr;
    return function;
}

}  // namespace zn
