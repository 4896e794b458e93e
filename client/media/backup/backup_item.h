// One backup job as the backup console describes it: which recordings, in which format, and where
// they go.
#pragma once

#include "client/media/backup/backup_kinds.h"
#include "common/text/zn_string.h"
#include "common/types.h"

namespace zn {

enum BakMedium : uint32_t {
    kBakRemovable = 1,
    kBakHardDisk = 2,
    kBakNetwork = 3,
    kBakCd = 4,
    kBakDvd = 5,
    kBakTape = 7,
};
enum BakTargetKind : uint32_t { kNoTarget, kFolderTarget, kDiscTarget, kUsbTarget, kTapeTarget };

struct tagBakZnbParam {
    uint32_t record_types = 0;  // RecordKind bits: the kinds to copy, and kRecAudio for sound
    uint64_t size = 0;          // of the recordings; a job with 0 is refused
    uint32_t oem = 0;
    // A program that is copied beside the backup, if it exists.
    ZnStringW viewer_source, viewer_name;
    // 1 when this program is kAppBackupServer, which can't make native backups: each of them fails.
    int32_t is_backup_server = 0;
    uint32_t address = 0, port = 0;
    ZnStringW recorder_name;
};

struct tagBakAviParam {
    int32_t compressor = 0;  // an index in platform::kAviCompressors; a negative number counts as 0
    int32_t quality = 0;     // 0 to 100
    int32_t audio = 0;       // has no effect: all sound that comes is written
};

struct tagBakSfxParam {
    int32_t audio = 0;  // 1: with sound
    uint32_t app_id = 0;
    utime start = 0;  // of the job's range; MdBakMgr sets it
};

struct tagBakImgParam {
    int32_t kind = 0;  // kBakBmp or kBakJpeg
    // 1: writes "WaterMarked" on the picture. The watermark itself is always added.
    int32_t stamp_watermark = 0;
    int32_t stamp_time = 0;  // 1: writes time and camera on the picture
};

struct BakupItem {
    void SetCambit(uint64_t mask) { cameras = mask; }
    void SetBakupTimeRange(utime from, utime to) { start = from, end = to; }
    // An unknown code leaves the kind of writer, or of target, as it was.
    void SetBakupType(uint32_t code);
    void SetMediaType(uint32_t code);
    void SetDevice(uint32_t number) { device = number; }
    void SetBackupSize(uint64_t bytes) { size = bytes; }
    // Null changes nothing.
    void SetPath(const char16_t* text) { set(path, text); }
    void SetDeviceName(const char16_t* text) { set(device_name, text); }
    void SetDateFormat(const char16_t* text) { set(date_format, text); }
    void SetTimeFormat(const char16_t* text) { set(time_format, text); }

    bool is_for_disc() const { return medium == kBakCd || medium == kBakDvd; }

    uint64_t cameras = 0;
    utime start = 0, end = 0;
    BakWriterKind writer_kind = kNoWriter;
    BakTargetKind target_kind = kNoTarget;
    uint32_t type = 0;    // BakType
    uint32_t medium = 0;  // BakMedium
    uint32_t device = 0;  // the number of a disc recorder
    uint64_t size = 0;    // expected
    ZnStringW path;       // the folder that is written
    ZnStringW device_name;
    // `date_format` is the pattern for date and time on pictures. `time_format` has no effect.
    ZnStringW date_format, time_format;
    tagBakZnbParam native;
    tagBakAviParam avi;
    tagBakSfxParam package;
    tagBakImgParam images;

 private:
    static void set(ZnStringW& field, const char16_t* text) {
        if (text) field = text;
    }
};

}  // namespace zn
