#include "upgrade/agent/installation/failures.h"

#include <strings.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

#include "common/ciphers/hash.h"
#include "common/time/utime.h"
#include "common/xml/profile.h"
#include "platform/files/paths.h"
#include "platform/text/format.h"
#include "upgrade/agent/installation/system_version.h"

namespace zn {
namespace {

namespace fs = std::filesystem;

constexpr char16_t kFile[] = u"FailedVersions.xml";  // in the program folder; installations keep it
constexpr char16_t kList[] = u"proj\\znupagent", kEntry[] = u"failed";

struct Attempt {
    std::u16string content, installed;
    utime time = 0;
};

std::u16string path_of(int index) { return platform::format(u"%s\\%s#%d", kList, kEntry, index); }

// Compares the distance in time. Otherwise a failure would count for a year longer when the clock
// is set back by a year.
bool still_counts(const Attempt& attempt) {
    const utime now = getcurutime();
    return std::abs(now - attempt.time) < kDay &&
           attempt.installed == read_system_version().version;
}

std::vector<Attempt> read_attempts() {
    std::vector<Attempt> attempts;
    ProfileXml file;
    if (file.Open(kFile, 0) != 0) return attempts;
    for (int i = 0; i < file.GetChildCnt(kList, kEntry); i++) {
        const std::u16string path = path_of(i);
        Attempt attempt;
        file.GetString(path.c_str(), u"content", &attempt.content, 1, {});
        file.GetString(path.c_str(), u"installed", &attempt.installed, 1, {});
        file.GetInt64(path.c_str(), u"time", &attempt.time, 1, 0);
        if (still_counts(attempt)) attempts.push_back(attempt);
    }
    return attempts;
}

void add(ZnHashMD5& hash, const std::string& bytes) {
    hash.Update(reinterpret_cast<const uint8_t*>(bytes.data()), static_cast<int>(bytes.size()));
}

// Adds the file's name and length, too, so that the same bytes in other files give another digest.
bool add_file(ZnHashMD5& hash, const std::string& name, const fs::path& path) {
    add(hash, platform::format("%s\n%I64d\n", name, int64_t(fs::file_size(path))));
    std::ifstream file(path, std::ios::binary);
    for (std::string part(1 << 20, 0); file;) {
        file.read(part.data(), part.size());
        part.resize(file.gcount());
        add(hash, part);
        part.resize(1 << 20);
    }
    return file.eof();
}

}  // namespace

std::u16string content_of_package(const std::u16string& folder) try {
    const fs::path top = platform::find_path(folder);
    std::vector<std::string> names;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(top)) {
        const std::string name = entry.path().lexically_relative(top);
        if (entry.is_regular_file() && strcasecmp(name.c_str(), "SetupInfo.txt") != 0)
            names.push_back(name);
    }
    std::ranges::sort(names);
    ZnHashMD5 hash;
    for (const std::string& name : names) {
        if (!add_file(hash, name, top / name)) return u"";
    }
    uint8_t digest[16];
    hash.GetHashCode(digest);
    std::u16string text;
    for (const uint8_t byte : digest) text += platform::format(u"%02x", byte);
    return text;
} catch (const fs::filesystem_error&) {
    return u"";
}

bool has_failed_here(const std::u16string& content) {
    return std::ranges::count(read_attempts(), content, &Attempt::content) > 0;
}

bool note_attempt(const std::u16string& content) {
    std::vector<Attempt> attempts = read_attempts();
    attempts.push_back({content, read_system_version().version});
    getcurutime(&attempts.back().time);
    ProfileXml file;
    if (file.Open(kFile, 1) != 0) return false;
    file.Empty(0);
    for (size_t i = 0; i < attempts.size(); i++) {
        const std::u16string path = path_of(i);
        file.SetString(path.c_str(), u"content", &attempts[i].content, 1);
        file.SetString(path.c_str(), u"installed", &attempts[i].installed, 1);
        file.SetInt64(path.c_str(), u"time", &attempts[i].time, 1);
    }
    return file.Save() == 0;
}

}  // namespace zn
