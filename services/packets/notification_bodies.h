// Bodies of the notifications that a recorder sends to its consoles.
#pragma once

#include "common/ids/guid.h"
#include "media/records/event_kinds.h"
#include "services/packets/status_bodies.h"
#include "services/packets/store_bodies.h"

namespace zn {

// The state of a camera, an alarm input or an alarm output.
struct PKB_CAM_STATE_ASK {
    int32_t index;
    // Of a camera: CameraType, RecordKind or CameraState. Of an alarm input or output: 1 if active.
    uint32_t value;
};

struct PKB_HDD_STATUS_ASK {
    uint32_t disk_count = 0, disk = 0;
    SmartValues health;
    std::vector<char16_t> drives;  // letters of those that record
    int64_t total = 0, used = 0;   // bytes of the recording store
    DiskNames names;

    void fields(Fields& f) {
        f(disk_count, disk);
        f.count(drives);
        f.require(drives.size() <= kMostDriveLetters);
        f(health, drives, total, used, names);
    }
};

struct PKB_KPD_CMD_ASK {
    uint32_t command = 0;
    PacketBytes data;

    void fields(Fields& f) {
        f(command);
        f.counted(data);
    }
};

using PKB_LOG_INFO_ASK = LogRecord;

struct PKB_PORT_CHANGE_ASK {
    uint32_t old_port, new_port;
};

enum NetChange : uint32_t { kNetAddressChanged = 1, kNetPortChanged = 2, kNetPasswordChanged = 4 };

struct PKB_NET_INFO_CHG_ASK {
    uint32_t kind = 0;
    uint32_t old_value = 0, new_value = 0;   // address or port
    PacketBytes old_password, new_password;  // by encipher_password()

    void fields(Fields& f) {
        f(kind);
        if (kind == kNetAddressChanged || kind == kNetPortChanged) f(old_value, new_value);
        if (kind != kNetPasswordChanged) return;
        f.count(old_password);
        f.count(new_password);
        f(old_password, new_password);
    }
};

// These use the shared key. The empty password becomes no bytes.
std::optional<PacketBytes> encipher_password(std::u16string_view password);
std::optional<std::u16string> decipher_password(PacketView enciphered);

struct PKB_BACKUP_CONNECTED_ASK {
    ZNGUID passport{};
    uint32_t port = 0;  // the recorder's
    tagBACKUP_INFO job;
    void fields(Fields& f) { f(passport, port, job); }
};

// A line from a till.
struct PKB_POS_OCCUR_ASK {
    uint64_t cameras = 0;  // a bit for each that shows the till
    uint16_t values[2] = {};
    uint32_t kind = 0;  // 1 begins a transaction, 5 ends it; 1 and 6 replace what is shown
    uint32_t clear = 0;
    std::u16string text;

    void fields(Fields& f) {
        f(cameras, values, kind, clear);
        f.text(text, f.text_length(text));
    }
};

struct PKB_EVENT_OCCUR_ASK {
    int32_t camera = 0;
    uint32_t kind = 0;     // EventKind
    uint16_t seconds = 0;  // for which a console shows the camera alone
    void fields(Fields& f) { f(camera, kind, seconds); }
};

struct PKB_EMG_MONITOR_ASK {
    uint32_t kind = 0;           // EventKind
    int32_t index = 0;           // of the camera or alarm input
    uint64_t event_value = 0;    // a bit for each camera that records the event
    uint32_t monitor_value = 0;  // the dwell time in the monitor's settings
    ZNGUID passport{};
    uint16_t port = 0;  // the recorder's
    void fields(Fields& f) { f(kind, index, event_value, monitor_value, passport, port); }
};

}  // namespace zn
