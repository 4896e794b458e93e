// Bodies that tell what a recorder is and how it is doing: channels, PC, disks, log and clock.
#pragma once

#include "common/ids/version.h"
#include "common/types.h"
#include "media/records/camera_states.h"
#include "media/records/record_kinds.h"
#include "services/packets/packet.h"

namespace zn {

struct PKB_SVR_INFO_RSP {
    struct Camera {
        std::u16string name;
        uint32_t type = 0, state = 0, record_type = 0;  // CameraType, CameraState, RecordKind
    };
    struct Alarm {
        std::u16string name;
        uint32_t state = 0;
    };

    ZNVER version{};
    tagZNPKVER protocol{};
    uint16_t model = 0;
    std::u16string name;
    std::vector<Camera> cameras;
    std::vector<Alarm> alarm_inputs, alarm_outputs;
    uint16_t video_format = 0;
    std::vector<uint16_t> audio;  // a word without meaning for each channel

    void fields(Fields& f) {
        constexpr size_t kLeastCamera = 14, kLeastAlarm = 6;
        f(version, protocol, model);
        f.unused(2);
        f(name);
        f.count(cameras, kLeastCamera);
        f.count(alarm_inputs, kLeastAlarm);
        f.count(alarm_outputs, kLeastAlarm);
        for (Camera& camera : cameras) f(camera.name);
        for (Alarm& input : alarm_inputs) f(input.name);
        for (Alarm& output : alarm_outputs) f(output.name);
        for (Camera& camera : cameras) f(camera.type);
        for (Camera& camera : cameras) f(camera.state);
        for (Camera& camera : cameras) f(camera.record_type);
        for (Alarm& input : alarm_inputs) f(input.state);
        for (Alarm& output : alarm_outputs) f(output.state);
        f(video_format);
        f.counted(audio);
    }
};

// The body in place of PKB_SVR_INFO_RSP when the result is kResultFailed.
struct PKB_SVR_INFO_FAILURE {
    uint8_t zeros[86] = {};
};

struct PKB_SVRSYS_INFO_RSP {
    std::u16string processor, system, system_version, service_pack, network_card, graphics_card;
    uint32_t memory = 0;  // bytes, at most UINT32_MAX

    void fields(Fields& f) {
        f(processor, system, system_version, service_pack, network_card, graphics_card, memory);
    }
};

enum AskOperation : uint32_t { kAskReplace, kAskAdd, kAskRemove };

struct PKB_ASK_FLAGS_REQ {
    uint64_t flags = 0;  // AskFlag
    uint32_t operation = kAskReplace;
    void fields(Fields& f) { f(flags, operation); }
};

struct PKB_CAM_STS_RSP {
    struct Camera {
        uint32_t type, record_type, state;  // CameraType, RecordKind, CameraState
    };
    std::vector<Camera> cameras;

    void fields(Fields& f) {
        f.counted(cameras);
        if (cameras.empty()) f.filler(4);
    }
};

struct PKB_ARMIN_STS_RSP {
    std::vector<uint32_t> states;  // 1: active

    void fields(Fields& f) {
        f.counted(states);
        if (states.empty()) f.filler(4);
    }
};
using PKB_ARMOUT_STS_RSP = PKB_ARMIN_STS_RSP;

struct PKB_GET_COMPORT_RSP {
    struct Port {
        uint16_t number = 0;  // 3 for "COM3"
        uint32_t usb = 0;
        std::u16string name, friendly_name, description;

        void fields(Fields& f) {
            f(number, usb);
            f.text(name, 32);
            f.text(friendly_name, 64);
            f.text(description, 64);
        }
    };
    std::vector<Port> ports;

    void fields(Fields& f) {
        f.counted(ports);
        if (ports.empty()) f.filler(4);
    }
};

// Ten SMART attributes of a disk. `warnings` is 1 for a temperature or an error attribute that
// gives cause to worry. The other attributes are never judged.
struct SmartValues {
    enum Attribute {
        kTemperature,  // degrees Celsius
        kTransferErrors,
        kPowerCycles,
        kPowerOnHours,
        kReadErrors,
        kReallocatedSectors,
        kSeekErrors,
        kSpinUpTime,
        kStartStopCount,
        kWriteErrors,
        kAttributes,
    };
    uint8_t values[kAttributes] = {};
    uint32_t warnings[kAttributes] = {};
    void fields(Fields& f) { f(values, warnings); }
};

struct DiskNames {
    std::u16string model, serial_number;

    void fields(Fields& f) {
        const uint32_t model_units = f.text_length(model);
        const uint32_t serial_units = f.text_length(serial_number);
        f.text(model, model_units);
        f.text(serial_number, serial_units);
    }
};

constexpr size_t kMostDriveLetters = 26;

struct PKB_HDD_STATUS_RSP {
    struct Disk {
        uint32_t number = 0;
        SmartValues health;
        DiskNames names;
        void fields(Fields& f) { f(number, health, names); }
    };
    std::vector<Disk> disks;
    std::vector<char16_t> drives;                     // letters of those that record
    int64_t total = 0, used = 0, used_by_events = 0;  // bytes of the recording store

    void fields(Fields& f) {
        constexpr size_t kLeastRest = 28;
        f.count(disks);
        if (disks.empty() && !f.more(kLeastRest)) return;
        f.counted(drives);
        f.require(drives.size() <= kMostDriveLetters);
        f(total, used, disks, used_by_events);
    }
};

struct PKB_PORT_USED_RSP {
    uint32_t port, used;
};

struct PKB_REMOTE_COUNT_RSP {
    uint32_t count;
};

struct PKB_GET_SVR_LIST_RSP {
    PacketBytes file;  // "svrlist.xml"
    void fields(Fields& f) { f.counted(file); }
};

struct PKB_LOG_REQ {
    utime from = 0, to = 0;
    uint16_t level = 0, type = 0;
    int32_t first = 0, count = 0;
    void fields(Fields& f) { f(from, to, level, type, first, count); }
};

struct LogRecord {
    utime time = 0;
    int16_t level = 0, type = 0;  // LogLevel, LogType
    std::u16string text;
    void fields(Fields& f) { f(time, level, type, text); }
};

struct PKB_LOG_RSP {
    std::vector<LogRecord> records;
    int32_t found = 0;  // on all pages

    void fields(Fields& f) {
        f.count(records);
        f(found, records);
        if (records.empty()) f.filler(4);
    }
};

struct PKB_GET_DTZ_RSP {
    struct Zone {
        std::u16string display_name;
        uint32_t index = 0;
        std::u16string standard_name;

        void fields(Fields& f) {
            f.text(display_name, 128);
            f(index);
            f.text(standard_name, 128);
        }
    };
    utime now = 0;
    TIME_ZONE_INFORMATION zone{};
    std::vector<Zone> zones;  // to choose from

    void fields(Fields& f) {
        f(now, zone);
        f.counted(zones);
        if (zones.empty()) f.filler(4);
    }
};

// What happens when somebody puts the clock back: recordings after the new time are deleted, or
// nothing is recorded until the clock has passed them.
enum ClockChangeMode : uint16_t { kClockOverwrite, kClockSkip };

struct PKB_SET_DATE_TIME_REQ {
    utime time = 0;
    uint16_t mode = kClockOverwrite;
    void fields(Fields& f) { f(time, mode); }
};

}  // namespace zn
