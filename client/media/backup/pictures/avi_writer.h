// Writes AVI files, which are named after the job's highest camera: "Cam05.avi", then
// "Cam05(2).avi" and so on when a file is full or the sound changes its format. Each file ends with
// a watermark.
//
// Pictures get the size of the first one. Pictures of another shape get black edges. Camera and
// time are stamped on all. Pictures are paired with the sound in steps of one second. A step
// without sound gets silence, and lasts as long as its pictures. A pause in the recording, however
// long, takes at most a second of the film. Steps are compressed and written by another thread
// while the next ones are decoded, so a failure is told a step later, or by StopBackup.
#pragma once

#include <future>
#include <memory>

#include "client/media/backup/backup_writer.h"
#include "client/media/backup/pictures/stamps.h"
#include "client/media/sound/sync_grouper.h"
#include "platform/avi/avi_file.h"

namespace zn {

class MdBakAvi final : public MdBak {
 public:
    static constexpr int64_t kFullFile = 2'040'109'465;  // 95 % of what old players can open

    explicit MdBakAvi(int64_t full_file = kFullFile) : MdBak(kAviWriter), full_file_(full_file) {}

    int InitBackup(const BakupItem& job, int viewer_choice) override;
    int InsertDecoded(int32_t camera, std::span<const uint8_t> data,
                      const tagStrmFmt& format) override;
    int StopBackup() override;
    void SetConversion(int on) override { conversion_ = on; }

 private:
    bool InsertVidStrm(int32_t camera, std::span<const uint8_t> planar, const tagStrmFmt& format);
    bool InsertAudStrm(std::span<const uint8_t> samples, const tagStrmFmt& format);
    bool OnSyncAudVid();
    bool write_rest();
    bool wait_for_writing();
    bool write_steps(const std::deque<SyncUnit>& steps);
    bool write_step(const SyncUnit& step);
    bool write_sound(const SharedBytes& sound, int64_t ms);
    bool write_picture(const SharedBytes& picture, int64_t position);
    bool open_file();
    bool CloseAviFile();

    const int64_t full_file_;
    const BakupItem* job_ = nullptr;
    bool conversion_ = false;
    BakImgUtil stamps_;
    SIZE size_{};
    AUDDATFMT sound_format_{16000, 1, 8};
    SyncGrouper steps_;
    bool failed_ = false;

    // While `writing_` is valid, its thread alone uses the members from here on, and `size_` and
    // `sound_format_` do not change.
    SharedBytes last_picture_;
    std::unique_ptr<platform::AviFile> file_;  // none before its first step
    std::u16string path_;
    // The finished files. Another thread adds the watermark to each of them while the copy goes on,
    // because most of the file is still in memory then: reading it back from a slow stick takes
    // minutes. Forcing the files to the drive takes minutes, too, and is done only after the copy:
    // the backup console gives up a copy that pauses for a minute.
    struct ClosedFile {
        std::u16string path;
        std::future<bool> is_marked;
    };
    std::vector<ClosedFile> closed_;
    // Where in the file the next step begins, and where the last picture was put, in ms.
    int64_t step_position_ = 0, picture_position_ = -1;
    utime silent_until_ = 0;  // the end of the last step; 0 when that had sound
    // The last member, because its destructor waits for the thread, which uses the others.
    std::future<bool> writing_;
};

}  // namespace zn
