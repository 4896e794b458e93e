// Writes installation sets, as install/common/formats.h draws them.
#pragma once

#include <string>
#include <vector>

#include "install/common/formats.h"

namespace zn {

struct SourceFile {
    std::string path;    // native
    std::string target;  // where it will be installed, with placeholders
    OverwriteMode overwrite = kReplace;
};

struct DataSet {
    SetKind kind = kMainSet;
    // An added set's own name. In a main set, the name of the added set that is installed after it.
    std::string name;
    std::string version;  // of an added set
    std::vector<SourceFile> files;
    uint32_t volume_size = 0;  // the bytes after which a next file begins; 0 for a single file
};

// Paths are native. When something cannot be read, packed or written, these say so on the error
// output and return false.
bool WriteScript(const std::string& path, const ScriptPart& script);
bool WriteDataSet(const std::string& folder, const DataSet& set);

}  // namespace zn
