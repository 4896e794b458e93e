// Finds plug-in files in a folder, makes objects from them, and keeps each file loaded while
// objects of it live.
#pragma once

#include <vector>

#include "common/plugins/plugin.h"

namespace zn {

// A plug-in file that a scan has found.
struct PluginLoc {
    ZNGUID id, type_id;
    ZNVER version;
    ZnStringW name, description;
    ZnStringW path;
    int removed;  // 1 while it lies in the folder "removed"
};

// Results are 1 and 0. All operations but FindLoc, LocCount and Loc first unload the files that
// have no objects any more. But a file stays loaded while a thread may still be running the
// destructor of one of its objects, because that code lies in the file.
//
// A loader belongs to one thread at a time; the objects that it made do not.
class PluginLoader {
 public:
    PluginLoader() = default;
    virtual ~PluginLoader() = default;

    // Adds the plug-ins of a folder to the list, even if they are in it already. With `removed`,
    // adds the plug-ins of its folder "removed" instead. Returns 0 when `folder` doesn't exist. A
    // null `extension` ("dec", "enc", "deint") or `type_id` means any.
    virtual int Scan(const char16_t* folder, const char16_t* extension, const ZNGUID* type_id,
                     int removed);
    virtual int Load(int index, Plugin*& object);
    virtual int LoadById(const ZNGUID& id, Plugin*& object);
    virtual int LoadById(const char16_t* extension, const ZNGUID& type_id, Plugin*& object);

    // The index of the first match, -1 when there is none.
    int FindLoc(const ZNGUID& id) const;
    int FindLoc(const char16_t* extension, const ZNGUID& type_id) const;
    int LocCount() const { return static_cast<int>(locations_.size()); }
    const PluginLoc* Loc(int index) const;  // null outside the list

    int IsUsed(int index);
    // Move a file that is not in use into the folder "removed" beside it, and back.
    int Remove(int index);
    int Recover(int index);

    static void UnloadAllUnused();

 private:
    int move(PluginLoc& location, const char16_t* target, int removed);

    std::vector<PluginLoc> locations_;
};

}  // namespace zn
