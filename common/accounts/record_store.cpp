#include "common/accounts/record_store.h"

#include <cerrno>

#include <algorithm>
#include <memory>
#include <utility>

#include "common/ciphers/cipher.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/program/module_path.h"

namespace zn {
namespace {

constexpr char16_t kGoodCopy[] = u".good", kSetAside[] = u".bad";

template <class Record>
constexpr size_t kStored = RecordStore<Record>::kStoredSize;

template <size_t N>
void end_text(char16_t (&text)[N]) {
    text[N - 1] = 0;
}

void end_texts(ZNUSER& user) {
    end_text(user.name);
    end_text(user.password);
    end_text(user.phone);
    end_text(user.email);
    end_text(user.description);
    end_text(user.group);
}

void end_texts(ZNGROUP& group) {
    end_text(group.name);
    end_text(group.description);
}

using Bytes = std::vector<uint8_t>;

bool read_file(const std::u16string& path, Bytes& bytes) {
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kFileShareRead | kFileShareDelete)) return false;
    bytes.resize(file.GetFileSize32());
    return file.Read(bytes.data(), bytes.size()) == bytes.size();
}

bool write_file(const std::u16string& path, const Bytes& bytes) {
    return fs_replace_file(path.c_str(), bytes.data(), bytes.size());
}

// A file that was cut between two records can be read, but has lost the records after the cut.
bool is_cut(const Bytes& file, const Bytes& copy) {
    return file.size() < copy.size() && std::equal(file.begin(), file.end(), copy.begin());
}

// Also true when nobody can tell, as in a folder that belongs to another user.
bool has_content(const std::u16string& path) {
    Bytes bytes;
    if (read_file(path, bytes)) return !bytes.empty();
    return fs_is_exist(path.c_str()) || errno != ENOENT;
}

bool has_accounts(const std::u16string& path) {
    return has_content(path) || has_content(path + kGoodCopy);
}

// Owns records until somebody takes them over.
template <class Record>
struct Owned : std::map<std::u16string, Record*> {
    Owned() = default;
    Owned(const Owned&) = delete;
    ~Owned() {
        for (const auto& [name, record] : *this) delete record;
    }
};

}  // namespace

template <class Record>
bool RecordStore<Record>::encipher(const Record& record, uint8_t* stored) {
    Record whole = record;
    whole.size = sizeof(Record);
    end_texts(whole);
    const auto* bytes = reinterpret_cast<const uint8_t*>(&whole);
    return Cipher().Encrypt(kCipherTwofish, bytes, sizeof(Record), stored, nullptr, 0) ==
           kStored<Record>;
}

template <class Record>
bool RecordStore<Record>::decipher(const uint8_t* stored, Record& record) {
    uint8_t plain[kStored<Record>];
    const int size = Cipher().Decrypt(kCipherTwofish, stored, sizeof plain, plain, nullptr, 0);
    if (size != sizeof(Record)) return false;
    std::copy_n(plain, sizeof(Record), reinterpret_cast<uint8_t*>(&record));
    end_texts(record);
    return record.size == sizeof(Record);
}

// When two records have the same name, `may_repeat` decides: with it the later one counts, without
// it the image is refused.
template <class Record>
static bool read_image(const uint8_t* image, size_t length, bool may_repeat, Owned<Record>& records,
                       bool (*decipher)(const uint8_t*, Record&)) {
    for (; length >= kStored<Record>; image += kStored<Record>, length -= kStored<Record>) {
        auto record = std::make_unique<Record>();
        if (!decipher(image, *record)) return false;
        Record*& place = records[record->name];
        if (place && !may_repeat) return false;
        delete place;
        place = record.release();
    }
    return true;
}

template <class Record>
RecordStore<Record>::~RecordStore() {
    Owned<Record> records;
    replace(records);
}

template <class Record>
int RecordStore<Record>::SetPath(const char16_t* folder, const char16_t* file_name) {
    if (!file_name || !*file_name) return 0;
    ZnStringW own;
    GetModuleDir(own);
    folder_ = folder && *folder ? folder : own.c_str();
    file_name_ = file_name;
    return 1;
}

template <class Record>
int RecordStore<Record>::Create(const char16_t* path) {
    fs_del_file((std::u16string(path) + kGoodCopy).c_str());
    return fs_replace_file(path, "", 0);
}

template <class Record>
int RecordStore<Record>::Load() {
    const int result = load_file();
    load_failed_ = result != 1;
    if (!load_failed_) known_file_ = path();
    return result;
}

template <class Record>
int RecordStore<Record>::load_file() {
    restored_ = false;
    Bytes file, copy;
    if (file_name_.empty()) return 4;
    const bool was_read = read_file(path(), file), is_missing = !fs_is_exist(path().c_str());
    const std::u16string copy_path = path() + kGoodCopy;
    Owned<Record> records, last_good;
    const bool has_copy = read_file(copy_path, copy) && !copy.empty() &&
                          copy.size() % kStored<Record> == 0 &&
                          read_image<Record>(copy.data(), copy.size(), false, last_good, decipher);
    const bool good = read_image<Record>(file.data(), file.size(), false, records, decipher);
    const bool whole = good && !file.empty() && file.size() % kStored<Record> == 0 &&
                       !(has_copy && is_cut(file, copy));
    if (!whole && has_copy) {
        // A bad file that can't be copied aside isn't overwritten here, but only by the next Save.
        if (is_missing || fs_cpy_file(path().c_str(), (path() + kSetAside).c_str()))
            write_file(path(), copy);
        replace(last_good);
        restored_ = true;
        return 1;
    }
    if (!good || (records.empty() && !file.empty())) return 0;
    if (!was_read || file.empty()) return 4;
    if (whole && file != copy) write_file(copy_path, file);
    replace(records);
    return 1;
}

template <class Record>
bool RecordStore<Record>::would_end_accounts() const {
    if (known_file_ == path()) return false;
    return records_.empty() ? has_accounts(path()) : load_failed_ && has_content(path());
}

template <class Record>
int RecordStore<Record>::Save() {
    if (file_name_.empty() || !fs_mak_dir(folder_.c_str())) return 0;
    if (would_end_accounts()) return 4;
    Bytes file(records_.size() * kStored<Record>);
    uint8_t* place = file.data();
    for (const auto& [name, record] : records_) {
        // Callers can rename a record in place, without the check that `add` makes.
        if (is_name_taken(*record, record) || !encipher(*record, place)) return 4;
        place += kStored<Record>;
    }
    // When the file only lacks the last records of its copy, Load believes that the file was cut,
    // and would bring deleted records back. So the old copy is deleted before the new file is
    // written.
    const std::u16string copy_path = path() + kGoodCopy;
    Bytes copy;
    if (read_file(copy_path, copy) && is_cut(file, copy) && !fs_del_file(copy_path.c_str()))
        return 4;
    if (!write_file(path(), file)) return 4;
    known_file_ = path();
    write_file(copy_path, file);
    return 1;
}

template <class Record>
int RecordStore<Record>::LoadFromMem(const uint8_t* image, int length) {
    if (!image || length < static_cast<int>(kStored<Record>)) return 0;
    Owned<Record> records;
    if (!read_image<Record>(image, length, false, records, decipher)) return 0;
    if (std::is_same_v<Record, ZNUSER> && records_.contains(u"admin") &&
        !records.contains(u"admin")) {
        return 0;
    }
    replace(records);
    return 1;
}

template <class Record>
int RecordStore<Record>::SaveToMem(uint8_t*& image, int& length) const {
    image = nullptr;
    return SaveToMem(image, length, &records_);
}

template <class Record>
int RecordStore<Record>::LoadFromMem(Map* records, const uint8_t* image, int length) {
    if (!records || !image || length < static_cast<int>(kStored<Record>)) return 0;
    Owned<Record> read;
    if (!read_image<Record>(image, length, true, read, decipher)) return 0;
    for (auto& [name, record] : read) (*records)[name] = std::exchange(record, nullptr);
    return 1;
}

template <class Record>
int RecordStore<Record>::SaveToMem(uint8_t*& image, int& length, const Map* records) {
    if (!records || records->empty()) return 0;
    const size_t size = records->size() * kStored<Record>;
    auto made = std::make_unique<uint8_t[]>(size);
    uint8_t* place = made.get();
    for (const auto& [name, record] : *records) {
        if (!encipher(*record, place)) return 0;
        place += kStored<Record>;
    }
    image = made.release();
    length = static_cast<int>(size);
    return 1;
}

template <class Record>
int RecordStore<Record>::DelAll() {
    std::erase_if(records_, [](const auto& entry) {
        if (entry.second->built_in) return false;
        delete entry.second;
        return true;
    });
    return 1;
}

template <class Record>
int RecordStore<Record>::IsReserved(const char16_t* name) const {
    const Record* record = find(name);
    return record ? record->built_in : 0;
}

template <class Record>
int RecordStore<Record>::EnumInit() {
    cursor_ = records_.begin();
    return cursor_ != records_.end();
}

template <class Record>
Record* RecordStore<Record>::EnumGetNext() {
    return cursor_ == records_.end() ? nullptr : cursor_++->second;
}

// Compares the names in the records: a record that was renamed in place keeps its old key until the
// store is loaded again.
template <class Record>
bool RecordStore<Record>::is_name_taken(const Record& record, const Record* replaced) const {
    return std::ranges::any_of(records_, [&](const auto& other) {
        return other.second != replaced && std::u16string_view(other.second->name) == record.name;
    });
}

template <class Record>
int RecordStore<Record>::add(Record* record) {
    end_texts(*record);
    return !is_name_taken(*record, nullptr) && records_.emplace(record->name, record).second;
}

template <class Record>
int RecordStore<Record>::update(const char16_t* name, Record* record) {
    const auto found = records_.find(name);
    end_texts(*record);
    if (found == records_.end() || is_name_taken(*record, found->second)) return 0;
    if (found->second != record) delete found->second;
    found->second = record;
    return 1;
}

template <class Record>
int RecordStore<Record>::remove(const char16_t* name) {
    const auto found = records_.find(name);
    if (found == records_.end() || found->second->built_in) return 0;
    delete found->second;
    records_.erase(found);
    return 1;
}

template <class Record>
Record* RecordStore<Record>::find(const char16_t* name) const {
    const auto found = records_.find(name);
    return found == records_.end() ? nullptr : found->second;
}

template <class Record>
int RecordStore<Record>::add_defaults(std::vector<std::unique_ptr<Record>> defaults) {
    // The store is empty but its file is not, so the file could not be read. Saving would destroy
    // the accounts in it.
    if (records_.empty() && has_accounts(path())) return 0;
    for (auto& record : defaults) {
        if (!add(record.get())) return 0;
        record.release();
    }
    return Save() == 1;
}

template <class Record>
void RecordStore<Record>::replace(Map& records) {
    records_.swap(records);  // the caller deletes the old ones
    cursor_ = records_.end();
}

template class RecordStore<ZNUSER>;
template class RecordStore<ZNGROUP>;

}  // namespace zn
