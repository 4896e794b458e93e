// The time stamps of time servers: seconds since 1900 in the upper half of 64 bits, parts of a
// second in the lower. The seconds start again in 2036; a stamp other than 0 means a time from 1968
// to 2104.
#pragma once

#include "common/types.h"

namespace zn {

// On the wire: both words big-endian.
struct tagNtpTimePacket {
    uint32_t seconds, fraction;
};

class CNtpTime {
 public:
    CNtpTime() = default;
    explicit CNtpTime(const tagNtpTimePacket& packet);
    explicit CNtpTime(const SYSTEMTIME& utc);
    static CNtpTime GetTickCount();  // now

    uint32_t Seconds() const { return value_ >> 32; }
    uint32_t Fraction() const { return static_cast<uint32_t>(value_); }
    explicit operator uint64_t() const { return value_; }
    explicit operator tagNtpTimePacket() const;
    explicit operator SYSTEMTIME() const;
    utime to_utime() const;

    bool operator==(const CNtpTime&) const = default;
    double operator-(const CNtpTime& other) const;  // seconds
    CNtpTime operator+(double seconds) const;

    static uint32_t MsToNtpFraction(int ms);
    static int NtpFractionToMs(uint32_t fraction);  // at most 999

 private:
    explicit CNtpTime(uint64_t value) : value_(value) {}
    static CNtpTime from_utime(utime time);

    uint64_t value_ = 0;
};

}  // namespace zn
