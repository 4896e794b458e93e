// Buffers the last seconds in one table, because an event may come that needs them. Each file
// covers one pre-record time, so that old records are deleted by whole files. An event takes its
// share out of the buffer for good.
#pragma once

#include <vector>

#include "common/ids/guid.h"
#include "common/types.h"

namespace zn {

class BDBTableWriter;

class PrealarmFiles {
 public:
    explicit PrealarmFiles(BDBTableWriter& table) : table_(table) {}

    bool empty() const { return files_.empty(); }
    void BeginFile();
    // Whether the record that was committed last lies in the buffer's last file.
    bool HasLastRecord() const;
    // Call this after a record was committed.
    void Extend(utime time);
    void DeleteBefore(utime time);
    void DeleteAll();

    struct Span {
        ZNGUID storage;  // see BDBTableWriter::Place
        utime start, end;
    };
    // Empties the buffer when an event begins. Files with records after `since` stay in the
    // database for the event, the others are deleted. Returns the time that the remaining files
    // cover: one span, several when the buffer has moved from storage to storage, or none when no
    // file remains.
    std::vector<Span> Keep(utime since);

 private:
    struct File {
        uint32_t id;
        Span span;
    };

    BDBTableWriter& table_;
    std::vector<File> files_;
};

}  // namespace zn
