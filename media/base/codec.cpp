#include "media/base/codec.h"

#include "media/base/video_formats.h"

namespace zn {

namespace {

int look_up(const std::map<int, int>& table, int number, int& value) {
    const auto found = table.find(number);
    if (found == table.end()) return 0;
    value = found->second;
    return 1;
}

}  // namespace

int Codec::SetVal(int number, int value) {
    if (number < 0 || number > highest_number_ || !has_caps_by_vi(number)) return 0;
    values_[number] = value;
    return 1;
}

int Codec::GetVal(int number, int& value) const {
    if (number < 0 || number > highest_number_) return 0;
    return look_up(values_, number, value) || GetDefVal(number, value);
}

int Codec::ResetAllVal() {
    for (int number = 0; number <= highest_number_; ++number) ResetVal(number);
    return 1;
}

int Codec::GetDefVal(int number, int& value) const { return look_up(defaults_, number, value); }

int Codec::has_caps_by_vi(int number) const {
    return defaults_.contains(number) || values_.contains(number);
}

int Decoder::Create() {
    Destroy();
    return 1;
}

int Decoder::Destroy() { return ResetAllVal(); }

// Keeps the value, while an encoder's ResetVal returns to the default. So a value that was set
// outlasts Create and Destroy, which call this for all values.
int Decoder::ResetVal(int number) {
    int value;
    return GetVal(number, value) && SetVal(number, value);
}

int Encoder::Create(uint16_t resolution) {
    if (!resolution) return 0;
    Destroy();
    const SIZE size = frame_size(resolution);
    resolution_ = resolution;
    width_ = size.cx;
    height_ = size.cy;
    ResetAllVal();
    return 1;
}

int Encoder::Destroy() {
    resolution_ = 0;
    width_ = height_ = 0;
    return 1;
}

int Encoder::ResetVal(int number) {
    int value;
    return GetDefVal(number, value) && SetVal(number, value);
}

int DeintFilter::Create() {
    Destroy();
    return 1;
}

}  // namespace zn
