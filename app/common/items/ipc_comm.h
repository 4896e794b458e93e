// Small items that one console leaves in shared memory for the others of its PC. A message carries
// only the item's number. The item is deleted after a minute, or earlier if the program that wrote
// it ends.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace zn {

// A recorder.
class IpcSvrItem {
 public:
    virtual ~IpcSvrItem() = default;

    void SetAddr(const char16_t* address, uint32_t port);
    void SetAddr(uint32_t ipv4, uint32_t port);
    const char16_t* GetAddr() const { return address_.c_str(); }
    uint32_t GetIpv4() const;  // 0 when the address does not resolve
    uint32_t GetPort() const { return port_; }

 private:
    std::u16string address_;
    uint32_t port_ = 0;
};

// A recorder and a user of it.
class IpcLogin : public IpcSvrItem {
 public:
    void SetUser(const char16_t* id, const char16_t* password);
    const char16_t* GetId() const { return id_.c_str(); }
    const char16_t* GetPwd() const { return password_.c_str(); }

 private:
    std::u16string id_, password_;
};

// For the GUI thread.
class IpcComm {
 public:
    static constexpr int32_t kNoItem = -1;

    IpcComm();
    ~IpcComm();

    int32_t AddCommItem(const IpcSvrItem& item);  // its number, or kNoItem
    // Returns an object of the class that was written, or null when the item is gone or damaged.
    std::unique_ptr<IpcSvrItem> GetCommItem(int32_t number) const;
    // Wipes and frees all items that this program has written, before their minute is over.
    void RemAllCommItem();

 private:
    class Blocks;
    std::unique_ptr<Blocks> blocks_;
};

IpcComm* GetIpcComm();  // never null

}  // namespace zn
