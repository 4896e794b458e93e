// The base of both sides of an upgrade: their connections. They stand in groups of 32, each with a
// thread that waits until one of its sockets can be read or written.
//
// UptpServer and UptpClient derive from UptpCommon and say what the packets mean. The functions for
// a socket's events (EventAccpt and so on) run on the thread of its group.
#pragma once

#include <array>
#include <chrono>
#include <deque>
#include <memory>
#include <optional>

#include "common/memory/buffer.h"
#include "common/sync/cs.h"
#include "media/base/models.h"
#include "platform/windows/message.h"
#include "upgrade/messages/message_queue.h"
#include "upgrade/packets/packets.h"

namespace zn {

struct UptpSocket {
    using Clock = std::chrono::steady_clock;
    static constexpr Clock::time_point kNever = Clock::time_point::max();
    enum State {
        kListening,
        kConnecting,
        kConnected,
        kLeaving,  // the peer gets what is still to be sent; what it says is dropped
        kClosing,
    };

    const int number;
    // The peer's address and port, kept here because the system forgets them when the peer resets
    // the connection. (0, 0) for a listening socket.
    const ipkey key;

    // Guarded by the endpoint's lock.
    State state;
    std::deque<UptpPacket> to_send;
    Clock::time_point due = kNever;  // when EventTime is called, or connecting is given up

    // Used only by the group's thread.
    size_t sent = 0;  // bytes of the first packet in to_send
    LBuf received{};  // the packet that is coming in, or the part of it that is read now
    int wanted = sizeof(PK_HDR);  // the length of `received` at which it is parsed

    const PK_HDR& header() const { return *reinterpret_cast<PK_HDR*>(received.get_ptr()); }
    std::span<const uint8_t> body() const {
        return {received.get_ptr() + sizeof(PK_HDR), received.get_len() - sizeof(PK_HDR)};
    }
};

constexpr size_t kUptpGroupSize = 32, kUptpMostGroups = 64;

class UptpCommon;

struct tagUptpStates {
    UptpCommon* owner = nullptr;
    std::deque<std::unique_ptr<UptpSocket>> sockets;  // by their slots
    int wake_event = -1;
    bool runs = false;
    Handle thread = 0;
};

class UptpCommon : public UptpMsgQueue {
 public:
    UptpCommon() = default;
    ~UptpCommon() override;
    UptpCommon(const UptpCommon&) = delete;
    UptpCommon& operator=(const UptpCommon&) = delete;

    // Starts this endpoint, which from now on posts to `window` what happens (window_messages.h).
    // Does nothing when it is started already. Results are 0, or 1 on failure.
    uint32_t StartUp(platform::HWND window);
    // Ends all connections at once.
    uint32_t CleanUp();
    bool IsStarted() const { return window_ != nullptr; }
    static constexpr uint32_t GetMaxServer() { return kUptpMostGroups * kUptpGroupSize; }
    // `location` becomes the connection's slot times 65536, plus its group.
    uint32_t GetIndex(const ipkey& key, uint32_t& location) const;

 protected:
    enum Parsed { kMore, kDone, kRefused };
    static const UptpMsgEntry m_cMsgEntry[];
    static const UptpMsgMap m_cMsgMap;
    const UptpMsgMap* GetUptpMsgMap() const override { return &m_cMsgMap; }

    // Takes the socket over, and closes it on failure. Puts it into an empty group with
    // `own_group`, otherwise into the first group that has room.
    bool SetUptpEvent(int socket, const ipkey& key, UptpSocket::State state, bool own_group);
    void SendPacket(UptpSocket& socket, UptpPacket packet);
    // Ends a connection, and still sends the packets that wait for the peer. Closing the socket at
    // once could lose them if the peer is sending, too. Returns at once; the connection may last 5
    // seconds more.
    void Leave(UptpSocket& socket);
    // For the parsers: whether the whole packet has come. Refuses a body of more than `most` bytes.
    static Parsed IsWhole(UptpSocket& socket, uint32_t most);
    UptpSocket* FindSocket(const ipkey& key) const;  // with the lock held
    void WakeGroups() const;                         // their threads look at the sockets anew
    // False when the window can't be told: then the caller keeps what the parameters point to.
    bool TellWindow(uint32_t message, Param wparam, Param lparam,
                    platform::RecordCleanup cleanup = nullptr) const;

    std::optional<ipkey> Accept(UptpSocket& listener);
    bool IsIn(const UptpSocket& socket, UptpSocket::State state) const;

    // What to do at a socket's events. A function that returns false ends the connection.
    virtual void EventAccpt(UptpSocket& listener);
    virtual void EventConnt(UptpSocket& socket);
    virtual bool EventRead0(UptpSocket& socket);
    virtual bool EventWrite(UptpSocket& socket);
    virtual bool EventTime(UptpSocket& socket);  // at `due`; disconnects
    virtual void EventClose(UptpSocket& socket);
    // Parse a packet by its kind, as soon as `wanted` bytes have come. A parser that needs more
    // raises `wanted` and returns kMore.
    virtual Parsed ParseReq(UptpSocket& socket) { return IsWhole(socket, 0); }
    virtual Parsed ParseRsp(UptpSocket& socket) { return IsWhole(socket, 0); }
    virtual Parsed ParseNtf(UptpSocket& socket) { return IsWhole(socket, 0); }

    virtual Param OnStartUp(Param, Param);
    virtual Param OnCleanUp(Param, Param);
    virtual Param OnAccepted(Param address, Param port);
    virtual Param OnConnected(Param address, Param port);
    virtual Param OnDisconnect(Param address, Param port);
    virtual Param OnDisconnected(Param address, Param port);
    virtual Param OnCompleted(Param address, Param port);

    // Guards the groups, and those members of their sockets that other threads change.
    mutable Cs lock_;
    std::array<tagUptpStates, kUptpMostGroups> groups_;

 private:
    bool Run(tagUptpStates& group);
    void Serve(tagUptpStates& group);
    void Handle(UptpSocket& socket, short events);

    platform::HWND window_ = nullptr;
    bool stopping_ = false;
};

}  // namespace zn
