// What the consoles' small XML files have in common: each holds one list, below "proj".
#pragma once

#include <vector>

#include "common/xml/profile.h"
#include "media/base/models.h"

namespace zn {

// The key under which a recorder's entries are stored. The recorder of this PC is stored without
// its port, which may change while no console runs.
ipkey list_key(const ipkey& recorder);

class ListFile {
 public:
    using Path = std::u16string;

    // `list` is the name of the element below "proj". A file that cannot be read is kept with
    // ".bad" added to its name.
    ListFile(const char16_t* file, const char16_t* list);

    bool open();    // false when the file is missing, empty or unreadable
    bool create();  // like open(), but makes an empty file when there is none that can be read
    void clear();
    bool save();

    const Path& root() const { return root_; }
    std::vector<Path> children(const Path& parent, const char16_t* name) const;
    // The path of a child that begins to exist when its first value is set.
    Path new_child(const Path& parent, const char16_t* name) const;

    // Empty or 0 when it is missing.
    std::u16string text(const Path& path, const char16_t* name) const;
    int64_t number(const Path& path, const char16_t* name) const;
    ipkey key(const Path& path) const;  // "ip" and "port", as list_key has them

    void set(const Path& path, const char16_t* name, const std::u16string& text);
    void set(const Path& path, const char16_t* name, int64_t number);
    void set_key(const Path& path, const ipkey& key);

    ProfileXml& profile() { return profile_; }

 private:
    const std::u16string file_;
    const Path root_;
    ProfileXml profile_;
};

}  // namespace zn
