// Reaches a recorder over a telephone line: dials the phone-book entry "T Network" and follows it
// until it is connected.
#pragma once

#include <atomic>

#include "common/text/zn_string.h"

namespace zn {

// Results are 1 and 0. GetStatusText() tells the last progress or error, in English.
class CRasWrapper {
 public:
    CRasWrapper() = default;
    virtual ~CRasWrapper();  // hangs up what it dialled: a forgotten line costs money

    // Returns when the line stands or has failed, and handles the calling thread's window messages
    // until then. When "T Network" is connected already, hangs up and returns 0; the next call
    // dials anew.
    int Connect(ZnStringW phone, ZnStringW user, ZnStringW password);
    void DisConnect();  // also ends a Connect that is still dialling
    int IsConnected(ZnStringW entry);

    int GetModemName();
    ZnStringW GetCurrentModemName();  // of the entry "T Network"
    int CreateDialUpEntry();
    int DialUpNetwork();
    void CtrlYield();  // handles one window message, if there is one

    const ZnStringW& GetStatusText() const { return status_; }

 private:
    ZnStringW status_, modem_, phone_, user_, password_;
    std::atomic<bool> stop_ = false;
    std::atomic<bool> dialled_ = false;  // this object has dialled the line that stands
};

}  // namespace zn
