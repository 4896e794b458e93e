// Dials a recorder that is reached by telephone. The line stays up for as long as this object
// lives.
#pragma once

#include <string>

#include "net/dialup/ras_wrapper.h"

namespace zn {

class DialUp {
 public:
    // Dials unless the line is up, and waits for it. The file "dialup-login" in the suite's root
    // folder has the user, the password, and the telephone number that is dialled when `number` is
    // empty.
    bool bring_up(const std::u16string& number);

 private:
    CRasWrapper modem_;
};

}  // namespace zn
