#include "store/blockdb/record_buffer.h"

#include <algorithm>
#include <cstring>

namespace zn {

namespace {

constexpr uint32_t kEmptyLength = empty_record_length(kFieldsPerRecord);

}  // namespace

bool fields_hold(const RecordHead& head, const uint32_t* words) {
    if (head.fields() != kFieldsPerRecord || words[0] != kEmptyLength << 8) return false;
    for (uint32_t i = 0; i < kFieldsPerRecord; i++) {
        if (words[i] >> 8 > words[i + 1] >> 8) return false;
    }
    return words[kFieldsPerRecord] >> 8 == head.length();
}

void BDBRecordBuffer::Prepare(uint32_t capacity) {
    image_.clear();
    image_.reserve(std::min(capacity, kLargestRecord));
    image_.resize(kEmptyLength);
    oversized_ = false;
    head() = RecordHead{.length_and_fields = (kEmptyLength << 8) + kFieldsPerRecord};
    for (uint32_t i = 0; i < kFieldsPerRecord; i++) words()[i] = (kEmptyLength << 8) + i;
    words()[kFieldsPerRecord] = kEmptyLength << 8;
}

void BDBRecordBuffer::Release() { image_ = {}; }

bool BDBRecordBuffer::SetField(uint32_t field, const void* data, uint32_t length) {
    if (empty() || field >= kFieldsPerRecord) return false;
    uint32_t start = words()[field] >> 8;
    if (length > kLargestRecord - start) {
        oversized_ = true;
        return false;
    }
    uint32_t end = start + length;
    image_.resize(start);
    if (auto bytes = static_cast<const uint8_t*>(data)) {
        image_.insert(image_.end(), bytes, bytes + length);
    }
    image_.resize(end);
    for (uint32_t i = field + 1; i < kFieldsPerRecord; i++) words()[i] = (end << 8) + i;
    words()[kFieldsPerRecord] = end << 8;
    head().length_and_fields = (end << 8) + kFieldsPerRecord;
    return true;
}

uint8_t* BDBRecordBuffer::Field(uint32_t field, uint32_t* length) {
    if (empty() || field >= kFieldsPerRecord) return nullptr;
    uint32_t start = words()[field] >> 8;
    if (length) *length = (words()[field + 1] >> 8) - start;
    return image_.data() + start;
}

bool BDBRecordBuffer::Take(const uint8_t* image, uint32_t length) {
    if (length < kEmptyLength) return false;
    RecordHead head;
    uint32_t words[kFieldsPerRecord + 1];
    memcpy(&head, image, sizeof(head));
    memcpy(words, image + sizeof(head), sizeof(words));
    if (head.length() != length || !fields_hold(head, words)) return false;
    image_.assign(image, image + length);
    oversized_ = false;
    return true;
}

}  // namespace zn
