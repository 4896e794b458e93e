// Digests of files and buffers, by which a changed picture or table is noticed.
#pragma once

#include <cstdint>
#include <memory>

struct md5_ctx;

namespace zn {

constexpr uint32_t kHashMD5 = 6;

class ZnHash {
 public:
    explicit ZnHash(uint32_t method) : method_(method) {}
    virtual ~ZnHash() = default;
    ZnHash(const ZnHash&) = delete;
    ZnHash& operator=(const ZnHash&) = delete;

    virtual void Init() = 0;
    virtual void Reset() = 0;
    virtual void Update(const uint8_t* data, int length) = 0;
    virtual int GetHashCodeLen() = 0;
    // Writes the digest of all data since Init, and begins again.
    virtual void GetHashCode(uint8_t* digest) = 0;

    int IsMethod(uint32_t method) const { return method == method_; }
    uint32_t GetMethod() const { return method_; }

 private:
    const uint32_t method_;
};

class ZnHashMD5 : public ZnHash {
 public:
    ZnHashMD5();
    ~ZnHashMD5() override;

    void Init() override;
    void Reset() override { Init(); }
    void Update(const uint8_t* data, int length) override;
    int GetHashCodeLen() override { return 16; }
    void GetHashCode(uint8_t* digest) override;

 private:
    std::unique_ptr<md5_ctx> context_;
};

// ---- Only for programs outside the suite

// The same for callers that hold a handle. ResetHash, UpdateHash and GetHashCode return 1. With a
// null handle, all functions return 0.
using HHASH = ZnHash*;
HHASH CreateHash(uint32_t method);  // null for an unknown method
int ResetHash(HHASH hash);
int UpdateHash(HHASH hash, const uint8_t* data, int length);
int GetHashCodeLen(HHASH hash);
int GetHashCode(HHASH hash, uint8_t* digest);
uint32_t GetHashMethod(HHASH hash);
void DestroyHash(HHASH hash);

}  // namespace zn
