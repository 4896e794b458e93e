#include "services/identity/server_info.h"

#include <algorithm>
#include <atomic>
#include <functional>

#include "common/sync/objects.h"
#include "platform/machine/secrets.h"
#include "platform/text/format.h"

namespace zn {
namespace {

struct ShmLoginInfo {
    char16_t user[kLoginTextSize];
    char16_t password[kLoginTextSize];  // protected with this PC's key; all zeros: empty
    uint16_t port;
};
static_assert(sizeof(ShmLoginInfo) == 1026);

constexpr uint32_t kServerBlockSize = 1024;

// Opens a block for one call. A program that has to make the block keeps it until it ends.
template <class Record>
class Block {
 public:
    // Makes a missing block only when `size` isn't 0.
    Block(const char16_t* name, uint32_t size) : opened_(shm_alloc_exist(name)) {
        const Handle memory = opened_ || !size ? opened_ : shm_alloc(name, size);
        if (memory && shm_size(memory) >= sizeof(Record)) view_ = shm_attach(memory);
    }
    ~Block() {
        if (view_) shm_detach(view_);
        if (opened_) shm_free(opened_);
    }
    Block(const Block&) = delete;
    Block& operator=(const Block&) = delete;

    Record* get() const { return static_cast<Record*>(view_); }

 private:
    const Handle opened_;
    void* view_ = nullptr;
};

// The name of an event that exists while the program that has set this port lives and listens
// there.
std::u16string listening_mark(uint16_t port) {
    return platform::format(u"__zn_listens_at_%d__", port);
}

std::atomic<Handle> own_mark = 0;

void keep_mark(Handle mark) {
    if (const Handle before = own_mark.exchange(mark)) evt_destroy(before);
}

// Copies at most kLoginTextSize - 1 units, because a text in the block may lack its terminator, and
// fills the rest of `target` with zeros.
void copy_text(char16_t* target, const char16_t* text) {
    int length = 0;
    while (length < kLoginTextSize - 1 && text[length]) ++length;
    std::fill(std::copy_n(text, length, target), target + kLoginTextSize, 0);
}

}  // namespace

// Only the fields that are given are written, so two programs that set different ones both succeed.
int SetServerLoginInfo(const char16_t* user, const char16_t* password, uint16_t port) {
    const Block<ShmLoginInfo> block(kLoginBlockName, sizeof(ShmLoginInfo));
    ShmLoginInfo* login = block.get();
    if (!login) return 0;
    if (password) {
        char16_t field[kLoginTextSize];
        copy_text(field, password);
        if (!platform::protect_field(field, sizeof field)) return 0;
        std::ranges::copy(field, login->password);
    }
    if (user) copy_text(login->user, user);
    if (port) {
        const Handle mark = evt_create(listening_mark(port).c_str());
        if (!mark) return 0;
        login->port = port;
        keep_mark(mark);
        // Keeps the block, so that the port isn't lost when a console that had made the block ends.
        [[maybe_unused]] static const Handle kept = shm_alloc_exist(kLoginBlockName);
    }
    return 1;
}

int GetServerLoginInfo(char16_t* user, char16_t* password, uint16_t& port) {
    port = kDefaultServerPort;
    const Block<ShmLoginInfo> block(kLoginBlockName, sizeof(ShmLoginInfo));
    if (!block.get()) return 0;
    ShmLoginInfo login = *block.get();
    if (password) {
        const bool is_set = std::ranges::any_of(login.password, std::identity());
        if (is_set && !platform::reveal_field(login.password, sizeof login.password)) return 0;
        copy_text(password, login.password);
    }
    if (user) copy_text(user, login.user);
    port = login.port;
    return 1;
}

int SetServerListenPort(uint16_t port) { return SetServerLoginInfo(nullptr, nullptr, port); }
void EndServerListenPort() { keep_mark(0); }
int GetServerListenPort(uint16_t& port) { return GetServerLoginInfo(nullptr, nullptr, port); }

uint16_t FindLocalServer() {
    uint16_t port = 0;
    if (!GetServerListenPort(port) || port == 0) return 0;
    const Handle mark = evt_open(listening_mark(port).c_str());
    if (mark) evt_destroy(mark);
    return mark ? port : 0;
}

int SetServerLoginUser(const char16_t* user, const char16_t* password) {
    return SetServerLoginInfo(user, password, 0);
}

int GetServerLoginUser(char16_t* user, char16_t* password) {
    uint16_t port;
    return GetServerLoginInfo(user, password, port);
}

int SetServerInfo(const tagServerInfo* info) {
    if (!info) return 0;
    const Block<tagServerInfo> block(kServerBlockName, kServerBlockSize);
    if (!block.get()) return 0;
    tagServerInfo written = *info;
    std::ranges::copy(block.get()->reserved, written.reserved);
    *block.get() = written;
    return 1;
}

int GetServerInfo(tagServerInfo* info) {
    if (!info) return 0;
    const Block<tagServerInfo> block(kServerBlockName, 0);
    if (!block.get()) return 0;
    *info = *block.get();
    return 1;
}

}  // namespace zn
