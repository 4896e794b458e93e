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

    // Results are SetupResult. Each object locks itself for the whole call.
    uint16_t Save(const void* record, int type);
    // The file as it stands, after a load: what was missing or damaged holds the defaults.
    uint16_t LoadRepository(int type, uint8_t*& image, uint32_t& length);
    uint16_t SaveToMemory(const void* record, int type, uint8_t*& image, uint32_t& length, int = 0);
    // The record's Size(); 0 for no type or no image.
    int LoadFromMemory(void* record, int type, const void* image, uint32_t length, int = 0);
    // Frees a record that was made as a block. 1 for every type of record, also without one.
    int RemSetupData(void* record, int type);

 protected:
    struct Entry {
        SetupForm form;
        void (*set_defaults)(void* record);  // null for a type that stands for no record
    };
    SetupRepository() = default;
    // A copy has a lock of its own.
    SetupRepository(const SetupRepository&) {}
    SetupRepository& operator=(const SetupRepository&) { return *this; }

    // None when the number is no type.
    virtual std::optional<Entry> find(int type) const = 0;
    // Asked for only when a file is used: programs convert images while the folder changes.
    virtual std::u16string file_of(int type) const = 0;
    // A missing file gives the defaults.
    uint16_t load(void* record, int type);
    // Why there is nothing to do for a type.
    uint16_t refuse(int type) const { return IsValidType(type) ? kSetupFailed : kSetupNoType; }

    Cs lock_;

 private:
    std::optional<Entry> find_record(int type) const;
};

// Makes the folder when it is missing, and remembers it.
void set_setup_folder(std::u16string& folder, const char16_t* path);

}  // namespace zn
