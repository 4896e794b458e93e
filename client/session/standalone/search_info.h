// One search in a stand-alone recorder's database, and the form in which it travels:
//
//   0       4   8      16         24
//   +-------+---+------+----------+------+---------+-----
//   | flags | 0 | time | frame id | slot | 32 bytes| ...    for each slot with event types
//   +-------+---+------+----------+------+---------+-----
#pragma once

#include <array>
#include <cstdint>
#include <map>

namespace zn {

struct tagST_TIME {
    int64_t ms;
};

struct tagST_DBFRAMEID {
    uint64_t id;
};

// The event types, 0 to 255, that are chosen for one channel. Results are 1 and 0.
class CEventSelect {
 public:
    int SetSelect(int32_t event, int on);

    CEventSelect& operator|=(const CEventSelect& other);
    CEventSelect& operator&=(const CEventSelect& other);
    CEventSelect operator|(CEventSelect other) const { return other |= *this; }
    CEventSelect operator&(CEventSelect other) const { return other &= *this; }

    // ---- Only for programs outside the suite
    int GetSelect(int32_t event) const;
    void ClearAll() { words_.fill(0); }
    void SelectAll() { words_.fill(~0u); }
    int IsEmpty() const { return words_ == Words{}; }
    int32_t GetBufferSize() const { return sizeof words_; }
    // `length` is the room in the buffer, and receives the bytes that were used.
    int FillBuffer(uint8_t* buffer, int32_t& length) const;
    int FromBuffer(const uint8_t* buffer, int32_t length);

 private:
    using Words = std::array<uint32_t, 8>;
    Words words_{};
};

// Event types are chosen for each channel by itself: slot n holds those for channel n. Results
// are 1 and 0.
class CDBSearchInfo {
 public:
    using AbortCallback = uint32_t (*)(void* parameter);
    using ReadCallback = uint32_t (*)(tagST_DBFRAMEID*, tagST_TIME*, void* parameter);

    CDBSearchInfo() = default;
    explicit CDBSearchInfo(const CDBSearchInfo* other)
        : CDBSearchInfo(other ? *other : CDBSearchInfo()) {}

    // A search starts at a time or at a frame, whichever was set last.
    int SetSearchStartTime(tagST_TIME time);

    int SetDirection(int forward) { return set(kForward, forward) && set(kBackward, !forward); }
    int EnableChannelSearch(int on) { return set(kByChannel, on); }

    int AddEvent(int32_t slot, int32_t event);  // refuses numbers above 254
    void RemoveEvent(int32_t slot, int32_t event);
    // Chooses a channel for EnableChannelSearch. Such a search uses slot 0 for its channels, and
    // not for event types: SetChannel(n, 1) does the same as AddEvent(0, n).
    int SetChannel(int32_t channel, int on);
    CEventSelect* GetEvents(int32_t slot);  // null without one

    int32_t GetBufferSize() const;
    int FillBuffer(uint8_t* buffer, int32_t& length) const;

    // ---- Only for programs outside the suite
    void Clear();  // removes all flags and all chosen events
    int SetSearchFrameID(tagST_DBFRAMEID frame);
    int SetSearchEndTime(tagST_TIME) { return set(kHasEndTime, 1); }  // the time does not travel
    void ClearSearchTime() { set(kFromTime, 0); }
    const tagST_TIME& GetSearchTime() const { return head_.time; }
    const tagST_DBFRAMEID& GetSearchFrameID() const { return head_.frame; }
    int EnableEventSearch(int on) { return set(kByEvent, on); }
    int EnableCurrentFrame(int on) { return set(kWithCurrentFrame, on); }
    int SetLoadInformationOnly(int on) { return set(kInformationOnly, on); }
    int SetIndexDataOnly(int on) { return set(kIndexOnly, on); }
    int SetIFrameOnly(int on) { return set(kKeyFramesOnly, on); }
    void RemoveEvent(int32_t slot) { sets_.erase(slot); }
    int FromBuffer(const uint8_t* buffer, int32_t length);

    // Only stores the callbacks; nothing here calls them.
    int SetCallback(ReadCallback read, AbortCallback abort, void* parameter);
    ReadCallback GetReadCallbackProc() const { return read_; }
    AbortCallback GetAbortCallbackProc() const { return abort_; }
    void* GetReadCallbackParam() const { return parameter_; }

 private:
    enum Flag : uint32_t {
        kForward = 0x001,
        kBackward = 0x002,
        kByChannel = 0x004,
        kByEvent = 0x008,
        kFromTime = 0x010,
        kFromFrame = 0x020,
        kWithCurrentFrame = 0x040,
        kInformationOnly = 0x080,
        kIndexOnly = 0x100,
        kHasEndTime = 0x200,
        kKeyFramesOnly = 0x400,
    };
    struct Head {
        uint32_t flags, reserved;
        tagST_TIME time;
        tagST_DBFRAMEID frame;
    };
    struct Entry {
        int32_t slot;
        CEventSelect events;
    };
    static_assert(sizeof(Head) == 24 && sizeof(Entry) == 36);

    int set(Flag flag, int on);

    Head head_{};
    std::map<int32_t, CEventSelect> sets_;
    ReadCallback read_ = nullptr;
    AbortCallback abort_ = nullptr;
    void* parameter_ = nullptr;
};

}  // namespace zn
