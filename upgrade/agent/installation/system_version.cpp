#include "upgrade/agent/installation/system_version.h"

#include "common/registry/registry.h"
#include "platform/programs/versions/kept_version.h"

namespace zn {
namespace {

std::u16string value(const char16_t* name, const char16_t* otherwise) {
    char16_t text[260];
    return get_reg_str(HKEY_LOCAL_MACHINE, platform::kVersionKey, name, text) ? text : otherwise;
}

}  // namespace

SystemVersion read_system_version() {
    return {value(u"OEM", u"Unknown"), value(u"Model", u"Unknown"),
            value(u"Version", u"0.0.0.0") + u'.' + value(u"BuildNumber", u"00000000")};
}

}  // namespace zn
