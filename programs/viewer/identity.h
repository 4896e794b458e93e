// Who a viewer is, and what is to be done when it ends. Its launcher has put it into a folder of
// its own, with small files beside it.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

// Of the program that has written the package, else of "oemdesc.dat" beside the viewer; in either
// case as its viewer. 0 when neither says it.
uint32_t read_identity(const std::u16string& package);

// The program that "zndelfile.dat" names, if that lies beside the viewer's folder.
std::u16string removing_program();

}  // namespace zn
