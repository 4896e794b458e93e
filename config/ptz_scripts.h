// The scripts that drive pan-tilt-zoom cameras: one Lua file for each protocol model. The file's
// first line names the model, after its first '#'.
#pragma once

#include <optional>
#include <string>

#include "config/records/ptz.h"

namespace zn {

// The folder "PTZ" next to the folder of the settings; empty when no settings folder is set.
std::u16string ptz_script_folder();

std::optional<std::u16string> read_ptz_model(const std::u16string& script);
SetupList<cfgSET_PTZ_LIST_ITEM> list_ptz_models(const std::u16string& folder);
bool is_listed_ptz_model(const cfgSET_PTZ_LIST& models, const std::u16string& name);
// Adds the scripts that came into the folder after the list was made, from the owner or with a new
// version.
void add_new_ptz_models(cfgSET_PTZ_LIST& models);

// The path of a model's script: the file with the model's name, unless that name could lead out of
// the folder; otherwise the file whose first line names the model. Empty when there is none.
std::u16string find_ptz_script(const std::u16string& folder, const std::u16string& model);

}  // namespace zn
