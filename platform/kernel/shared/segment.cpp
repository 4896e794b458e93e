#include "platform/kernel/shared/segment.h"

#include <errno.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/shm.h>
#include <unistd.h>

#include <atomic>
#include <utility>

namespace platform {
namespace {

// A segment is marked for removal as soon as its maker has attached it: from then on it lives as
// long as somebody has it attached, and can still be attached by its number. Until then, for a few
// microseconds, it has a key from this range, by which free_lost_segments finds it.
constexpr key_t kNewbornKeys = 0x5A4E0000;
constexpr key_t kNewbornMask = 0x7FFF0000;

int new_segment(size_t size) {
    static std::atomic<uint32_t> counter = getpid() * 40503u;
    for (;;) {
        const key_t key = kNewbornKeys | (counter++ & 0xFFFF);
        const int id = shmget(key, size, IPC_CREAT | IPC_EXCL | 0600);
        if (id >= 0 || errno != EEXIST) return id;
    }
}

char* attached(int id) {
    void* const data = shmat(id, nullptr, 0);
    return data == reinterpret_cast<void*>(-1) ? nullptr : static_cast<char*>(data);
}

// EACCES means another user's segment: ours is gone, and its number was given out again.
bool means_gone(int error) { return error == EINVAL || error == EIDRM || error == EACCES; }

}  // namespace

Segment::Segment(Segment&& other) noexcept
    : id_(std::exchange(other.id_, -1)),
      data_(std::exchange(other.data_, nullptr)),
      size_(std::exchange(other.size_, 0)) {}

Segment& Segment::operator=(Segment&& other) noexcept {
    std::swap(id_, other.id_);
    std::swap(data_, other.data_);
    std::swap(size_, other.size_);
    return *this;
}

Segment::~Segment() {
    if (data_) shmdt(data_);
}

Segment Segment::create(size_t size) {
    const int id = new_segment(size);
    if (id < 0) return {};
    Segment made(id, attached(id), size);
    shmctl(id, IPC_RMID, nullptr);
    if (made && madvise(made.data_, size, MADV_POPULATE_WRITE) != 0) return {};
    return made;
}

Segment Segment::attach(int id, bool* refused) {
    shmid_ds state;
    char* const data = shmctl(id, IPC_STAT, &state) == 0 ? attached(id) : nullptr;
    if (!data) {
        if (refused && !means_gone(errno)) *refused = true;
        return {};
    }
    return Segment(id, data, state.shm_segsz);
}

bool segment_gone(int id) {
    shmid_ds state;
    return shmctl(id, IPC_STAT, &state) != 0 && means_gone(errno);
}

void free_lost_segments() {
    shm_info all;
    const int last = shmctl(0, SHM_INFO, reinterpret_cast<shmid_ds*>(&all));
    for (int i = 0; i <= last; ++i) {
        shmid_ds state;
        const int id = shmctl(i, SHM_STAT, &state);
        if (id < 0 || (state.shm_perm.__key & kNewbornMask) != kNewbornKeys) continue;
        const bool maker_died = kill(state.shm_cpid, 0) != 0 && errno == ESRCH;
        if (maker_died && state.shm_nattch == 0) shmctl(id, IPC_RMID, nullptr);
    }
}

}  // namespace platform
