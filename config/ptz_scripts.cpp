#include "config/ptz_scripts.h"

#include <vector>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "config/setup_manager.h"
#include "platform/files/path_parts.h"
#include "platform/text/trim.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

using platform::trimmed;

constexpr size_t kHead = 259;  // bytes in which the first line is looked for

struct Script {
    std::u16string path, model;
};

// Whether the model that a script names is the one in the settings.
bool is_of(std::u16string_view script, std::u16string_view model) {
    return trimmed(script, u" ") == trimmed(model, u" ");
}
// The same for settings of earlier versions, which lack what follows a '|' or ';' in a name.
bool was_of(std::u16string_view script, std::u16string_view model) {
    return is_of(script.substr(0, script.find_first_of(u"|;")), model);
}

std::vector<Script> find_scripts(const std::u16string& folder) {
    std::vector<Script> scripts;
    ffdata found;
    const Param search = fs_find_first((folder + u"\\*.lua").c_str(), &found);
    for (int more = search != 0; more; more = fs_find_next(search, &found)) {
        const std::u16string path = folder + u'\\' + found.name;
        if (const auto model = read_ptz_model(path)) scripts.push_back({path, *model});
    }
    if (search) fs_find_close(search);
    return scripts;
}

}  // namespace

std::u16string ptz_script_folder() {
    const std::u16string folder =
        platform::folder_of(std::u16string(SetupManager::GetRepositoryName()));
    return folder.empty() ? u"" : folder + u"PTZ";
}

std::optional<std::u16string> read_ptz_model(const std::u16string& script) {
    FileIO file;
    if (!file.Open(script.c_str(), kFileRead | kFileShareRead)) return std::nullopt;
    std::string text(kHead + 1, 0);
    text.resize(file.Read(text.data(), text.size()));
    text = platform::cut_utf8(text, kHead);

    const size_t start = std::min(text.find_first_not_of("\r\n"), text.size());
    const std::string line = text.substr(start, text.find_first_of("\r\n", start) - start);
    const size_t sign = line.find('#');
    if (sign == line.npos) return std::nullopt;
    return platform::to_utf16(line.substr(sign + 1));
}

SetupList<cfgSET_PTZ_LIST_ITEM> list_ptz_models(const std::u16string& folder) {
    const std::vector<Script> scripts = find_scripts(folder);
    SetupList<cfgSET_PTZ_LIST_ITEM> models;
    models.resize(scripts.size());
    for (size_t i = 0; i < scripts.size(); ++i) {
        models[i].szName = std::u16string(trimmed(scripts[i].model, u" "));
    }
    return models;
}

bool is_listed_ptz_model(const cfgSET_PTZ_LIST& models, const std::u16string& name) {
    return std::ranges::any_of(models.items, [&](const auto& item) { return item.szName == name; });
}

void add_new_ptz_models(cfgSET_PTZ_LIST& models) {
    for (const cfgSET_PTZ_LIST_ITEM& found : list_ptz_models(ptz_script_folder())) {
        const std::u16string name = found.szName.c_str();
        if (!name.empty() && !is_listed_ptz_model(models, name)) models.items.push_back(found);
    }
}

std::u16string find_ptz_script(const std::u16string& folder, const std::u16string& model) {
    if (model.empty()) return {};
    const bool stays_in_folder =
        model.find_first_of(u"/\\:") == model.npos && model.find(u"..") == model.npos;
    const std::u16string named = folder + u'\\' + model + u".lua";
    if (stays_in_folder && fs_is_exist(named.c_str())) return named;
    const std::vector<Script> scripts = find_scripts(folder);
    for (const auto fits : {is_of, was_of}) {  // the whole name goes before a shortened one
        for (const Script& script : scripts) {
            if (fits(script.model, model)) return script.path;
        }
    }
    return {};
}

}  // namespace zn
