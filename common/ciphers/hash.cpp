#include "common/ciphers/hash.h"

#include <nettle/md5.h>

#include <new>

namespace zn {

ZnHashMD5::ZnHashMD5() : ZnHash(kHashMD5), context_(new md5_ctx) { Init(); }
ZnHashMD5::~ZnHashMD5() = default;

void ZnHashMD5::Init() { md5_init(context_.get()); }

void ZnHashMD5::Update(const uint8_t* data, int length) {
    if (length > 0) md5_update(context_.get(), length, data);
}

void ZnHashMD5::GetHashCode(uint8_t* digest) {
    md5_digest(context_.get(), MD5_DIGEST_SIZE, digest);
}

HHASH CreateHash(uint32_t method) {
    return method == kHashMD5 ? new (std::nothrow) ZnHashMD5 : nullptr;
}

int ResetHash(HHASH hash) {
    if (hash) hash->Reset();
    return hash != nullptr;
}

int UpdateHash(HHASH hash, const uint8_t* data, int length) {
    if (hash) hash->Update(data, length);
    return hash != nullptr;
}

int GetHashCodeLen(HHASH hash) { return hash ? hash->GetHashCodeLen() : 0; }

int GetHashCode(HHASH hash, uint8_t* digest) {
    if (hash) hash->GetHashCode(digest);
    return hash != nullptr;
}

uint32_t GetHashMethod(HHASH hash) { return hash ? hash->GetMethod() : 0; }

void DestroyHash(HHASH hash) { delete hash; }

}  // namespace zn
