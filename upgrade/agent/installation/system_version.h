// Which version lies in the program folder, as its installer has noted in the registry.
#pragma once

#include <string>

namespace zn {

struct SystemVersion {
    std::u16string oem, model;
    std::u16string version;  // with the build number: "1.0.3.0.20070930"
};
SystemVersion read_system_version();

}  // namespace zn
