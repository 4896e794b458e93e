// How one record is read from its settings file or from a console's image, and written back.
//
// Files are replaced whole. One that we do not understand is kept beside, as "<name>.bad", before
// anything takes its place.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "config/records/fields.h"

namespace zn {

enum SetupResult : uint16_t {
    kSetupDone = 0,
    kSetupFailed = 0xFFFF,   // a file or a record is at fault
    kSetupNoType = 0xFFFE,   // there is no such type
    kSetupMissing = 0xFFFD,  // no file to load, no record to save
};

// The form that a record has in files and images.
struct SetupForm {
    std::u16string element;  // key path of the element that holds the record
    const SetupRecord& record;
    // Saving keeps what the record does not name. Else nothing but the record is left beside it.
    bool in_place;
    // Other records are in the same file, so that one may be missing in it.
    bool shared;
    // With fewer elements of this key path the file counts as empty. 0: only without any markup.
    std::u16string needed;
    int at_least;
};

// None when it cannot be opened, and errno says why.
std::optional<std::string> read_setup_file(const std::u16string& path);
// Whether it is complete and holds this record.
bool is_whole_setup(const SetupForm& form, std::string_view file);

// A missing, damaged or too empty file gives the record that `set_defaults` makes of zeros, and is
// written with it. One that cannot be read gives it, too, but stays as it is: kSetupFailed.
SetupResult load_setup(const std::u16string& path, const SetupForm& form, void* data,
                       void (*set_defaults)(void*));
SetupResult save_setup(const std::u16string& path, const SetupForm& form, const void* data);

// The bytes of a file that holds the record alone.
std::string make_setup_image(const SetupForm& form, const void* data);
// Releases what the record held. When the image has none, its plain fields stay.
void read_setup_image(const SetupForm& form, void* data, std::string_view image);
// Takes a console's image into the file, as it stands or attribute by attribute; then what it does
// not name stays. An image that holds anything but this record is refused, and so is one that is
// larger than there can be, or that `is_fit` does not want when it sees the file as it would be.
SetupResult take_setup_image(const std::u16string& path, const SetupForm& form,
                             std::string_view image, bool replace,
                             const std::function<bool(std::string_view)>& is_fit);

}  // namespace zn
