// Unpacks the data sets into the work folder. Until everything is unpacked, the installed files
// stay as they are, and the installed version goes on recording.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "install/common/folder_table.h"
#include "install/common/install_list.h"
#include "install/setup/data/data_reader.h"
#include "install/setup/data/install_script.h"

namespace zn {

struct NewFile {
    std::string unpacked;  // its path in the work folder, with slashes
    std::string target;    // where it is to be installed, with a drive letter and backslashes
    uint32_t size;
};

class Unpacking {
 public:
    // Called with the progress. Answers whether to go on.
    using Progress = std::function<bool(int position, const std::string& status)>;

    Unpacking(DataReader& reader, InstallScript& script, const FolderTable& folders,
              const std::string& work_folder, InstallList& list, Progress progress)
        : reader_(reader),
          script_(script),
          folders_(folders),
          work_folder_(work_folder),
          list_(list),
          progress_(std::move(progress)) {}

    // Unpacks the main set, and the added set if there is one. When this returns false, error()
    // says what has failed, or is "" because `progress` has stopped it.
    bool Run();
    const std::string& error() const { return error_; }
    // The files that are to be put into their places, in this order.
    const std::vector<NewFile>& files() const { return files_; }

 private:
    bool open(const std::string& path);
    bool unpack_set();
    bool unpack_file(uint32_t index, int position);
    bool keeps_old(const FileRecord& record, const std::string& target) const;
    bool fail(const std::string& reason);

    DataReader& reader_;
    InstallScript& script_;
    const FolderTable& folders_;
    const std::string work_folder_;
    InstallList& list_;
    const Progress progress_;
    std::vector<NewFile> files_;
    std::string error_;
};

// The position of the progress bar, out of 1000, after `done` files of a set.
int CopyPosition(const DataSetHeader& set, uint32_t done);

}  // namespace zn
