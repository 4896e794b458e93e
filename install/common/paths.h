// Paths as the installers write them: UTF-8, with a drive letter and backslashes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zn {

// On the text alone. "" when there is no backslash.
std::string FolderOf(std::string_view path);  // before the last one
std::string DriveOf(std::string_view path);   // before the first one

// Where it lies on this system; "" when there is no such drive.
std::string NativePath(std::string_view path);

// The folder that holds the running program.
std::string OwnFolder();

// Something at the end of a path that ends with a backslash is never found.
bool FindFile(const std::string& path);
bool FindFolder(const std::string& path);

// 1 when the folder is there, with all above it. `made` gets those that were missing.
int MakeFolderTree(const std::string& path, std::vector<std::string>* made = nullptr);

}  // namespace zn
