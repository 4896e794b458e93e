#include "platform/files/names.h"

#include <locale.h>
#include <sys/stat.h>
#include <time.h>
#include <wctype.h>

#include <algorithm>
#include <mutex>
#include <unordered_map>

#include "platform/files/entries.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

char16_t upper(char16_t c) {
    if (c < 0x80) return c >= 'a' && c <= 'z' ? c - ('a' - 'A') : c;
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return unicode ? static_cast<char16_t>(towupper_l(c, unicode)) : c;
}

std::string folded(std::string name) {
    for (char& c : name) {
        if (c & 0x80) return to_utf8(upper_case(to_utf16(name)));
        c = static_cast<char>(upper(c));
    }
    return name;
}

void keep_first(std::string& known, const std::string& name) {
    if (known.empty() || name < known) known = name;
}

// The names of a folder by their upper case. Looking for a name that is not there reads the whole
// folder, and often the next search is in the same folder, so the names of the last one are kept.
struct Listing {
    struct stat folder;
    std::unordered_map<std::string, std::string> names;
};

bool is_unchanged(const struct stat& a, const struct stat& b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino && a.st_mtim.tv_sec == b.st_mtim.tv_sec &&
           a.st_mtim.tv_nsec == b.st_mtim.tv_nsec;
}

// Whether the folder has not changed just now. Some file systems keep times in steps of two
// seconds, so that a further change might not be seen.
bool is_settled(const struct stat& folder) { return time(nullptr) - folder.st_mtim.tv_sec > 3; }

}  // namespace

std::string other_case(const std::string& folder, const std::string& name) {
    static std::mutex& lock = *new std::mutex;  // guards the last listing
    static Listing& last = *new Listing{};

    const std::string wanted = folded(name);
    const std::string place = folder + '/';  // a `folder` of "" stands for "/"
    struct stat now;
    if (stat(place.c_str(), &now) != 0) return "";
    if (!is_settled(now)) {
        std::string found;
        for (const std::string& other : names_in(place)) {
            if (folded(other) == wanted) keep_first(found, other);
        }
        return found;
    }
    std::unique_lock guard(lock);
    if (!is_unchanged(now, last.folder)) {
        guard.unlock();  // a disk that hangs must not hold up searches elsewhere
        const auto names = read_folder(place);
        if (!names) return "";
        guard.lock();
        last.names.clear();
        for (const std::string& other : *names) {
            keep_first(last.names[folded(other)], other);
        }
        last.folder = now;
    }
    const auto found = last.names.find(wanted);
    return found == last.names.end() ? "" : found->second;
}

std::u16string upper_case(std::u16string_view name) {
    std::u16string text(name);
    std::transform(text.begin(), text.end(), text.begin(), upper);
    return text;
}

int compare_names(std::u16string_view a, std::u16string_view b) {
    for (size_t i = 0; i < a.size() && i < b.size(); ++i) {
        const int order = upper(a[i]) - upper(b[i]);
        if (order) return order;
    }
    return a.size() < b.size() ? -1 : a.size() > b.size();
}

}  // namespace platform
