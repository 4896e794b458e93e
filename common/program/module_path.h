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

// One folder for the whole process, the program's own until it is set. No system call is made.
void SetWorkingDir(const char16_t* folder);
void GetWorkingDir(ZnStringW& folder);
int GetWorkingDir(char16_t* buffer, int size);  // 0 when it does not fit

}  // namespace zn
