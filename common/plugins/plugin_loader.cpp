#include "common/plugins/plugin_loader.h"

#include <signal.h>
#include <unistd.h>

#include <algorithm>

#include "common/files/fs.h"
#include "common/plugins/loaded_files.h"
#include "platform/files/path_parts.h"

namespace zn {
namespace {

template <class Function>
bool find_export(Param library, const char* name, Function& function) {
    function = reinterpret_cast<Function>(fs_dll_get_proc(library, name));
    return function != nullptr;
}

// 0 when the file is no plug-in.
Param load_plugin_file(const ZnStringW& path, PLUGINPROC& proc) {
    const Param library = fs_dll_load(path);
    const bool complete = library && find_export(library, "GetId", proc.GetId) &&
                          find_export(library, "GetTypeId", proc.GetTypeId) &&
                          find_export(library, "GetVer", proc.GetVer) &&
                          find_export(library, "GetName", proc.GetName) &&
                          find_export(library, "GetDesc", proc.GetDesc) &&
                          find_export(library, "CreatePlugin", proc.CreatePlugin);
    if (complete) return library;
    fs_dll_free(library);
    return 0;
}

bool identify(const ZnStringW& path, PluginLoc& location) {
    PLUGINPROC proc;
    const Param library = load_plugin_file(path, proc);
    if (!library) return false;
    char16_t name[kPluginNameSize] = {}, description[kPluginDescSize] = {};
    proc.GetId(&location.id);
    proc.GetTypeId(&location.type_id);
    proc.GetVer(&location.version);
    proc.GetName(name);
    proc.GetDesc(description);
    fs_dll_free(library);
    name[kPluginNameSize - 1] = description[kPluginDescSize - 1] = 0;
    location.name = name;
    location.description = description;
    location.path = path;
    return true;
}

// Loads the file if need be, and counts an object for it; null when it is no plug-in.
LoadedFile* take_file(const ZnStringW& path) {
    LoadedFiles& loaded = loaded_files();
    CsGuard guard(loaded.lock);
    LoadedFile& file = loaded.files[platform::name_of(path.str())];
    if (!file.library) file.library = load_plugin_file(path, file.proc);
    if (!file.library) return nullptr;
    ++file.objects;
    return &file;
}

void give_back(LoadedFile& file) {
    CsGuard guard(loaded_files().lock);
    --file.objects;
}

// Whether a thread that destroyed an object has left the destructor. That is certain when it is the
// thread that runs this code now, or when it has ended.
bool has_left(pid_t thread) { return thread == gettid() || tgkill(getpid(), thread, 0) != 0; }

}  // namespace

int PluginLoader::Scan(const char16_t* folder, const char16_t* extension, const ZNGUID* type_id,
                       int removed) {
    UnloadAllUnused();
    char16_t path[kPathSize];
    if (!fs_is_dir(folder) || !fs_path_full(path, folder)) return 0;
    if (removed) fs_add_fn(path, u"removed");
    fs_add_fn(path, u"*.*");
    if (extension) fs_chg_ext(path, extension);

    ffdata found;
    const Param search = fs_find_first(path, &found);
    for (int more = search != 0; more; more = fs_find_next(search, &found)) {
        fs_chg_fn(path, found.name);
        PluginLoc location{};
        location.removed = removed != 0;
        if (identify(path, location) && (!type_id || location.type_id == *type_id))
            locations_.push_back(location);
    }
    fs_find_close(search);
    return 1;
}

int PluginLoader::Load(int index, Plugin*& object) {
    UnloadAllUnused();
    object = nullptr;
    const PluginLoc* const location = Loc(index);
    if (!location || location->removed) return 0;
    LoadedFile* const file = take_file(location->path);
    if (!file) return 0;
    object = file->proc.CreatePlugin();  // outside the lock, as it is foreign code
    if (object)
        object->SetPath(location->path);
    else
        give_back(*file);
    return object != nullptr;
}

int PluginLoader::LoadById(const ZNGUID& id, Plugin*& object) { return Load(FindLoc(id), object); }

int PluginLoader::LoadById(const char16_t* extension, const ZNGUID& type_id, Plugin*& object) {
    return Load(FindLoc(extension, type_id), object);
}

int PluginLoader::FindLoc(const ZNGUID& id) const {
    for (int i = 0; i < LocCount(); ++i) {
        if (locations_[i].id == id) return i;
    }
    return -1;
}

int PluginLoader::FindLoc(const char16_t* extension, const ZNGUID& type_id) const {
    for (int i = 0; i < LocCount(); ++i) {
        char16_t own[kPathSize];
        fs_get_ext(own, locations_[i].path);
        if (locations_[i].type_id == type_id && ZnStringW(own).compare_nocase(extension) == 0)
            return i;
    }
    return -1;
}

const PluginLoc* PluginLoader::Loc(int index) const {
    return index >= 0 && index < LocCount() ? &locations_[index] : nullptr;
}

int PluginLoader::IsUsed(int index) {
    UnloadAllUnused();
    const PluginLoc* const location = Loc(index);
    if (!location) return 0;
    LoadedFiles& loaded = loaded_files();
    CsGuard guard(loaded.lock);
    const auto file = loaded.files.find(platform::name_of(location->path.str()));
    return file != loaded.files.end() && file->second.objects > 0;
}

int PluginLoader::Remove(int index) {
    if (IsUsed(index) || !Loc(index)) return 0;
    PluginLoc& location = locations_[index];
    if (location.removed) return 1;
    char16_t target[kPathSize] = {};
    location.path.copy(target, kPathSize - 1);
    fs_chg_dir_dn(target, u"removed");
    return move(location, target, 1);
}

int PluginLoader::Recover(int index) {
    UnloadAllUnused();
    if (!Loc(index)) return 0;
    PluginLoc& location = locations_[index];
    if (!location.removed) return 1;
    char16_t target[kPathSize] = {};
    location.path.copy(target, kPathSize - 1);
    fs_chg_dir_up(target);
    return move(location, target, 0);
}

int PluginLoader::move(PluginLoc& location, const char16_t* target, int removed) {
    if (!fs_mov_file(location.path, target)) return 0;
    location.path = target;
    location.removed = removed;
    return 1;
}

void PluginLoader::UnloadAllUnused() {
    LoadedFiles& loaded = loaded_files();
    CsGuard guard(loaded.lock);
    for (auto& [name, file] : loaded.files) std::erase_if(file.leaving, has_left);
    std::erase_if(loaded.files, [](const auto& entry) {
        const LoadedFile& file = entry.second;
        const bool unused = file.objects == 0 && file.leaving.empty();
        if (unused) fs_dll_free(file.library);
        return unused;
    });
}

}  // namespace zn
