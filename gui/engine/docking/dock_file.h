// The docks of a frame in a settings file:
//
//     <frame>
//       <docksplit offset="l t r b" splitsize="4">
//         <dock id= name= dock="side" size="kind value" min="w h" max="w h" split="draggable"/>
//         <split horz="true" inner="item slot">
//           <inner id= name= size= min= max= split=/>
//         <hidden id= name=/>
//
// A split names the slot that it fills. Both numbers count from 1, items in the order of the file.
// An id is the number that the panel's name had in the run that wrote it, so the name goes first.
#pragma once

#include <optional>
#include <string>

#include "gui/engine/docking/dock_layout.h"

namespace zn {

class ProfileXml;

struct StoredDocks {
    DockLayout layout;
    RECT offset{};
    int split_size = 0;
};

// And saves the file.
bool write_docks(ProfileXml& profile, const StoredDocks& docks);
// Nothing when it has no dock, or a split without a place.
std::optional<StoredDocks> read_docks(const ProfileXml& profile);

// The two attributes that stand for a skin name. 0 when the element has neither.
void write_skin_id(ProfileXml& profile, const std::u16string& element, uint32_t id);
uint32_t read_skin_id(const ProfileXml& profile, const std::u16string& element);

}  // namespace zn
