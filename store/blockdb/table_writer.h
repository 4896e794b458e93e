// Appends the records of one table and channel: the recorder's way into the store.
//
//     writer->BeginRecord(size);
//     writer->SetRecordNumber(nullptr);
//     writer->SetRecordTime(time);
//     writer->WriteField(0, tag, head, head_size);
//     writer->WriteField(1, tag, picture, picture_size);
//     writer->CommitRecord();
//
// A record that CommitRecord took survives a crash of this program, and after about a second also a
// power cut. When CommitRecord fails, the record stays in the buffer: a failing drive soon stops
// being the current storage, and then the same record can be committed again.
#pragma once

#include <atomic>
#include <memory>
#include <span>

#include "common/sync/cs.h"
#include "store/blockdb/record_buffer.h"
#include "store/blockdb/results.h"

namespace zn {

class BDBCore;
class HeldFile;

class BDBTableWriter {
 public:
    // --- One record. Fields are written in order; null data only reserves the length, to be filled
    // through GetField.
    uint32_t BeginRecord(uint32_t capacity);
    uint32_t WriteField(uint32_t field, uint32_t tag, const void* data, uint32_t length);
    uint32_t PutField(uint32_t field, const void* data, uint32_t length);
    uint32_t GetField(uint32_t field, uint8_t** data, uint32_t* length);
    uint32_t SetRecordNumber(const int64_t* number);  // null: the next one
    uint32_t GetRecordNumber(int64_t* number);
    uint32_t SetRecordTime(utime time);
    uint32_t SetRecordWord(uint32_t word);
    // `number` is the key frame that this record and the next ones need. From now on,
    // CommitRecord() makes an index entry only for the record with this number, because reading can
    // start there.
    uint32_t SetKeyRecord(int64_t number);

    // 0, or kStoreNewFile when the call has opened a table file for the record. A record that is
    // too large, or has no valid number or time, gives kStoreBadArgument. CommitRecord indexes key
    // records, CommitRecordNoWait every record. Without `may_begin_file`, a record that would begin
    // a file (as after the drive has failed) gives kStoreKeyDue.
    uint32_t CommitRecord(bool may_begin_file = true);
    uint32_t CommitRecordNoWait();
    // Where the last record went. GetFileId can't tell, because other threads may have closed that
    // file since.
    struct Place {
        uint32_t file_id = 0;
        ZNGUID storage{};  // its mark, because another disk may have come in the drive's place
    };
    Place GetCommitPlace() const;

    // --- The current table file
    // Makes the next file on the storage that is current now, unless the file there is still empty.
    uint32_t OpenNewFile();
    uint32_t CloseFile();         // kStoreNotFound without one
    uint32_t UpdateDescriptor();  // lets readers see all that was committed
    // Despite their names, both delete a file: the one with this number in the writer's table and
    // channel. With a storage's mark, they delete only on that storage, because on another disk the
    // number belongs to another file. CloseAndSelect closes the current file first, and so can
    // delete that one, too. SelectFile deletes nothing and returns kStoreBadKind when the number is
    // that of the current file, or when there is no current file.
    uint32_t SelectFile(uint32_t file_id, const ZNGUID& storage = {});
    uint32_t CloseAndSelect(uint32_t file_id, const ZNGUID& storage = {});
    int HasFile() const;
    // 1 when a record of `bytes` may not fit any more; for pre-alarm files, when 81 % are used.
    int IsFileNearlyFull(uint32_t bytes) const;
    int64_t GetFileSpan() const;  // offset of its last record, -1 without one

    // --- Storages
    // 1 when the file lies on another storage than the current one, and recording should move to
    // the current one. 0 when the current storage could not take the file: recording then stays
    // where it is.
    int IsOtherDrive() const;
    int AdvanceStorage();             // 1 when another storage has become the current one
    int AreStoragesTooSmall() const;  // see kStoreTooSmall
    // Deletes the oldest recordings when everything is full: kStoreOverwritten when it had to,
    // kStoreAllFull when it may not.
    uint32_t RunOverwrite();

    // --- Timeline
    // Each span goes to the storage that holds its frames. kStoreRefused when a span is older than
    // the last one on its timeline and overlaps others there. Otherwise kStoreNotFound when a span
    // has no frames left, or a timeline could not be saved.
    uint32_t WriteTimeline(std::span<const tagEXTTLItem> spans);

    // --- Retention
    uint32_t SetRetentionBase(int64_t period);
    int GetRetentionWords(uint16_t* unit, uint16_t* count) const;
    // Has the drives' threads delete what the channel has kept for longer than the period, and
    // doesn't wait for them. Returns the time before which recordings are deleted, or 0 when none
    // are.
    utime GetRetentionCut(uint32_t channel, utime now);

    // ---- Only for programs outside the suite
    uint32_t ReleaseBuffer();
    const char16_t* GetFilePath() const;  // without extension; null without a file
    uint32_t GetFileId() const;
    uint32_t GetFileEnd() const;  // 236 + the bytes of its records
    uint32_t GetTableId(int* table) const;
    const char16_t* GetStoragePath() const;  // of the current one
    uint32_t RefreshStorage();               // kStoreAdvanced, or kStoreNotFound without a storage
    // Despite its name: 1 when no storage has room. Always 0 when `ask` is 0.
    int IsNoStorageBusy(int ask) const;
    int AreStoragesFull() const;  // 1 when they are full of events
    int AllFullWithFile() const;
    int64_t GetRetentionPeriod() const;
    // Returns the time within which a commit must be done: 60000 ms in mode 1, otherwise 5000. The
    // mode changes nothing else.
    int SetCommitMode(int mode);
    int GetCommitMode() const { return mode_; }
    // The oldest time that the table still holds on the current storage.
    uint32_t GetLastKeyInfo(utime* time) const;

 private:
    friend class BDBCore;
    friend class BDBEngine;

    BDBTableWriter(BDBCore* core, TableKey key, int64_t interval);
    ~BDBTableWriter();

    uint32_t Commit(bool index_always, bool may_begin_file);
    void Take(std::unique_ptr<HeldFile> file);
    // Leaves the file when its last record is older than that time.
    void LeaveFile(utime ended_before);

    BDBCore* const core_;
    const TableKey key_;
    const int64_t interval_;
    std::atomic<int> mode_ = 0;

    mutable Cs lock_;  // guards the rest
    std::unique_ptr<HeldFile> file_;
    char16_t path_[260] = {};  // in place, so that a pointer to it stays good
    BDBRecordBuffer record_;
    int64_t key_number_ = 0;
    int last_field_ = -1;
    int64_t next_number_;
    utime last_time_ = 0;
    Place committed_;
};

}  // namespace zn
