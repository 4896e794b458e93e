// Writes a native backup: a recording database in the job's folder, with the pictures and the sound
// exactly as the recorder has kept them.
#pragma once

#include <array>

#include "client/media/backup/backup_writer.h"
#include "media/records/camera_count.h"

namespace zn {

class ZNBEngine;
class ZNBWrite;

class MdBakZnbw final : public MdBak {
 public:
    MdBakZnbw() : MdBak(kNativeWriter) {}
    ~MdBakZnbw() override { CloseZnbFile(); }

    int InitBackup(const BakupItem& job, int viewer_choice) override;
    int InsertBakup(int32_t camera, const STREAMHDR& block) override;
    int StopBackup() override;

 private:
    struct Camera {
        ZNBWrite* writer = nullptr;  // the engine's
        uint32_t last_type = ~0u;
        utime last_time = 0;    // of the last picture that was written
        bool left_out = false;  // its last picture was of a kind that the job does not want
    };

    bool PrepareDB();
    bool InsertBakupFrame(int32_t number, const STREAMHDR& block, uint32_t type);
    bool InsertBakupAudio(Camera& camera, const STREAMHDR& block) const;
    void CloseZnbFile();
    bool opens_again() const;

    const BakupItem* job_ = nullptr;
    ZNBEngine* engine_ = nullptr;
    std::array<Camera, kMostCameras> cameras_{};
};

// The size that a backup's database is created with: that of the disc or of the job, but at most
// `free`.
uint64_t native_capacity(uint32_t medium, uint64_t free, uint64_t job_size);

}  // namespace zn
