#include "install/setup/data/data_reader.h"

#include <algorithm>
#include <filesystem>

#include "install/common/paths.h"

namespace zn {
namespace {

constexpr char kExtension[] = ".dat";

template <class Header>
bool read_header(std::istream& file, Header& header) {
    return static_cast<bool>(file.read(reinterpret_cast<char*>(&header), sizeof header));
}

std::string stem_of(const std::string& name) {
    return name.substr(0, name.size() - std::min(name.size(), sizeof kExtension - 1));
}

}  // namespace

std::string VolumeLabel(const std::string& file_name) {
    const std::string stem = stem_of(file_name);
    return stem.ends_with('m') || stem.ends_with('a') ? stem + '1' : stem;
}

bool DataReader::is_floppy_folder() const {
    const std::string drive = DriveOf(folder_ + '\\');
    return drive == "a:" || drive == "A:" || drive == "b:" || drive == "B:";
}

std::string DataReader::locate(const std::string& name, const Test& is_valid, bool beside) {
    std::string path = folder_ + '\\' + name;
    if (is_valid(path)) return path;
    if (beside && !is_floppy_folder()) {
        const std::string sibling = FolderOf(folder_) + '\\' + stem_of(name);
        if (is_valid(sibling + '\\' + name)) {
            folder_ = sibling;
            return sibling + '\\' + name;
        }
    }
    while (prompt_) {
        path = prompt_(name, path);
        if (path.empty()) break;
        if (!is_valid(path)) continue;
        folder_ = FolderOf(path);
        return path;
    }
    return "";
}

std::string DataReader::LocateMainSet() {
    const auto is_valid = [](const std::string& path) {
        std::ifstream file(NativePath(path), std::ios::binary);
        uint32_t magic;
        return read_header(file, magic) && magic == kSetMagic;
    };
    return locate("Data.dat", is_valid, false);
}

std::string DataReader::LocateAddedSet(const std::string& set_name) {
    const auto is_valid = [&](const std::string& path) {
        std::ifstream file(NativePath(path), std::ios::binary);
        DataSetHeader header;
        return read_header(file, header) && header.magic == kSetMagic && header.kind == kAddedSet &&
               text_of(header.name) == set_name;
    };
    return locate("Data-A.dat", is_valid, true);
}

int DataReader::OpenSet(const std::string& path, std::string& added_version) {
    file_ = std::ifstream(NativePath(path), std::ios::binary);
    part_ = 0;
    if (!read_header(file_, set_) || set_.magic != kSetMagic || set_.version != kSetVersion) {
        return 0;
    }
    if (set_.kind != kAddedSet) return 1;
    char version[kAddedVersionSize];
    if (!read_header(file_, version)) return 0;
    added_version = text_of(version);
    return 1;
}

std::string DataReader::part_name(uint32_t number) const {
    std::string name = "Data";
    if (set_.kind == kAddedSet) {
        name += {'-', static_cast<char>('A' + number)};
    } else {
        name += std::to_string(number + 1);
    }
    return name + kExtension;
}

bool DataReader::open_next_part() {
    if (!set_.volume_id) return false;
    const auto is_valid = [&](const std::string& path) {
        const std::string native = NativePath(path);
        std::ifstream file(native, std::ios::binary);
        PartHeader header;
        std::error_code error;
        return read_header(file, header) && header.magic == kPartMagic &&
               header.number == part_ + 1 && header.volume_id == set_.volume_id &&
               std::filesystem::file_size(native, error) ==
                   sizeof header + uint64_t{header.payload};
    };
    const std::string path = locate(part_name(part_ + 1), is_valid, true);
    if (path.empty()) return false;
    file_ = std::ifstream(NativePath(path), std::ios::binary);
    ++part_;
    PartHeader header;
    return read_header(file_, header);
}

bool DataReader::read(char* data, size_t size) {
    for (;;) {
        file_.read(data, size);
        data += file_.gcount();
        size -= file_.gcount();
        if (size == 0) return true;
        if (!file_.eof() || !open_next_part()) return false;
    }
}

int DataReader::ReadRecord(FileRecord& record) {
    return read(reinterpret_cast<char*>(&record), sizeof record);
}

int DataReader::CopyPacked(const FileRecord& record, const std::string& cabinet) {
    std::ofstream out;
    if (!cabinet.empty()) out.open(cabinet, std::ios::binary);
    if (!out) return 0;
    char block[65536];
    for (size_t left = record.packed_size; left > 0;) {
        const size_t size = std::min(left, sizeof block);
        if (!read(block, size)) return 0;
        if (out.is_open() && !out.write(block, size)) return 0;
        left -= size;
    }
    if (out.is_open()) out.close();
    return !out.fail();
}

}  // namespace zn
