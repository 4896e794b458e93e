// What SetupManager and SetupPanelManager have in common: records by number, in files and images.
//
// A record that a caller passes as void* is an object of its class, or a block made with
// `new char[GetTypeSize(type)]()`. An image is the bytes of a settings file; it travels between
// consoles and recorder. Images that are handed out are freed with the array delete.
#pragma once

#include "common/sync/cs.h"
#include "config/setup_file.h"

namespace zn {

class SetupRepository {
 public:
    virtual ~SetupRepository() = default;

    bool IsValidType(int type) const { return GetTypeSize(type) > 0; }
    int GetTypeSize(int type) const;  // bytes of a record; 0 for no type

    // These return a SetupResult. Each object has a lock, which it holds while it works on a file.
    uint16_t Save(const void* record, int type);
    // Hands out the record's file as an image. Loads the record first, because that writes a
    // missing or damaged file anew (see load_setup).
    uint16_t LoadRepository(int type, uint8_t*& image, uint32_t& length);
    uint16_t SaveToMemory(const void* record, int type, uint8_t*& image, uint32_t& length, int = 0);
    // Returns the record's Size(); 0 without a valid type or an image.
    int LoadFromMemory(void* record, int type, const void* image, uint32_t length, int = 0);
    // Frees a record that was made as a block. Returns 1 for every type of record, even when
    // `record` is null.
    int RemSetupData(void* record, int type);

 protected:
    struct Entry {
        SetupForm form;
        void (*set_defaults)(void* record);  // null for kSetupNone, which has no record
    };
    SetupRepository() = default;
    // A copy has a lock of its own.
    SetupRepository(const SetupRepository&) {}
    SetupRepository& operator=(const SetupRepository&) { return *this; }

    // None when the number is no type.
    virtual std::optional<Entry> find(int type) const = 0;
    // Only functions that use the file may call this, because programs that only convert images
    // have set no folder.
    virtual std::u16string file_of(int type) const = 0;
    // Loads a record; a missing file gives the defaults.
    uint16_t load(void* record, int type);
    // The error for a call with wrong parameters.
    uint16_t refuse(int type) const { return IsValidType(type) ? kSetupFailed : kSetupNoType; }

    Cs lock_;

 private:
    std::optional<Entry> find_record(int type) const;
};

// Makes the folder when it is missing, and remembers it.
void set_setup_folder(std::u16string& folder, const char16_t* path);

}  // namespace zn
