#include "platform/kernel/shared/names.h"

#include <fcntl.h>
#include <stdio.h>
#include <sys/mman.h>
#include <sys/random.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <mutex>
#include <new>

#include "platform/files/entries.h"
#include "platform/files/root.h"
#include "platform/kernel/shared/record.h"

// All programs of a root share one directory, a segment that maps names to the segments of objects.
// The kernel alone decides whether a segment lives: it does as long as a program has it attached,
// and is gone for ever after that. So any program can find out whether a reference to a segment is
// still good, without knowing who holds the segment, and can replace the reference by a single
// exchange when the segment is gone. Nothing here waits for another program, and one that is killed
// or stopped between any two lines leaves a state that all others can go on with.

namespace platform {
namespace {

// A reference to a segment: the low 32 bits are its number plus 1 (0 refers to none), and the high
// ones tell something about it, such as the hash of a name.
uint64_t reference(uint32_t about, int id) { return uint64_t{about} << 32 | (uint32_t(id) + 1); }
int id_of(uint64_t reference) { return static_cast<int>(static_cast<uint32_t>(reference) - 1); }
bool names_segment(uint64_t reference) { return static_cast<uint32_t>(reference) != 0; }
uint32_t about(uint64_t reference) { return reference >> 32; }

struct Directory {
    static constexpr uint64_t kMark = 0x31305249444E5A01;
    static constexpr size_t kEntries = 8192;  // the kernel has 4096 segments by default

    uint64_t mark;
    // The root's file that refers to this directory. A copied root brings the reference along, but
    // its file has another number.
    dev_t device;
    ino_t inode;
    uint32_t stamp;

    // New objects enter one after another, through the gate. Its high half counts them. Its low
    // half refers to the newest object until that has an entry below. Any program that finds such a
    // reference makes the entry.
    std::atomic<uint64_t> gate;
    // References to objects, each with the hash of the object's name. Some of the objects are gone.
    std::atomic<uint64_t> entries[kEntries];
};

// The file in the root that refers to the directory. The first program to start makes a directory
// and changes the reference.
struct RootFile {
    std::atomic<uint64_t>* directory;
    dev_t device;
    ino_t inode;
};

RootFile map_root_file() {
    const std::string path = root_folder() + "/objects";
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    give_to_owner(path);
    RootFile mapped{};
    struct stat info;
    if (file >= 0 && posix_fallocate(file, 0, sizeof(uint64_t)) == 0 && fstat(file, &info) == 0) {
        void* const word =
            mmap(nullptr, sizeof(uint64_t), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
        if (word != MAP_FAILED) {
            mapped = {static_cast<std::atomic<uint64_t>*>(word), info.st_dev, info.st_ino};
        }
    }
    if (!mapped.directory) perror(path.c_str());
    if (file >= 0) close(file);
    return mapped;
}

bool is_directory(const Segment& segment, uint32_t stamp, const RootFile& root) {
    if (segment.size() < sizeof(Directory)) return false;
    const auto* directory = reinterpret_cast<const Directory*>(segment.data());
    return directory->mark == Directory::kMark && directory->stamp == stamp &&
           directory->device == root.device && directory->inode == root.inode;
}

Segment new_directory(const RootFile& root) {
    Segment made = Segment::create(sizeof(Directory));
    if (!made) return made;
    auto* directory = new (made.data()) Directory;
    directory->mark = Directory::kMark;
    directory->device = root.device;
    directory->inode = root.inode;
    if (getrandom(&directory->stamp, sizeof directory->stamp, 0) < 0) return {};
    return made;
}

Segment join_directory() {
    free_lost_segments();
    static const RootFile root = map_root_file();
    if (!root.directory) return {};
    Segment made;
    for (;;) {
        uint64_t current = *root.directory;
        if (names_segment(current)) {
            bool refused = false;
            Segment found = Segment::attach(id_of(current), &refused);
            if (refused) return {};
            if (found && is_directory(found, about(current), root)) return found;
        }
        if (!made) made = new_directory(root);
        if (!made) return {};
        const uint32_t stamp = reinterpret_cast<const Directory*>(made.data())->stamp;
        if (root.directory->compare_exchange_strong(current, reference(stamp, made.id()))) {
            return made;
        }
    }
}

// The directory, which stays attached until the program ends. Null when there is no room for it, or
// when the root's file can't be opened.
Directory* directory() {
    static std::atomic<Directory*> joined = nullptr;
    if (Directory* const known = joined) return known;
    // Each call tries again, because other programs may have used up the PC's shared memory, and
    // give it back.
    static std::mutex joining;
    const std::lock_guard guard(joining);
    static Segment& segment = *new Segment;
    if (!segment) segment = join_directory();
    return joined = reinterpret_cast<Directory*>(segment.data());
}

uint32_t hash(std::u16string_view name) {
    uint32_t value = 2166136261;
    for (const char16_t c : name) value = (value ^ c) * 16777619;
    return value;
}

ObjectRecord* record_in(const Segment& segment) {
    if (segment.size() < sizeof(ObjectRecord)) return nullptr;
    auto* record = reinterpret_cast<ObjectRecord*>(segment.data());
    const size_t room = (segment.size() - sizeof(ObjectRecord)) / sizeof(char16_t);
    return record->mark == ObjectRecord::kMark && record->name_length <= room ? record : nullptr;
}

Segment find(Directory& all, std::u16string_view name, bool* refused) {
    const uint32_t wanted = hash(name);
    for (const auto& entry : all.entries) {
        const uint64_t found = entry.load(std::memory_order_acquire);
        if (about(found) != wanted || !names_segment(found)) continue;
        Segment segment = Segment::attach(id_of(found), refused);
        const ObjectRecord* record = segment ? record_in(segment) : nullptr;
        if (record && record->entered && record->name() == name) return segment;
    }
    return {};
}

// Puts the reference into a free entry, or into the entry of an object that is gone. False when
// there is no such entry.
bool place(Directory& all, uint64_t object) {
    for (const auto& entry : all.entries) {
        if (entry == object) return true;
    }
    for (size_t i = 0; i < Directory::kEntries; ++i) {
        auto& entry = all.entries[(about(object) + i) % Directory::kEntries];
        uint64_t old = entry;
        if (names_segment(old) && !segment_gone(id_of(old))) continue;
        if (entry.compare_exchange_strong(old, object)) return true;
    }
    return false;
}

// Puts the object at the gate among the entries. Several programs may do so at once, and one that
// was stopped here may go on much later. Neither does harm: it repeats an entry that is there, or
// makes one for an object that is gone.
bool pass_gate(Directory& all, uint64_t gate) {
    bool refused = false;
    if (Segment segment = Segment::attach(id_of(gate), &refused); segment) {
        if (ObjectRecord* record = record_in(segment)) {
            record->entered = 1;
            if (!place(all, reference(hash(record->name()), segment.id()))) return false;
        }
    }
    if (refused) return false;
    all.gate.compare_exchange_strong(gate, uint64_t{about(gate)} << 32);
    return true;
}

}  // namespace

Segment find_object(std::u16string_view name) {
    Directory* all = directory();
    if (!all) return {};
    if (const uint64_t gate = all->gate; names_segment(gate) && !pass_gate(*all, gate)) return {};
    return find(*all, name, nullptr);
}

Segment find_or_enter_object(std::u16string_view name, const std::function<Segment()>& make) {
    Directory* all = directory();
    if (!all) return {};
    Segment made;
    for (;;) {
        uint64_t gate = all->gate;
        if (names_segment(gate)) {
            if (!pass_gate(*all, gate)) return {};
            continue;
        }
        // If another object enters between this search and the exchange, the gate's count has
        // changed, and the exchange fails.
        bool refused = false;
        if (Segment found = find(*all, name, &refused); found || refused) return found;
        if (!made) made = make();
        if (!made) return {};
        const uint64_t mine = reference(about(gate) + 1, made.id());
        if (all->gate.compare_exchange_strong(gate, mine)) {
            return pass_gate(*all, mine) ? std::move(made) : Segment();
        }
    }
}

void forget_object(int id) {
    Directory* all = directory();
    if (!all || !segment_gone(id)) return;
    for (auto& entry : all->entries) {
        uint64_t found = entry;
        if (names_segment(found) && id_of(found) == id) entry.compare_exchange_strong(found, 0);
    }
}

}  // namespace platform
