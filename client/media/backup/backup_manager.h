// One backup job with the writer of its format and its target. The backup console sets it up, hands
// it to a backup process (backup_process.h), and deletes it when the process has told that the job
// has ended.
//
// It has no lock: the process inserts and stops under a lock of its own, and the console meanwhile
// only asks about the disc and calls InsertingForMs. Results are 1 and 0.
#pragma once

#include <atomic>
#include <memory>

#include "client/media/backup/backup_targets.h"
#include "client/media/backup/backup_writer.h"

namespace zn {

class MdBakMgr {
 public:
    virtual ~MdBakMgr() = default;

    // Replaces the previous job, even when the new one is refused. `viewer_choice` picks the viewer
    // of a package; `stand_alone` is 1 for the recordings of a stand-alone recorder.
    int SetBackupItem(const BakupItem* item, int viewer_choice, int stand_alone);
    // Whether SetBackupItem has failed because no disc is writable.
    int IsEmptyDisc() const { return no_disc_; }
    int IsMQType() const { return stand_alone_; }
    // To be called before SetBackupItem: pictures of half the height get their rows doubled.
    void SeResConversion(int on) { conversion_ = on; }

    // Null before there is a job.
    BakupItem* GetBakupParam() const { return job_.get(); }
    MdBak* GetMdBak() const { return writer_.get(); }
    backup::MdStg* GetMdStg() const { return target_.get(); }

    // Insert a block as in MdBak. Decoded pictures are planar 4:2:0.
    int InsertBakup(int32_t camera, const STREAMHDR& block);
    int InsertDecoded(int32_t camera, std::span<const uint8_t> data, const tagStrmFmt& format);
    int StopBakup();
    // For how long the current block is being inserted; 0 between two blocks. Any thread may ask. A
    // long time means that the drive hangs. The time for closing the files does not count, because
    // a slow stick may take long to write what is still in memory.
    int64_t InsertingForMs() const;
    // Whether the copy is not whole because it has outgrown its format.
    int IsTooLarge() const { return writer_ && writer_->IsTooLarge(); }

    // --- For discs. With other targets, these do nothing and return 0.
    int WriteRemovableDevice() { return IsDoBackup(); }
    int IsDoBackup() { return disc() && disc()->IsWritable(); }
    int IsErasableMedia() { return disc() && disc()->IsErasable(); }
    int EraseMedia(int flag) { return disc() && disc()->EraseMedia(flag); }
    int64_t GetFreeLBs(int device) { return disc() ? disc()->GetFreeLBs(device) : 0; }  // bytes
    int BurningStart(StarBurnHandler::Over over) { return disc() && disc()->StgWrite(over); }
    int IsBurning() { return disc() && disc()->IsBurning(); }
    int GetStarburnSts() { return disc() ? disc()->GetStarburnSts() : 0; }  // BurnStatus
    void SetStarburnSts(int status);
    int64_t GetCDDVDWritePrgs() { return disc() ? disc()->GetCDDVDWritePrgs() : 0; }  // percent

 private:
    MdStgCdDvd* disc() const { return dynamic_cast<MdStgCdDvd*>(target_.get()); }
    bool disc_takes_job();
    bool has_room() const;
    int insert_decoded(int32_t camera, std::span<const uint8_t> data, const tagStrmFmt& format);
    int insert_still(int32_t camera, std::span<const uint8_t> planar, tagStrmFmt format);

    std::unique_ptr<BakupItem> job_;
    std::unique_ptr<MdBak> writer_;
    std::unique_ptr<backup::MdStg> target_;
    bool ready_ = false;  // the writer has taken the job
    std::atomic<int64_t> inserting_since_ms_ = 0;
    int no_disc_ = 0, stand_alone_ = 0, conversion_ = 0;
};

}  // namespace zn
