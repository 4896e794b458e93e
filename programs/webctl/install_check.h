// Reads the version of a console from its version file, and checks whether an installer that came
// from the recorder may run.
#pragma once

#include <string>

namespace zn {

// Reads the version from a file of this form. Returns "" when there is none:
//
//     [VERSION_INFO]
//     version=5f3a9c
std::string version_in(const std::string& file);

// Whether `program` is signed by the maker whose public key is in the file `signer`.
bool is_from_our_maker(const std::string& program, const std::string& signer);

}  // namespace zn
