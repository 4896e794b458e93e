// Which program a viewer belongs to, and which one removes it when it ends. The launcher has put
// the viewer into a folder of its own, with a small file that names the remover.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

// The number by which the suite knows this viewer (see app_id.h). It contains the brand and the
// edition of the program that has written the package. They are read from the package, or if it
// doesn't tell them, from the file "oemdesc.dat" beside the viewer. 0 when neither tells them.
uint32_t read_identity(const std::u16string& package);

// The program that "zndelfile.dat" names. Empty unless that program lies beside the viewer's
// folder.
std::u16string removing_program();

}  // namespace zn
