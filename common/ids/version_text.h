// Tells which of two versions of the suite is newer when only their texts are known, as with
// packages, installers and registries.
#pragma once

#include <string>

namespace zn {

// Above 0 when `a` is newer. Numbers are compared as numbers: "1.0.10" is newer than "1.0.9". But a
// number with a leading zero, such as 05, counts as less than any number without one, even 0: so
// "1.05" is older than "1.0". Case is ignored.
int compare_versions(const std::string& a, const std::string& b);
int compare_versions(const std::u16string& a, const std::u16string& b);

}  // namespace zn
