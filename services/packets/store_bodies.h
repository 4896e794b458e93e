// Bodies about recordings: what there is, on which drives, and backups of it.
#pragma once

#include "common/types.h"
#include "media/records/drive_allocation.h"
#include "media/records/record_kinds.h"
#include "services/packets/packet.h"

namespace zn {

struct PKB_RANGE_REQ {
    uint64_t cameras;  // a bit each
    utime from, to;
};

struct PKB_TIMELINE_RSP {
    struct Cause {
        uint32_t kind = 0;     // RecordKind bits
        uint64_t sources = 0;  // a bit for each source of the event
        void fields(Fields& f) { f(kind, sources); }
    };
    struct Span {
        utime start = 0, end = 0;
        std::vector<Cause> causes;  // our recorder tells one

        void fields(Fields& f) {
            f(start, end);
            f.counted(causes);
        }
    };
    struct Camera {
        uint32_t camera = 0;
        std::vector<Span> spans;

        void fields(Fields& f) {
            f(camera);
            f.counted(spans);
        }
    };
    std::vector<Camera> cameras;

    void fields(Fields& f) {
        f.counted(cameras);
        if (cameras.empty()) f.filler(4);
    }
};

// PkbMemClone copies a timeline. PkbMemDelete deletes such a copy and clears the pointer. Both
// return 0 for a null pointer.
int PkbMemClone(const PKB_TIMELINE_RSP* timeline, PKB_TIMELINE_RSP*& copy);
int PkbMemDelete(PKB_TIMELINE_RSP*& copy);

struct PKB_REC_DAY_REQ {
    PKB_RANGE_REQ range{};
    std::optional<TIME_ZONE_INFORMATION> zone;  // the console's; used from protocol 1.3 on

    void fields(Fields& f) {
        f(range);
        if (f.reading() && f.more(sizeof(TIME_ZONE_INFORMATION))) zone.emplace();
        if (zone) f(*zone);
    }
};

struct PKB_REC_DAY_RSP {
    PKB_RANGE_REQ range{};  // as it was asked
    uint8_t days[35] = {};  // 1 for a day with recordings, counted from the range's start
    void fields(Fields& f) { f(range, days); }
};

struct PKB_REC_PERIOD_RSP {
    utime first, last;
};

struct PKB_DB_STG_INFO_RSP {
    uint32_t drive = 0;                               // the letter
    int64_t total = 0, used = 0, used_by_events = 0;  // bytes
    void fields(Fields& f) { f(drive, total, used, used_by_events); }
};

// The texts of a drive are as they came: they may lack their terminator.
struct PKB_GET_STG_RSP {
    std::vector<DB_ALLOC_ITEM> drives;

    void fields(Fields& f) {
        f.byte_count(drives);
        f(drives);
        if (drives.empty()) f.filler(4);
    }
};

struct PKB_SET_STG_REQ {
    std::vector<DB_ALLOC_ITEM> drives;

    void fields(Fields& f) {
        f.byte_count(drives);
        f.unused(4);
        f(drives);
    }
};

// Switches a camera's instant recording on, or off again.
struct PKB_INST_REC_REQ {
    uint32_t unused;
    int32_t camera;
};

struct PKB_UPDATE_RECORDED_REQ {
    uint64_t cameras = 0;
    utime from = 0, to = 0;  // the recorder has no use for them

    void fields(Fields& f) {
        f(cameras);
        if (f.more(sizeof from + sizeof to)) f(from, to);
    }
};

// Where a backup may go.
struct PKB_DEV_INFO_RSP {
    struct Device {
        uint32_t type = 0;   // bits of drivetype
        uint32_t index = 0;  // among the disc drives
        uint32_t letter = 0;
        std::u16string name;
        void fields(Fields& f) { f(type, index, letter, name); }
    };
    std::vector<Device> devices;

    void fields(Fields& f) {
        f.counted(devices);
        if (devices.empty()) f.filler(4);
    }
};

struct PKB_BACKUP_SIZE_REQ {
    PKB_RANGE_REQ range{};
    uint32_t flags = 0xFFFFFFFF;  // from protocol 1.2 on

    void fields(Fields& f) {
        f(range);
        if (f.more(sizeof flags)) f(flags);
    }
};

struct PKB_BACKUP_SIZE_RSP {
    uint32_t width = 0, height = 0, pictures = 0;
    uint64_t bytes = 0;
    void fields(Fields& f) { f(width, height, pictures, bytes); }
};

// A job for a backup console on another PC, which the recorder hands on without looking at it.
struct tagBACKUP_INFO {
    std::u16string first_text;
    uint32_t first_values[8] = {};
    std::u16string second_text;
    uint32_t second_values[10] = {};
    void fields(Fields& f) { f(first_text, first_values, second_text, second_values); }
};

// The texts in `job` are not sent.
struct PKB_START_BACKUP_REQ {
    uint32_t address = 0;  // of the PC with that backup console
    uint32_t value = 0;
    tagBACKUP_INFO job;

    void fields(Fields& f) {
        f(address, value);
        f.unused(4);
        f(job.first_values);
        f.unused(4);
        f(job.second_values);
    }
};

// A job for the backup console on the recorder's PC. The names are the keys of "baklist.xml".
struct PKB_REMOTE_BACKUP_REQ {
    std::u16string svrname, ipv4;
    uint32_t port = 0;
    std::u16string id, pwd, path;
    uint64_t cambit = 0;
    int32_t device = 0;
    uint32_t backuptype = 0, evtmask = 0;  // evtmask: RecordKind bits
    int32_t avicps = 0, quality = 0;
    uint32_t audio = 0, watermark = 0, watermarkosd = 0, frameinfoosd = 0;
    uint64_t backupsize = 0;
    uint32_t storagetype = 0;
    utime starttime = 0, endtime = 0;
    std::u16string driver;

    bool operator==(const PKB_REMOTE_BACKUP_REQ&) const = default;
    void fields(Fields& f) {
        f.text(svrname, 200);
        f.text(ipv4, 256);
        f(port);
        f.text(id, 100);
        f.text(pwd, 100);
        f.text(path, 1024);
        f(cambit, device, backuptype, evtmask, avicps, quality, audio, watermark, watermarkosd,
          frameinfoosd, backupsize, storagetype, starttime, endtime);
        f.last_text(driver, 1024);
    }
};

}  // namespace zn
