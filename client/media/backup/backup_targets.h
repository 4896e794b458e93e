// Where backups go. Every writer fills a folder; the target decides what becomes of it.
#pragma once

#include "client/media/backup/backup_item.h"
#include "services/storage/burn_handler.h"

namespace zn {
namespace backup {

// In a namespace of its own, because the media library has a class of this name, too.
class MdStg {
 public:
    virtual ~MdStg() = default;

    // Called before anything is written. 0 refuses the job.
    virtual int InitStg(const BakupItem&) { return 1; }
    // Called when the writer has closed its files.
    virtual void StgClose() {}
    // Begin and cancel copying the folder to the medium, for targets that need that. StgWrite
    // returns 1 when the copying has begun. When it is over, another thread calls the function that
    // was passed to StgWrite, and gives it the result.
    virtual int StgWrite(StarBurnHandler::Over) { return 0; }
    virtual void StgStop() {}

    BakTargetKind GetStgType() const { return kind_; }
    int IsStgType(uint32_t kind) const { return kind == kind_; }

 protected:
    explicit MdStg(BakTargetKind kind) : kind_(kind) {}

 private:
    const BakTargetKind kind_;
};

}  // namespace backup

struct MdStgHdd final : backup::MdStg {
    MdStgHdd() : MdStg(kFolderTarget) {}
};

struct MdStgTape final : backup::MdStg {
    MdStgTape() : MdStg(kTapeTarget) {}
};

// Lets everybody read the backup: on another PC, its owner may have another user id.
class MdStgUsb final : public backup::MdStg {
 public:
    MdStgUsb() : MdStg(kUsbTarget) {}
    int InitStg(const BakupItem& job) override;
    void StgClose() override;

 private:
    std::u16string first_new_folder_;  // the highest that is made for the job
};

// The job is written below the staging root, and burnt from there.
class MdStgCdDvd final : public backup::MdStg {
 public:
    MdStgCdDvd() : MdStg(kDiscTarget) {}

    // Deletes what an earlier job has left: for an AVI backup, the folder "C:\CD-TEMP\AVI". Returns
    // 0, without deleting anything, when the job's path does not lie in that folder.
    int InitStg(const BakupItem& job) override;
    int StgWrite(StarBurnHandler::Over over) override { return burner_.OnStart(over) == 0; }
    void StgStop() override { burner_.OnCancelBurn(); }

    int IsBurning() const { return burner_.IsBurning(); }
    int IsWritable() const { return burner_.IsInsertedWritableMedia(device_); }
    int IsErasable() const { return burner_.IsErasableMedia(device_); }
    int EraseMedia(int flag) { return burner_.OnErase(device_, !flag); }
    void SetStarburnSts(int status) { burner_.SetStarburnSts(status); }
    // Gives kBurnFinished for a failed burn, too, because the console would wait for ever on
    // kBurnFailed. The job's result tells the failure.
    int GetStarburnSts() const;
    int64_t GetFreeLBs(int device) const { return burner_.GetFreeLBs(device); }
    int64_t GetCDDVDWritePrgs() const { return IsBurning() ? burner_.GetLastWriteProgress() : 0; }

 private:
    int device_ = 0;
    StarBurnHandler burner_;
};

}  // namespace zn
