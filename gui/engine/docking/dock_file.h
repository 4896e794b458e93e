// The docks of a frame in a settings file:
//
//     <frame>
//       <docksplit offset="l t r b" splitsize="4">
//         <dock id= name= dock="side" size="kind value" min="w h" max="w h" split="draggable"/>
//         <split horz="true" inner="item slot">
//           <inner id= name= size= min= max= split=/>
//         <hidden id= name=/>
//
// A <dock> has one slot, and a <split> has a slot for each <inner>. Every split lies in a slot of
// an earlier <dock> or <split>. Its attribute `inner` says in which: "3 2" is the second slot of
// the third of these elements in the file.
//
// An id is valid only in the run of the program that wrote the file, so readers prefer the name.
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

// Writes the docks, and saves the profile's file.
bool write_docks(ProfileXml& profile, const StoredDocks& docks);
// Nothing when the profile has no <dock>, or has one with the side kDockInner, or a <split> whose
// `inner` names no free slot.
std::optional<StoredDocks> read_docks(const ProfileXml& profile);

// Write and read the two attributes, id and name, that stand for a skin name. 0 when the element
// has neither.
void write_skin_id(ProfileXml& profile, const std::u16string& element, uint32_t id);
uint32_t read_skin_id(const ProfileXml& profile, const std::u16string& element);

}  // namespace zn
