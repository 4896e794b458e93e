// Which program a viewer belongs to, and which one removes it when it ends. The launcher has put
// the viewer into a folder of its own, with a small file that names the remover.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

// The number by which the suite knows this viewer. Its brand and edition are those of the program
// that has written the package. If the package doesn't say it, they come from the file
// "oemdesc.dat" beside the viewer. 0 when neither says it.
uint32_t read_identity(const std::u16string& package);

// The program that "zndelfile.dat" names. Empty unless that program lies beside the viewer's
// folder.
std::u16string removing_program();

}  // namespace zn
