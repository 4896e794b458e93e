/*
 * Moves records between memory, files and images for any manager that supplies find() and
 * file_of(). Public calls first look up the type's entry, whose form describes the fields to the
 * functions that read, write and release records. Calls that work on a file then take the object's
 * lock, while conversions in memory neither lock nor ask for a path.
 */
#include "config/setup_repository.h"

#include "common/files/fs.h"

namespace zn {

static void hand_out(std::string_view bytes, uint8_t*& image, uint32_t& length) {
    length = bytes.size();
    image = new uint8_t[length];
    std::copy(bytes.begin(), bytes.end(), image);
}

int SetupRepository::GetTypeSize(int type) const {
    const auto entry = find(type);
    return entry ? entry->form.record.size : 0;
}

// Turns away type 0 as well, which has a size and so passes IsValidType, but no defaults.
std::optional<SetupRepository::Entry> SetupRepository::find_record(int type) const {
    const auto entry = find(type);
    return entry && entry->set_defaults ? entry : std::nullopt;
}

uint16_t SetupRepository::load(void* record, int type) {
    const auto entry = find_record(type);
    if (!entry) return refuse(type);
    if (!record) return kSetupFailed;
    const CsGuard guard(lock_);
    return load_setup(file_of(type), entry->form, record, entry->set_defaults);
}

uint16_t SetupRepository::Save(const void* record, int type) {
    const auto entry = find_record(type);
    if (!entry) return refuse(type);
    if (!record) return kSetupMissing;
    const CsGuard guard(lock_);
    return save_setup(file_of(type), entry->form, record);
}

uint16_t SetupRepository::LoadRepository(int type, uint8_t*& image, uint32_t& length) {
    const auto entry = find_record(type);
    if (!entry) return refuse(type);
    // Held over both loading and reading, so no other call on this object changes the file in
    // between. load() takes the same lock again, so Cs must allow that within one thread.
    const CsGuard guard(lock_);
    void* record = new char[GetTypeSize(type)]();
    const uint16_t result = load(record, type);
    if (result == kSetupDone) {
        // load() writes a missing file with the defaults. On a full disk it can't, so the image is
        // made from the record.
        const auto bytes = read_setup_file(file_of(type));
        hand_out(bytes ? *bytes : make_setup_image(entry->form, record), image, length);
    }
    // Runs after a failed load too, since the block was made in either case.
    RemSetupData(record, type);
    return result;
}

uint16_t SetupRepository::SaveToMemory(const void* record, int type, uint8_t*& image,
                                       uint32_t& length, int) {
    const auto entry = find_record(type);
    if (!entry) return refuse(type);
    if (!record) return kSetupFailed;
    hand_out(make_setup_image(entry->form, record), image, length);
    return kSetupDone;
}

int SetupRepository::LoadFromMemory(void* record, int type, const void* image, uint32_t length,
                                    int) {
    const auto entry = find_record(type);
    if (!entry || !record || !image) return 0;
    // Reading reports no error here: the size returned is that of whatever the record then holds.
    read_setup_image(entry->form, record, {static_cast<const char*>(image), length});
    return setup_size(entry->form.record, record);
}

int SetupRepository::RemSetupData(void* record, int type) {
    const auto entry = find_record(type);
    if (!entry) return 0;
    // Must precede the delete, because texts and lists are reachable only through the block.
    if (record) setup_release(entry->form.record, record);
    delete[] static_cast<char*>(record);
    return 1;
}

void set_setup_folder(std::u16string& folder, const char16_t* path) {
    if (!fs_is_dir(path)) fs_mak_dir(path);
    folder = path;
}

}  // namespace zn
