// The telephone line to a recorder that has no network. It stays up until this object goes.
#pragma once

#include <string>

#include "net/dialup/ras_wrapper.h"

namespace zn {

class DialUp {
 public:
    // Dials unless the line is up, and waits for it. User, password and the number to dial without
    // one are in the file "dialup-login" of the root.
    bool bring_up(const std::u16string& number);

 private:
    CRasWrapper modem_;
};

}  // namespace zn
