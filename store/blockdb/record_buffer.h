// One record in memory, laid out as in the table file.
#pragma once

#include <vector>

#include "store/blockdb/formats.h"

namespace zn {

class BDBRecordBuffer {
 public:
    // An empty record of two fields, with room for `capacity` bytes.
    void Prepare(uint32_t capacity);
    void Release();

    // Appends `length` bytes to the record as field `field`; null data only reserves them. False
    // when the record would grow beyond kLargestRecord.
    bool AppendField(uint32_t field, const void* data, uint32_t length);
    // Null when there is no such field.
    uint8_t* Field(uint32_t field, uint32_t* length);
    const uint8_t* Field(uint32_t field, uint32_t* length) const {
        return const_cast<BDBRecordBuffer*>(this)->Field(field, length);
    }

    bool empty() const { return length_ == 0; }
    uint32_t length() const { return length_; }
    const uint8_t* image() const { return image_.data(); }
    RecordHead& head() { return *reinterpret_cast<RecordHead*>(image_.data()); }
    const RecordHead& head() const { return *reinterpret_cast<const RecordHead*>(image_.data()); }

    // Makes room for a record that is read from a file, and takes it when it holds together.
    uint8_t* Reserve(uint32_t length);
    bool Take(uint32_t length);

    int64_t key_number = 0;  // the record that reading must start from to understand this one

 private:
    std::vector<uint8_t> image_;
    uint32_t length_ = 0;
};

}  // namespace zn
