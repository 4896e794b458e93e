// Skins and programs name everything by a text ("IDC_OK"); windows, commands and drawings need
// numbers. This is the one register of the process that turns the one into the other.
#pragma once

#include <cstdint>

namespace zn {

class ResWrap;

// The number of a name, from 1000 up in the order of first use; 0 for a null or empty one. The
// first use also fixes its element: one that is asked for before its skin is loaded never has one,
// so whoever gets none asks ResMgr.
uint32_t Id(const char16_t* name);
uint32_t Id(const char16_t* name, const ResWrap* element);
// Gives the element of a known name, and takes that of a new one.
int Id(const char16_t* name, uint32_t& id, const ResWrap*& element);

// A number that no name has or will get.
uint32_t GetGenId();
// Gives one back. Window ids travel in 16 bits, which a console that runs for months would use up.
void FreeGenId(uint32_t id);

// Valid for the life of the process; null for a number without a name.
const char16_t* StrId(uint32_t id);
int StrId(uint32_t id, const char16_t*& name, const ResWrap*& element);

// Called by an element that ends. Its name keeps its number.
void forget_element(const char16_t* name, const ResWrap* element);

}  // namespace zn
