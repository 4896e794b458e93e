// Memory that programs share, and that the kernel frees when the last of them has let go or died.
#pragma once

#include <cstddef>

namespace platform {

class Segment {
 public:
    Segment() = default;
    Segment(Segment&& other) noexcept;
    Segment& operator=(Segment&& other) noexcept;
    ~Segment();

    // New memory, zeroed, with all its pages in place; empty when there is not enough.
    static Segment create(size_t size);

    // A segment that another program made. Empty when it is gone, or when this program has no room
    // for it (`refused`).
    static Segment attach(int id, bool* refused = nullptr);

    explicit operator bool() const { return data_; }
    char* data() const { return data_; }
    size_t size() const { return size_; }
    int id() const { return id_; }

 private:
    Segment(int id, char* data, size_t size) : id_(id), data_(data), size_(size) {}

    int id_ = -1;
    char* data_ = nullptr;
    size_t size_ = 0;
};

// True when no program has the segment any more.
bool segment_gone(int id);

// Frees segments whose maker was killed before it could mark them for removal.
void free_lost_segments();

}  // namespace platform
