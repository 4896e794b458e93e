// What a user may do: a set of up to 256 numbered rights.
#pragma once

#include <cstdint>

namespace zn {

enum ZnPmsEnum : int16_t {
    // Closing the watch console on the recorder's PC, and restarting or switching off that PC.
    PMS_SVR_STOP = 11,
    PMS_SVR_DBALLOC = 12,  // allocating and formatting the recording drives
    PMS_WATCH_PLB = 31,    // starting playback from the watch console
    PMS_WATCH_PTZ = 32,
    PMS_WATCH_IREC = 33,  // instant recording
    PMS_WATCH_LOGIN = 34,
    PMS_WATCH_COVERT = 35,  // seeing covert cameras live
    PMS_WATCH_BACKUP = 36,
    PMS_PLB_LOGIN = 51,
    PMS_PLB_BACKUP = 52,
    PMS_PLB_COVERT = 53,  // playing covert cameras
    PMS_SET_CAM = 102,
    PMS_SET_AUD = 104,
    PMS_SET_ARMIN = 105,   // alarm inputs
    PMS_SET_EXTOUT = 112,  // external outputs
    PMS_SET_CAMSCHD = 121,
    PMS_SET_RECSCHD = 122,
    PMS_SET_MOTION = 131,
    PMS_SET_EMGC = 135,   // emergency events
    PMS_SET_VLOSS = 136,  // video loss
    PMS_SET_EMAIL = 137,
    PMS_SET_BACKUP = 141,
    PMS_SET_NETWORK = 151,
    PMS_SET_DDNS = 154,
    PMS_SET_STREAM = 155,
    PMS_SET_EMGMON = 156,  // emergency monitor
    PMS_SET_PORT = 157,
    PMS_SET_USER = 161,  // accounts
    PMS_SET_SYSINFO = 162,
    PMS_SET_DATETIME = 165,
    PMS_SET_SYSSET = 166,
    PMS_SET_POS = 172,  // point of sale
    PMS_SET_LOGIN = 178,
    PMS_SET_KEYPAD = 179,
    // Seeing and using each camera.
    PMS_CAM1 = 180,
    PMS_CAM2,
    PMS_CAM3,
    PMS_CAM4,
    PMS_CAM5,
    PMS_CAM6,
    PMS_CAM7,
    PMS_CAM8,
    PMS_CAM9,
    PMS_CAM10,
    PMS_CAM11,
    PMS_CAM12,
    PMS_CAM13,
    PMS_CAM14,
    PMS_CAM15,
    PMS_CAM16,
    PMS_CAM17,
    PMS_CAM18,
    PMS_CAM19,
    PMS_CAM20,
    PMS_CAM21,
    PMS_CAM22,
    PMS_CAM23,
    PMS_CAM24,
    PMS_CAM25,
    PMS_CAM26,
    PMS_CAM27,
    PMS_CAM28,
    PMS_CAM29,
    PMS_CAM30,
    PMS_CAM31,
    PMS_CAM32,
};

// The set as account files hold it and the answer to a login brings it: right n is bit n % 8 of
// byte n / 8.
struct tagBitmask256 {
    uint8_t bytes[32];
};

class Bitmask256 : public tagBitmask256 {
 public:
    explicit Bitmask256(int all = 0) { SetAll(all); }
    Bitmask256(const tagBitmask256& bits) : tagBitmask256(bits) {}
    // Returns `bits` itself, not a copy.
    static Bitmask256& FromStruct(tagBitmask256& bits) { return static_cast<Bitmask256&>(bits); }

    int GetBit(int16_t right) const;  // 1 or 0
    void SetBit(int16_t right, int on);
    void SetAll(int on);
};
static_assert(sizeof(Bitmask256) == 32);

int operator==(const tagBitmask256& a, const tagBitmask256& b);
// Returns 0 when they are equal, otherwise 1 or -1 by the first byte that differs.
int operator!=(const tagBitmask256& a, const tagBitmask256& b);
Bitmask256 operator&(const tagBitmask256& a, const tagBitmask256& b);
Bitmask256 operator|(const tagBitmask256& a, const tagBitmask256& b);

}  // namespace zn
