#include "client/media/processes/stream_blocks.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "media/base/stream_header.h"
#include "media/base/video_formats.h"
#include "media/records/lost_recordings.h"

namespace zn {

BorrowedBlock::BorrowedBlock(MdSrc& source, int index) : source_(source), index_(index) {
    borrowed_ = source.GetStream(index, camera_, header_);
    if (!borrowed_) header_ = nullptr;
}

BorrowedBlock::~BorrowedBlock() {
    if (borrowed_) source_.ReleaseStream(index_);
}

bool BorrowedBlock::holds_whole_raw_picture() const {
    const int size = vdf_calc_size(header_->video);
    return size > 0 && header_->data_length >= size;
}

template <class Value, class Take>
void BorrowedBlock::for_features(sfit wanted, Take take) const {
    const uint8_t* payload;
    int32_t offset, length;
    sfit type;
    for (int more = FirstStrmFtrItem(header_, &offset);
         more && GetStrmFtrItem(header_, offset, &payload, &length, &type);
         more = NextStrmFtrItem(header_, &offset)) {
        if (type != wanted || length < int{sizeof(Value)}) continue;
        Value value;
        memcpy(&value, payload, sizeof value);
        take(value);
    }
}

template <class Value>
std::optional<Value> BorrowedBlock::last_feature(sfit wanted) const {
    std::optional<Value> last;
    for_features<Value>(wanted, [&](const Value& value) { last = value; });
    return last;
}

bool BorrowedBlock::tells_video_loss() const { return last_feature<int32_t>(kFtrVideoLoss) == 1; }

std::optional<int64_t> BorrowedBlock::next_time() const {
    return last_feature<int64_t>(kFtrNextTime);
}

int64_t BorrowedBlock::lost_until(uint32_t kinds) const {
    int64_t until = 0;
    for_features<LostRecordings>(kFtrNextTime, [&](const LostRecordings& lost) {
        if (lost.kind & kinds) until = std::max(until, int64_t{lost.until});
    });
    return until;
}

void BlockRate::count() {
    ++blocks_;
    const auto now = std::chrono::steady_clock::now();
    if (now - since_ < std::chrono::seconds(1)) return;
    since_ = now;
    rate_ = std::exchange(blocks_, 0);
}

}  // namespace zn
