#include "client/session/response_record.h"

#include <map>
#include <mutex>
#include <utility>

namespace zn {
namespace {

// A withdrawn record is not freed until somebody asks for it, because a message with its address
// may still be in a queue. A newer record could otherwise get the same address, and be taken for
// the old one.
struct Listing {
    const ZnSession* session;
    bool withdrawn = false;
};

struct RspSpkList {
    std::mutex mutex;  // guards the map, and the records in it
    std::map<tagRspSpk*, Listing> records;
};

// Never destroyed: a receiver thread may run until the program's last moment.
RspSpkList& list() {
    static auto* const list = new RspSpkList;
    return *list;
}

void withdraw(tagRspSpk* record, Listing& listing) {
    listing = {nullptr, true};
    delete[] std::exchange(record->body, nullptr);
}

}  // namespace

void SetSpk(tagRspSpk* record, const ZnSession* session) {
    if (!record) return;
    const std::lock_guard guard(list().mutex);
    list().records[record] = {session};
}

int RemSpk(tagRspSpk* record, int free) {
    const std::lock_guard guard(list().mutex);
    const auto found = list().records.extract(record);
    if (!found) return 0;
    const bool withdrawn = found.mapped().withdrawn;
    if (free || withdrawn) {
        delete[] record->body;
        delete record;
    }
    return !withdrawn;
}

void RemAllSpk() {
    const std::lock_guard guard(list().mutex);
    for (auto& [record, listing] : list().records) withdraw(record, listing);
}

void withdraw_records(const ZnSession* session) {
    const std::lock_guard guard(list().mutex);
    for (auto& [record, listing] : list().records) {
        if (listing.session == session) withdraw(record, listing);
    }
}

void set_port_of_records(const ZnSession* session, uint32_t port) {
    const std::lock_guard guard(list().mutex);
    for (auto& [record, listing] : list().records) {
        if (listing.session == session) record->port = port;
    }
}

}  // namespace zn
