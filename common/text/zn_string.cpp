#include "common/text/zn_string.h"

namespace zn {

template class ZnString<char16_t>;
template class ZnString<char>;

}  // namespace zn
