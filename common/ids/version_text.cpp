#include "common/ids/version_text.h"

#include <string.h>

#include "common/text/zn_string.h"
#include "platform/text/utf.h"

namespace zn {

int compare_versions(const std::string& a, const std::string& b) {
    ZnStringA one(a), other(b);
    one.lower();
    other.lower();
    return strverscmp(one, other);
}

int compare_versions(const std::u16string& a, const std::u16string& b) {
    return compare_versions(platform::to_utf8(a), platform::to_utf8(b));
}

}  // namespace zn
