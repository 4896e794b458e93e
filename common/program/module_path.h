// Where the program lies: its settings, plug-ins and resources lie beside it.
#pragma once

#include "common/text/zn_string.h"

namespace zn {

void GetModulePath(char16_t* buffer, int size);
void GetModulePath(ZnStringW& path);
void GetModuleDir(char16_t* buffer, int size);  // without a backslash at the end
void GetModuleDir(ZnStringW& folder);
void GetModuleFileNameW(char16_t* buffer, int size);
void GetModuleFileNameW(ZnStringW& name);

// A folder name for the whole process, at first the program's own folder. The system's working
// folder doesn't change.
void SetWorkingDir(const char16_t* folder);
void GetWorkingDir(ZnStringW& folder);
int GetWorkingDir(char16_t* buffer, int size);  // 0 when it does not fit

}  // namespace zn
