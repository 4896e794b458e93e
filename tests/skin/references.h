// Finds the slips in a skin that its loaders would pass over in silence.
#pragma once

#include <set>
#include <string>

#include "gui/res/res_mgr.h"

namespace zntest {

// Checks a loaded skin in its current language. Returns a sentence for each slip.
std::set<std::string> find_slips(const zn::ResMgr& skin);

// Finds the elements in the skin's files that were not loaded. Either the reader doesn't know them,
// or a later table with the same id has replaced the whole table that they are in.
std::set<std::string> find_lost_elements(const std::u16string& profile, const zn::ResMgr& skin);

// The ids of all elements, at any depth.
std::set<std::string> ids_of(const zn::ResMgr& skin);

}  // namespace zntest
