// What an outside module must offer for a session to connect through it. The suite delivers none.
// Results of the module are 0 for success.
#pragma once

#include <cstdint>

namespace zn {

// What the module reports to the session. It may call these from any thread.
class IModuleEvents {
 public:
    static constexpr int kDisconnected = 13;

    virtual int OnConnectResult(int result) = 0;
    virtual int OnConnectionEvent(int code) = 0;
    virtual int OnNotify(intptr_t, intptr_t) = 0;
    virtual int OnNotifyMore(intptr_t, intptr_t) = 0;

 protected:
    ~IModuleEvents() = default;
};

struct ModuleConnectRecord {
    uint32_t zero;
    char16_t address[128];  // dotted
    uint32_t port;
    char16_t user[128], password[128];
    uint32_t thirty;
    void* session;  // only tells one session from another
};

// The functions stand in the order of the module's virtual function table. The suite calls only
// those with real names.
class IModuleConnection {
 public:
    virtual void First() {}
    virtual void Release() = 0;
    virtual int Connect(const ModuleConnectRecord* record) = 0;
    virtual void Disconnect() = 0;
    virtual void Fifth() {}
    virtual void Sixth() {}
    virtual void SetEventSink(IModuleEvents* events) = 0;

 protected:
    ~IModuleConnection() = default;
};

struct ModuleRequest {
    static constexpr uint32_t kConnection = 4;
    uint32_t kind, zero;
};

class IModuleBase {
 public:
    virtual int CreateObject(const ModuleRequest* request, IModuleConnection** made) = 0;

 protected:
    ~IModuleBase() = default;
};

}  // namespace zn
