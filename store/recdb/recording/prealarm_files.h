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
    // Call this after a record was committed.
    void Extend(utime time);
    void DeleteBefore(utime time);
    void DeleteAll();

    struct Span {
        ZNGUID storage;  // see BDBTableWriter::Place
        utime start, end;
    };
    // Lets go of the files with records after `since`, which stay in the database, and deletes the
    // others. Returns what stays, as a span for each storage that the buffer has moved to.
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
