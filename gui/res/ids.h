// Skins and programs name everything by a text ("IDC_OK"); windows, commands and drawings need
// numbers. This is the one register of the process that turns the one into the other.
#pragma once

#include <cstdint>

namespace zn {

class ResWrap;

// The number of a name, from 1000 up in the order of first use; 0 for a null or empty one. A skin
// that is loaded also registers its elements here, but only under names that were not used before.
// For the other names, callers get the element from ResMgr.
uint32_t Id(const char16_t* name);
uint32_t Id(const char16_t* name, const ResWrap* element);
// Sets `id` to the number of the name. A new name is registered with the `element` that the caller
// gives. For a known name, `element` is set to the registered one, or to null when there is none
// any more.
int Id(const char16_t* name, uint32_t& id, const ResWrap*& element);

// A number that no name has or will get.
uint32_t GetGenId();
// Gives such a number back for reuse. Window ids travel in 16 bits, which a console that runs for
// months would otherwise use up.
void FreeGenId(uint32_t id);

// Valid for the life of the process; null for a number without a name.
const char16_t* StrId(uint32_t id);
int StrId(uint32_t id, const char16_t*& name, const ResWrap*& element);

// Called by an element that ends. Its name keeps its number.
void forget_element(const char16_t* name, const ResWrap* element);

}  // namespace zn
