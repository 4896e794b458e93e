#include "install/setup/data/install_script.h"

#include <fstream>

#include "install/common/paths.h"

namespace zn {
namespace {

// Reads no further than the file goes, whatever the count says.
template <class Entry>
bool read_entries(std::istream& file, uint32_t count, std::vector<Entry>& entries) {
    for (Entry entry; count > 0; --count) {
        if (!file.read(reinterpret_cast<char*>(&entry), sizeof entry)) return false;
        entries.push_back(entry);
    }
    return true;
}

bool read_script(const std::string& path, ScriptPart& part) {
    std::ifstream file(NativePath(path), std::ios::binary);
    ScriptHeader& header = part.header;
    return file.read(reinterpret_cast<char*>(&header), sizeof header) &&
           header.magic == kScriptMagic && header.version == kSetVersion &&
           read_entries(file, header.registry_count, part.registry) &&
           read_entries(file, header.shortcut_count, part.shortcuts) &&
           read_entries(file, header.program_count, part.programs);
}

}  // namespace

int InstallScript::Load(Slot slot, const std::string& folder) {
    parts_[slot] = {};
    if (read_script(folder + (slot == kSetup ? "\\setup.inf" : "\\Data.inf"), parts_[slot])) {
        return 1;
    }
    parts_[slot] = {};
    return 0;
}

bool InstallScript::has_option(std::string_view option) const {
    for (const ScriptPart& part : parts_) {
        if (text_of(part.header.options).find(option) != std::string::npos) return true;
    }
    return false;
}

}  // namespace zn
