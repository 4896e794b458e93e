// How a ZnSession reaches its recorder. Each kind of recorder has its own subclass of
// ZnSessionImpl. The base class keeps the facts that all kinds have, and by itself connects to
// nothing.
#pragma once

#include <chrono>
#include <map>
#include <mutex>

#include "client/session/session.h"

namespace zn {

struct SessionFacts {
    std::u16string host;
    uint32_t address = 0, port = 0;
    uint32_t server_type = kServerNone, net_type = kNetLan;
    std::u16string site_code, telephone, backup_folder;
    ClientIdentity identity;
    Param user_data = 0;
    std::map<uint32_t, SessionCbFunc> callbacks;

    ZNGUID passport{};
    Bitmask256 rights{0};
    bool logging_in = false, logged_in = false;
    uint32_t login_result = kResultOk, last_result = kResultOk;
};

struct SessionAnswer {
    uint32_t result = kResultOk;
    PacketBytes body;
};

class ZnSessionImpl {
 public:
    // Gives access to the facts, and keeps them locked for as long as it lives. For example,
    // `facts()->port = 1;` locks them until the end of this statement.
    class LockedFacts {
     public:
        LockedFacts(std::mutex& mutex, SessionFacts& facts) : guard_(mutex), facts_(facts) {}
        SessionFacts* operator->() const { return &facts_; }

     private:
        const std::lock_guard<std::mutex> guard_;
        SessionFacts& facts_;
    };

    explicit ZnSessionImpl(ZnSession& owner) : owner_(owner) {}
    virtual ~ZnSessionImpl() = default;  // its owner has closed it

    virtual uint32_t State() { return kNotConnected; }
    virtual int Connect(const char16_t*, int64_t) { return 0; }
    virtual int ConnectAsync(const char16_t*, int64_t) { return 0; }
    virtual int IsConnected() { return State() == kConnected; }
    virtual int IsConnectedAsync() { return State() == kConnected; }
    virtual int SetSocket(int) { return 0; }
    virtual void Close() {}
    virtual int GetLayoutCount() { return 16; }

    virtual int IsLogining() { return facts()->logging_in; }
    virtual int IsLogined() { return facts()->logged_in; }
    virtual bool SendLogin(std::u16string_view id, std::u16string_view password,
                           bool rights_wanted);

    // Never waits for the other end. The answer goes to deliver().
    virtual bool SendRequest(uint32_t, PacketView) { return false; }
    // None when the request could not be sent, or no answer came in time.
    virtual std::optional<SessionAnswer> Call(uint32_t, PacketView, std::chrono::milliseconds) {
        return std::nullopt;
    }

    LockedFacts facts() { return {mutex_, facts_}; }
    ipkey key();
    std::optional<PacketBytes> login_body(std::u16string_view id, std::u16string_view password,
                                          bool rights_wanted);

    // Hands a packet to the session. Called on a thread of the transport that holds no lock.
    void deliver(uint32_t code, PacketView body, uint32_t result = kResultOk);
    void tell_end() { owner_.onDisconnected(); }

 protected:
    void set_peer(std::u16string host, uint32_t address, uint32_t port);
    // Takes the key of a recorder. It looks like an address with a port, but this "port" may be
    // larger than any port of the network.
    bool set_peer(const char16_t* text);

 private:
    ZnSession& owner_;
    std::mutex mutex_;  // guards the facts; no callback runs while it is held
    SessionFacts facts_;
};

std::u16string host_text(uint32_t address, uint32_t port);
// Packs a settings record into the bytes in which it is sent.
std::optional<PacketBytes> setup_image(uint32_t type, const void* record);

}  // namespace zn
