// One record in memory, laid out as in the table file.
#pragma once

#include <vector>

#include "store/blockdb/formats.h"

namespace zn {

class BDBRecordBuffer {
 public:
    // An empty record with room for `capacity` bytes.
    void Prepare(uint32_t capacity);
    void Release();

    // Writes `length` bytes as this field, and drops the fields after it. Null data only reserves
    // the bytes. Returns false when there is no such field. Also returns false, and marks the
    // record as oversized, when it would grow beyond kLargestRecord.
    bool SetField(uint32_t field, const void* data, uint32_t length);
    // Null when there is no such field.
    uint8_t* Field(uint32_t field, uint32_t* length = nullptr);
    const uint8_t* Field(uint32_t field, uint32_t* length = nullptr) const {
        return const_cast<BDBRecordBuffer*>(this)->Field(field, length);
    }

    // Takes a record that was read from a file. Returns false, and changes nothing, when the record
    // is not valid.
    bool Take(const uint8_t* image, uint32_t length);

    bool empty() const { return image_.empty(); }
    bool oversized() const { return oversized_; }
    uint32_t length() const { return static_cast<uint32_t>(image_.size()); }
    const uint8_t* image() const { return image_.data(); }
    RecordHead& head() { return *reinterpret_cast<RecordHead*>(image_.data()); }
    const RecordHead& head() const { return *reinterpret_cast<const RecordHead*>(image_.data()); }

 private:
    uint32_t* words() { return reinterpret_cast<uint32_t*>(image_.data() + sizeof(RecordHead)); }

    std::vector<uint8_t> image_;
    bool oversized_ = false;
};

// Whether `words`, which say where a record's fields lie, can be right: the fields must follow each
// other, and the last one must end where the record ends.
bool fields_hold(const RecordHead& head, const uint32_t* words);

}  // namespace zn
