// Checks whether the console that is installed here is the recorder's, and whether a program that
// came from the recorder may run.
#pragma once

#include <string>

namespace zn {

// Reads the version from a file of this form. Returns "" when there is none:
//
//     [VERSION_INFO]
//     version=5f3a9c
std::string version_in(const std::string& file);

// Whether `program` is signed by the maker of the program that asks, whose public key lies in the
// file `signer` of its package.
bool is_from_our_maker(const std::string& program, const std::string& signer);

}  // namespace zn
