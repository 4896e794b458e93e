// Users, or groups, by their names: in memory, in a file, and in the image that consoles exchange.
//
// File and image are the records in the order of their names, each enciphered by itself. The file
// is replaced as a whole, and a copy of the last good one is kept beside it: a file that cannot be
// read is set aside, never overwritten with defaults.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "common/accounts/records.h"

namespace zn {

// What User and Group have in common. Results are 1 and 0; one owner at a time.
template <class Record>
class RecordStore {
 public:
    using Map = std::map<std::u16string, Record*>;
    static constexpr size_t kStoredSize = sizeof(Record) + 16;  // of a record in file and image

    RecordStore() = default;
    ~RecordStore();
    RecordStore(const RecordStore&) = delete;
    RecordStore& operator=(const RecordStore&) = delete;

    // An empty folder is that of the program.
    int SetPath(const char16_t* folder, const char16_t* file_name);
    // An empty file in place of what is there, and of its copy.
    int Create(const char16_t* path);
    // 4 when there is no file, or nothing in it. Neither that nor 0 changes the store.
    int Load();
    // Whether the last Load had to take the copy of the last good file. The bad one is kept beside
    // it.
    int IsRestored() const { return restored_; }
    // 0 without a folder. 4 when the file cannot be written, or must not be: it holds accounts that
    // this store could not load, or two records bear one name.
    int Save();

    // Takes the place of all records, or of none when one is damaged. An image without the user
    // "admin" does not replace users that have it. Bytes behind the last whole record do not
    // count.
    int LoadFromMem(const uint8_t* image, int length);
    // A new image, to be freed with the array delete; 0 when there are no records.
    int SaveToMem(uint8_t*& image, int& length) const;

    // The same for a map of the caller, who owns its records.
    static int LoadFromMem(Map* records, const uint8_t* image, int length);
    static int SaveToMem(uint8_t*& image, int& length, const Map* records);

    int DelAll();  // but those that are built in
    int IsReserved(const char16_t* name) const;

    // In the order of the names; begin anew after a change.
    int EnumInit();
    Record* EnumGetNext();

 protected:
    // These take the record over when they give 1. Its name must be no other record's.
    int add(Record* record);
    int update(const char16_t* name, Record* record);
    int remove(const char16_t* name);
    Record* find(const char16_t* name) const;
    const Map& records() const { return records_; }
    const std::u16string& folder() const { return folder_; }
    // Adds them in turn and saves. 0 when a name is there, or a file that this store has not read.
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
    std::u16string known_file_;  // that was last loaded or saved
    bool load_failed_ = false;
};

extern template class RecordStore<ZNUSER>;
extern template class RecordStore<ZNGROUP>;

}  // namespace zn
