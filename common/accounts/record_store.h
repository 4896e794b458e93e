// Users, or groups, by their names: in memory, in a file, and in the image that recorder and
// consoles exchange.
//
// File and image are the records in the order of their names, each enciphered by itself. The file
// is replaced as a whole, and a copy of the last good one is kept beside it. A file that cannot be
// read is set aside, and the copy takes its place. Without a copy, the file stays as it is:
// defaults never overwrite it.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "common/accounts/records.h"

namespace zn {

// What User and Group have in common. Functions return 1 or 0, and other numbers where noted. Not
// thread-safe.
template <class Record>
class RecordStore {
 public:
    using Map = std::map<std::u16string, Record*>;
    static constexpr size_t kStoredSize = sizeof(Record) + 16;  // of a record in file and image

    RecordStore() = default;
    ~RecordStore();
    RecordStore(const RecordStore&) = delete;
    RecordStore& operator=(const RecordStore&) = delete;

    // An empty `folder` means the program's own.
    int SetPath(const char16_t* folder, const char16_t* file_name);
    // Makes an empty file in place of an old one, and deletes the old one's copy.
    int Create(const char16_t* path);
    // When the file can't be used, loads the copy of the last good one. Without such a copy, loads
    // the complete records of a file that was cut off, or fails: returns 4 when the file is
    // missing, empty or can't be opened, and 0 when it is damaged or has no complete record. The
    // store keeps its records when the result isn't 1.
    int Load();
    // Whether the last Load took the copy of the last good file. The bad file is kept beside it.
    int IsRestored() const { return restored_; }
    // Returns 0 when no folder is set or it can't be made. Returns 4 when the file can't be written
    // or two records have the same name. Also returns 4 when saving would destroy accounts: the
    // file has some that this store has never read, and the store is empty or its last Load failed.
    int Save();

    // Replaces all records by the image's, or none when one record of the image is damaged or two
    // have the same name. Refuses an image without the user "admin" when the store has one. Ignores
    // bytes after the last whole record.
    int LoadFromMem(const uint8_t* image, int length);
    // Makes an image, which the caller frees with delete[]. Returns 0 when there are no records.
    int SaveToMem(uint8_t*& image, int& length) const;

    // Work on a map of the caller, who owns its records. LoadFromMem adds the image's records to
    // those in the map, and also takes an image without "admin".
    static int LoadFromMem(Map* records, const uint8_t* image, int length);
    static int SaveToMem(uint8_t*& image, int& length, const Map* records);

    int DelAll();  // keeps built-in records
    int IsReserved(const char16_t* name) const;

    // Walk through the records in the order of their names. Begin again after a change.
    int EnumInit();
    Record* EnumGetNext();

 protected:
    // `add` and `update` own the record once they return 1. They refuse a name that another record
    // has.
    int add(Record* record);
    int update(const char16_t* name, Record* record);
    int remove(const char16_t* name);
    Record* find(const char16_t* name) const;
    const Map& records() const { return records_; }
    const std::u16string& folder() const { return folder_; }
    // Adds the records and saves. Returns 0 when a name is taken, or when a file has accounts that
    // this store has not read.
    int add_defaults(std::vector<std::unique_ptr<Record>> defaults);

    static bool encipher(const Record& record, uint8_t* stored);
    static bool decipher(const uint8_t* stored, Record& record);

 private:
    std::u16string path() const { return folder_ + u'\\' + file_name_; }
    void replace(Map& records);
    int load_file();
    bool is_name_taken(const Record& record, const Record* replaced) const;
    bool would_end_accounts() const;

    Map records_;
    typename Map::iterator cursor_ = records_.end();
    std::u16string folder_, file_name_;
    bool restored_ = false;
    std::u16string known_file_;  // path of the file last loaded or saved
    bool load_failed_ = false;
};

extern template class RecordStore<ZNUSER>;
extern template class RecordStore<ZNGROUP>;

}  // namespace zn
