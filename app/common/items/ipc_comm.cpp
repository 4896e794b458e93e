#include "app/common/items/ipc_comm.h"

#include <string.h>

#include <deque>

#include "app/common/items/host_address.h"
#include "common/sync/objects.h"
#include "gui/engine/application/wndless.h"
#include "platform/machine/secrets.h"
#include "platform/text/format.h"
#include "platform/windows/clock.h"

namespace zn {
namespace {

constexpr int32_t kFirstNumber = 1000;
constexpr int64_t kLifeMs = 60'000;
constexpr uint32_t kSweepPeriodMs = 1000;
// How long to wait while another program picks the number of its item: that program may hang.
constexpr int64_t kPatienceMs = 2000;

enum ItemType : uint32_t { kNoType, kSvrItem, kLoginItem };

constexpr size_t kTextSize = 256;
using Text = char16_t[kTextSize];

struct Block {
    uint32_t type;  // ItemType
    uint32_t port;
    Text address, id;
    Text password;  // made unreadable by protect_field
};
static_assert(sizeof(Block) == 1544);

std::u16string name_of(int32_t number) { return platform::format(u"zn IpcComm %d", number); }

// Refuses a text that is too long: cut off, it might be somebody else's name.
bool put(Text& field, std::u16string_view text) {
    return text.size() < kTextSize && (text.copy(field, text.size()), true);
}

const char16_t* terminated(Text& field) {
    field[kTextSize - 1] = 0;
    return field;
}

bool fill(Block& block, const IpcSvrItem& item) {
    const auto* const login = dynamic_cast<const IpcLogin*>(&item);
    block.type = login ? kLoginItem : kSvrItem;
    block.port = item.GetPort();
    if (!put(block.address, item.GetAddr())) return false;
    return !login || (put(block.id, login->GetId()) && put(block.password, login->GetPwd()) &&
                      platform::protect_field(block.password, sizeof block.password));
}

std::unique_ptr<IpcSvrItem> item_in(Block block) {
    std::unique_ptr<IpcSvrItem> item;
    if (block.type == kSvrItem) item = std::make_unique<IpcSvrItem>();
    if (block.type == kLoginItem && platform::reveal_field(block.password, sizeof block.password)) {
        auto login = std::make_unique<IpcLogin>();
        login->SetUser(terminated(block.id), terminated(block.password));
        item = std::move(login);
    }
    if (item) item->SetAddr(terminated(block.address), block.port);
    return item;
}

// Keeps the shared memory of one item open and mapped.
class View {
 public:
    explicit View(Handle memory) : memory_(memory) {
        if (memory && shm_size(memory) >= sizeof(Block)) view_ = shm_attach(memory);
    }
    ~View() {
        if (view_) shm_detach(view_);
        if (memory_) shm_free(memory_);
    }
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    bool exists() const { return memory_ != 0; }
    Block* block() const { return static_cast<Block*>(view_); }

 private:
    const Handle memory_;
    void* view_ = nullptr;
};

}  // namespace

void IpcSvrItem::SetAddr(const char16_t* address, uint32_t port) {
    address_ = address ? address : u"";
    port_ = port;
}

void IpcSvrItem::SetAddr(uint32_t ipv4, uint32_t port) {
    SetAddr(dotted_address(ipv4).c_str(), port);
}

uint32_t IpcSvrItem::GetIpv4() const { return resolve_address(GetAddr()); }

void IpcLogin::SetUser(const char16_t* id, const char16_t* password) {
    id_ = id ? id : u"";
    password_ = password ? password : u"";
}

// The items that this program has written, the oldest first.
class IpcComm::Blocks : public Wndless {
 public:
    // Other programs must not pick a number at the same time: creating a block whose name is taken
    // would open the existing block.
    int32_t add(const Block& block) {
        const Handle picking = mtx_create(u"zn IpcComm");
        int32_t number = kNoItem;
        if (picking && evt_timewait(picking, kPatienceMs)) {
            number = write(block);
            mtx_unlock(picking);
        }
        mtx_destroy(picking);
        if (written_.size() == 1 && Create(u"ZNGUI_IpcComm")) StartTimer(1, kSweepPeriodMs);
        return number;
    }

    int OnTimer(TimerEvent* event) override {
        while (!written_.empty() && message_clock() >= written_.front().ends) written_.pop_front();
        if (written_.empty()) StopTimer(event->id);
        return 1;
    }

 private:
    struct Written : View {
        using View::View;
        ~Written() {
            if (block()) explicit_bzero(block(), sizeof(Block));
        }
        const int64_t ends = message_clock() + kLifeMs;
    };

    int32_t write(const Block& block) {
        int32_t number = kFirstNumber;
        while (View(shm_alloc_exist(name_of(number).c_str())).exists()) ++number;
        Block* const shared =
            written_.emplace_back(shm_alloc(name_of(number).c_str(), sizeof block)).block();
        if (!shared) return written_.pop_back(), kNoItem;
        *shared = block;
        return number;
    }

    std::deque<Written> written_;
};

IpcComm::IpcComm() = default;
IpcComm::~IpcComm() = default;

int32_t IpcComm::AddCommItem(const IpcSvrItem& item) {
    Block block{};
    if (!fill(block, item)) return kNoItem;
    if (!blocks_) blocks_ = std::make_unique<Blocks>();
    return blocks_->add(block);
}

std::unique_ptr<IpcSvrItem> IpcComm::GetCommItem(int32_t number) const {
    const View view(number >= kFirstNumber ? shm_alloc_exist(name_of(number).c_str()) : 0);
    return view.block() ? item_in(*view.block()) : nullptr;
}

void IpcComm::RemAllCommItem() { blocks_.reset(); }

IpcComm* GetIpcComm() {
    // Never deleted: when static objects are destroyed, the thread's windows are already gone.
    static IpcComm* const items = new IpcComm;
    return items;
}

}  // namespace zn
