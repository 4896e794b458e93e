// Reads the files of an installation out of its data sets, wherever their volumes lie.
#pragma once

#include <fstream>
#include <functional>
#include <string>

#include "install/common/formats.h"

namespace zn {

class DataReader {
 public:
    // Asks the user for a file that was not found. Gets the file's name and the path that was
    // tried. Returns another path, or "" when the user gives up.
    using Prompt = std::function<std::string(const std::string& name, const std::string& path)>;

    // `prompt` may be empty: then nobody is there to ask.
    DataReader(const std::string& folder, Prompt prompt)
        : folder_(folder), prompt_(std::move(prompt)) {}

    // Return the path of a set's first volume, or "" when there is none. `set_name` is the name
    // that the main set gives for its added set.
    std::string LocateMainSet();
    std::string LocateAddedSet(const std::string& set_name);

    // For an added set, `added_version` receives its version text.
    int OpenSet(const std::string& path, std::string& added_version);
    const DataSetHeader& set() const { return set_; }

    int ReadRecord(FileRecord& record);
    // Copies the record's cabinet to this native path, or skips it when the path is "".
    int CopyPacked(const FileRecord& record, const std::string& cabinet);

 private:
    using Test = std::function<bool(const std::string& path)>;

    bool is_floppy_folder() const;
    std::string locate(const std::string& name, const Test& is_valid, bool beside);
    std::string part_name(uint32_t number) const;
    bool open_next_part();
    // Reads on in the next parts until `size` bytes have come.
    bool read(char* data, size_t size);

    std::string folder_;
    const Prompt prompt_;
    std::ifstream file_;
    DataSetHeader set_{};
    uint32_t part_ = 0;
};

// How the user is asked for a missing volume: "Data1" for Data.dat, "Data2" for Data2.dat.
std::string VolumeLabel(const std::string& file_name);

}  // namespace zn
