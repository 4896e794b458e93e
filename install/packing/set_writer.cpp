#include "install/packing/set_writer.h"

#include <stdio.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "platform/files/paths.h"
#include "platform/programs/starting/child.h"
#include "platform/programs/starting/start.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

namespace fs = std::filesystem;

bool fail(const std::string& path, const char* why) {
    fprintf(stderr, "%s: %s\n", path.c_str(), why);
    return false;
}

template <class Record>
std::string_view bytes_of(const Record& record) {
    return {reinterpret_cast<const char*>(&record), sizeof record};
}

// Marks the file in the cabinet as a program, which gcab does not do. Byte 16 of the cabinet tells
// where the description of its first file begins, and byte 14 of that has the attributes. No
// checksum covers them.
void mark_as_program(std::string& cabinet) {
    uint32_t description;
    memcpy(&description, cabinet.data() + 16, sizeof description);
    constexpr char kRuns = 0x40;
    cabinet.at(description + 14) |= kRuns;
}

// The file in a cabinet of its own; "" when that fails.
std::string packed(const std::string& path) {
    const std::string cabinet = fs::temp_directory_path() / ("zn-" + std::to_string(getpid()));
    platform::ChildProgram gcab;
    std::string content;
    if (gcab.start(platform::system_program("gcab"),
                   {u"-c", u"-z", u"-n", platform::to_utf16(cabinet),
                    platform::to_utf16(fs::absolute(path).string())}) == 0 &&
        gcab.wait(std::chrono::minutes(10)) == 0) {
        std::ifstream file(cabinet, std::ios::binary);
        content.assign(std::istreambuf_iterator<char>(file), {});
    }
    unlink(cabinet.c_str());
    if (!content.empty() && access(path.c_str(), X_OK) == 0) mark_as_program(content);
    return content;
}

// The volumes of a set, one after the other.
class Volumes {
 public:
    Volumes(const std::string& folder, const DataSet& set)
        : folder_(folder), added_(set.kind == kAddedSet), size_(set.volume_size) {
        file_.open(name(), std::ios::binary);
    }

    void Write(std::string_view bytes) {
        while (size_ && written_ + bytes.size() > size_) {
            const size_t rest = size_ - written_;
            file_ << bytes.substr(0, rest);
            bytes.remove_prefix(rest);
            written_ = size_;
            begin_next();
        }
        file_ << bytes;
        written_ += bytes.size();
    }

    // False when something was not written.
    bool Close() {
        if (part_.number) {
            part_.payload = written_ - sizeof part_;
            file_.seekp(0);
            file_ << bytes_of(part_);
        }
        file_.close();
        failed_ |= file_.fail();
        return !failed_;
    }

 private:
    std::string name() const {
        std::string name = folder_ + "/Data";
        if (added_) {
            name += {'-', static_cast<char>('A' + part_.number)};
        } else if (part_.number) {
            name += std::to_string(part_.number + 1);
        }
        return name + ".dat";
    }

    void begin_next() {
        Close();
        ++part_.number;
        file_.open(name(), std::ios::binary);
        file_ << bytes_of(part_);
        written_ = sizeof part_;
    }

    const std::string folder_;
    const bool added_;
    const size_t size_;
    std::ofstream file_;
    size_t written_ = 0;
    bool failed_ = false;
    PartHeader part_{
        .magic = kPartMagic, .unused = {}, .number = 0, .volume_id = kVolumeId, .payload = 0};

 public:
    static constexpr uint32_t kVolumeId = 1;
};

}  // namespace

bool WriteScript(const std::string& path, const ScriptPart& script) {
    ScriptHeader header = script.header;
    header.magic = kScriptMagic;
    header.version = kSetVersion;
    header.registry_count = script.registry.size();
    header.shortcut_count = script.shortcuts.size();
    header.program_count = script.programs.size();
    std::ofstream file(path, std::ios::binary);
    file << bytes_of(header);
    for (const RegistryEntry& entry : script.registry) file << bytes_of(entry);
    for (const ShortcutEntry& entry : script.shortcuts) file << bytes_of(entry);
    for (const ProgramEntry& entry : script.programs) file << bytes_of(entry);
    file.close();
    return file ? true : fail(path, "cannot be written");
}

bool WriteDataSet(const std::string& folder, const DataSet& set) {
    DataSetHeader header{};
    header.magic = kSetMagic;
    header.kind = set.kind;
    put_text(header.name, set.name);
    header.file_count = set.files.size();
    header.volume_id = set.volume_size ? Volumes::kVolumeId : 0;
    header.version = kSetVersion;
    Volumes volumes(folder, set);
    volumes.Write(bytes_of(header));
    if (set.kind == kAddedSet) {
        char version[kAddedVersionSize] = {};
        put_text(version, set.version);
        volumes.Write(bytes_of(version));
    }
    FileRecord record{};
    record.index = set.kind == kAddedSet ? kFirstAddedIndex : 0;
    for (const SourceFile& file : set.files) {
        std::error_code error;
        const auto size = fs::file_size(file.path, error);
        if (error || size > INT32_MAX) return fail(file.path, "cannot be packed");
        if (file.target.size() >= sizeof record.target) return fail(file.target, "is too long");
        const std::string cabinet = size ? packed(file.path) : "";
        if (size && cabinet.empty()) return fail(file.path, "gcab did not pack it");
        put_text(record.target, file.target);
        record.packed_size = cabinet.size();
        record.file_size = size;
        record.overwrite = file.overwrite;
        volumes.Write(bytes_of(record));
        volumes.Write(cabinet);
        ++record.index;
    }
    return volumes.Close() ? true : fail(folder, "the data set cannot be written");
}

}  // namespace zn
