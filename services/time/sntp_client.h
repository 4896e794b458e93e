// Asks a time server for the time: one request, one reply (RFC 4330).
#pragma once

#include "services/time/ntp_time.h"

namespace zn {

constexpr int kNtpPort = 123;

struct tagNtpServerResponse {
    int leap_indicator;
    int stratum;
    CNtpTime originate;                           // the request left here
    CNtpTime receive;                             // it reached the server
    CNtpTime transmit;                            // the reply left the server
    CNtpTime destination;                         // it arrived here
    double round_trip_delay, local_clock_offset;  // seconds
};

// Results are 1 and 0. After 0, errno tells why: ETIMEDOUT for silence, EBADMSG for a reply whose
// stratum says that the server is not synchronised, or that does not answer this request.
class CSNTPClient {
 public:
    void SetTimeout(uint32_t ms) { timeout_ms_ = ms; }

    int GetServerTime(const char16_t* host, tagNtpServerResponse& response, int port = kNtpPort);
    // The time at which the server sent its reply. One of the two outputs may be null.
    int GetNTPServerTime(SYSTEMTIME* utc, SYSTEMTIME* local, const char16_t* host,
                         int port = kNtpPort);
    // Returns 0 when the owner's options don't allow setting the clock, or while the system keeps
    // it by NTP.
    int SetClientTime(const CNtpTime& time);

 private:
    uint32_t timeout_ms_ = 5000;
};

}  // namespace zn
