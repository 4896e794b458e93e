#include "client/session/standalone/search_info.h"

#include <algorithm>

#include "services/packets/packet.h"

namespace zn {
namespace {

constexpr int32_t kEventBits = 256, kSlots = 255;

bool is_below(int32_t number, int32_t limit) { return number >= 0 && number < limit; }

int fill(uint8_t* buffer, int32_t& length, const PacketBytes& bytes) {
    if (!buffer || length < std::ssize(bytes)) return 0;
    std::ranges::copy(bytes, buffer);
    length = static_cast<int32_t>(bytes.size());
    return 1;
}

PacketView view_of(const uint8_t* buffer, int32_t length) {
    return buffer && length > 0 ? PacketView(buffer, length) : PacketView();
}

}  // namespace

int CEventSelect::SetSelect(int32_t event, int on) {
    if (!is_below(event, kEventBits)) return 0;
    uint32_t& word = words_[event / 32];
    word = on ? word | 1u << event % 32 : word & ~(1u << event % 32);
    return 1;
}

int CEventSelect::GetSelect(int32_t event) const {
    return is_below(event, kEventBits) && (words_[event / 32] >> event % 32 & 1);
}

CEventSelect& CEventSelect::operator|=(const CEventSelect& other) {
    for (size_t i = 0; i < words_.size(); ++i) words_[i] |= other.words_[i];
    return *this;
}

CEventSelect& CEventSelect::operator&=(const CEventSelect& other) {
    for (size_t i = 0; i < words_.size(); ++i) words_[i] &= other.words_[i];
    return *this;
}

int CEventSelect::FillBuffer(uint8_t* buffer, int32_t& length) const {
    return fill(buffer, length, write_body(words_));
}

int CEventSelect::FromBuffer(const uint8_t* buffer, int32_t length) {
    const auto words = read_body<Words>(view_of(buffer, length));
    if (words) words_ = *words;
    return words.has_value();
}

int CDBSearchInfo::set(Flag flag, int on) {
    head_.flags = on ? head_.flags | flag : head_.flags & ~flag;
    return 1;
}

void CDBSearchInfo::Clear() {
    head_.flags = 0;
    sets_.clear();
}

int CDBSearchInfo::SetSearchStartTime(tagST_TIME time) {
    head_.time = time;
    return set(kFromTime, 1) && set(kFromFrame, 0);
}

int CDBSearchInfo::SetSearchFrameID(tagST_DBFRAMEID frame) {
    head_.frame = frame;
    return set(kFromFrame, 1) && set(kFromTime, 0);
}

int CDBSearchInfo::AddEvent(int32_t slot, int32_t event) {
    return is_below(slot, kSlots) && is_below(event, kSlots) && sets_[slot].SetSelect(event, 1);
}

void CDBSearchInfo::RemoveEvent(int32_t slot, int32_t event) {
    CEventSelect* events = GetEvents(slot);
    if (events && is_below(event, kSlots)) events->SetSelect(event, 0);
}

int CDBSearchInfo::SetChannel(int32_t channel, int on) {
    if (on) return AddEvent(0, channel);
    RemoveEvent(0, channel);
    return 1;
}

CEventSelect* CDBSearchInfo::GetEvents(int32_t slot) {
    const auto found = sets_.find(slot);
    return found == sets_.end() ? nullptr : &found->second;
}

int CDBSearchInfo::SetCallback(ReadCallback read, AbortCallback abort, void* parameter) {
    read_ = read;
    abort_ = abort;
    parameter_ = parameter;
    return 1;
}

int32_t CDBSearchInfo::GetBufferSize() const {
    return static_cast<int32_t>(sizeof(Head) + sets_.size() * sizeof(Entry));
}

int CDBSearchInfo::FillBuffer(uint8_t* buffer, int32_t& length) const {
    PacketBytes bytes = write_body(head_);
    for (const auto& [slot, events] : sets_) {
        Entry entry{slot, events};
        Fields::writer(bytes)(entry);
    }
    return fill(buffer, length, bytes);
}

int CDBSearchInfo::FromBuffer(const uint8_t* buffer, int32_t length) {
    Clear();
    Fields reader = Fields::reader(view_of(buffer, length));
    reader(head_);
    while (reader.more(sizeof(Entry))) {
        Entry entry{};
        reader(entry);
        if (!is_below(entry.slot, kSlots)) break;
        sets_[entry.slot] = entry.events;
    }
    return reader.ok();
}

}  // namespace zn
