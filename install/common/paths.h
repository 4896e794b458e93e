// Paths as the installers write them: UTF-8, with a drive letter and backslashes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zn {

// These look at the text alone. "" when there is no backslash.
std::string FolderOf(std::string_view path);  // before the last one
std::string DriveOf(std::string_view path);   // before the first one

// The path on this system; "" when there is no such drive.
std::string NativePath(std::string_view path);

// The folder that holds the running program.
std::string OwnFolder();

// Whether there is such a file or folder; never for a path that ends with a backslash.
bool FindFile(const std::string& path);
bool FindFolder(const std::string& path);

// Makes a folder and all above it. 1 when it is there in the end. `made` gets those that were
// missing.
int MakeFolderTree(const std::string& path, std::vector<std::string>* made = nullptr);

}  // namespace zn
