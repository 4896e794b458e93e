// The results of the recording store, shared by the block database and what stands on it.
#pragma once

#include <cstdint>

namespace zn {

enum StoreResult : uint32_t {
    kStoreOk = 0,
    kStoreOldVersion = 4,  // opened, but of the previous version; or a file of an unknown version
    kStoreOther = 8,       // belongs to another database or kind
    kStoreNotFound = 16,
    kStoreBadMagic = 32,
    kStoreBadKind = 64,
    kStoreBadArgument = 128,
    kStoreMissing = 256,  // the engine, table or file that the call needs
    kStoreRefused = 512,
    kStoreNoEngine = 1024,
    kStoreUnsupported = 2048,
    kStoreOutOfOrder = 8192,
    kStoreAtStart = 0x4000,  // nothing before
    kStoreAtEnd = 0x8000,    // nothing after
    kStoreNoField = 0x10000,
    kStoreNewFile = 0x20000,  // opened a table file for the record, or the caller must open one
    kStoreAllFull = 0x40000,  // all storages are full, and nothing may be overwritten
    kStoreNothingThere = 0x100000,
    kStoreAdvanced = 0x200000,  // recording moves to the storage that is now current
    kStoreTaken = 0x400000,     // another recorder records there
    kStoreKeyDue = 0x800000,    // not taken: a new file has to begin with a key frame

    // The high bits mark failures, except in kStoreOverwritten.
    kStoreDamaged = 0xF0000001,
    kStoreShortWrite = 0xF0000002,
    kStoreShortRead = 0xF0000004,
    kStoreCannotOpen = 0xF0000008,
    kStoreNoFile = 0xF0000010,
    kStoreOverwritten = 0xF0000020,  // done, and the oldest recordings were deleted for it
    kStoreTooSmall = 0xF0000040,     // no drive could keep anything, even if all on it were deleted
};

}  // namespace zn
