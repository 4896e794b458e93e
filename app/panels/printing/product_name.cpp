#include "app/panels/printing/product_name.h"

#include "services/identity/app_id.h"

namespace zn {

const char16_t* product_name(uint16_t model) {
    if (IsZnOem(kOemPim)) return u"T-R-KL270";
    if (!IsZnOem(kOemKro)) return u"";
    return model == 16 ? u"RK-DVX1600" : model == 64 ? u"RK-DVX800" : u"";
}

}  // namespace zn
