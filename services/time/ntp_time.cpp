#include "services/time/ntp_time.h"

#include <arpa/inet.h>

#include <algorithm>
#include <cmath>

#include "common/time/utime.h"

namespace zn {
namespace {

constexpr utime kYear1900 = kUnixEpoch - 2'208'988'800 * kSecond;
// A second has 2^32 parts, and an era has 2^32 seconds.
constexpr int64_t kWhole = int64_t{1} << 32;

}  // namespace

CNtpTime::CNtpTime(const tagNtpTimePacket& packet)
    : value_(uint64_t{ntohl(packet.seconds)} << 32 | ntohl(packet.fraction)) {}

CNtpTime::CNtpTime(const SYSTEMTIME& utc) {
    utime time = kYear1900;
    stmtoutime(&utc, nullptr, &time, 0);
    *this = from_utime(time);
}

CNtpTime CNtpTime::from_utime(utime time) {
    const uint64_t seconds = time / kSecond - kYear1900 / kSecond;
    return CNtpTime(seconds << 32 | MsToNtpFraction(time % kSecond));
}

CNtpTime CNtpTime::GetTickCount() { return from_utime(getcurutime()); }

CNtpTime::operator tagNtpTimePacket() const { return {htonl(Seconds()), htonl(Fraction())}; }

utime CNtpTime::to_utime() const {
    const bool second_era = value_ != 0 && Seconds() < kWhole / 2;
    return kYear1900 + (Seconds() + second_era * kWhole) * kSecond + NtpFractionToMs(Fraction());
}

CNtpTime::operator SYSTEMTIME() const {
    const utime time = to_utime();
    SYSTEMTIME utc;
    utimetostm(&time, &utc);
    return utc;
}

double CNtpTime::operator-(const CNtpTime& other) const {
    return static_cast<double>(static_cast<int64_t>(value_ - other.value_)) / kWhole;
}

CNtpTime CNtpTime::operator+(double seconds) const {
    return CNtpTime(value_ + std::llround(seconds * kWhole));
}

uint32_t CNtpTime::MsToNtpFraction(int ms) { return (ms * kWhole + kSecond / 2) / kSecond; }

int CNtpTime::NtpFractionToMs(uint32_t fraction) {
    return std::min((fraction * kSecond + kWhole / 2) / kWhole, kSecond - 1);
}

}  // namespace zn
