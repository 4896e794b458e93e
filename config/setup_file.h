// Reads one record from its settings file or from an image, and writes it back. An image is the
// content of a settings file with this record alone, as consoles send it.
//
// Files are replaced whole. A file that cannot be understood is first kept as "<name>.bad",
// but not when a console's image replaces it (take_setup_image with `replace`).
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "config/records/fields.h"

namespace zn {

enum SetupResult : uint16_t {
    kSetupDone = 0,
    kSetupFailed = 0xFFFF,   // a faulty file or record, or a file that can't be read or written
    kSetupNoType = 0xFFFE,   // there is no such type
    kSetupMissing = 0xFFFD,  // no file to load, no record to save
};

// The form that a record has in files and images.
struct SetupForm {
    std::u16string element;  // key path of the element that holds the record
    const SetupRecord& record;
    // Saving keeps what the record does not name. Without this flag, nothing but the record is left
    // in its parent element.
    bool in_place;
    // The file also holds other records, so that this one may be missing in it.
    bool shared;
    // A file with fewer than `at_least` elements of the key path `needed` counts as empty. With 0,
    // only a file without any markup does.
    std::u16string needed;
    int at_least;
};

// The bytes of the file; none when it cannot be read, and errno says why.
std::optional<std::string> read_setup_file(const std::u16string& path);
// Whether the file is complete and holds this record.
bool is_whole_setup(const SetupForm& form, std::string_view file);

// Reads the record from its file. When the file is missing or damaged, or counts as empty, the
// record gets the defaults and whatever can still be read, and is written to the file. When the
// file cannot be read at all, the record gets the defaults, the file stays as it is, and the result
// is kSetupFailed. `set_defaults` gets a record whose texts and lists are empty.
//
// A damaged file with several records (SetupForm::shared) is not repaired while it still holds this
// record: the record is read as it stands there, and the file is not written.
SetupResult load_setup(const std::u16string& path, const SetupForm& form, void* data,
                       void (*set_defaults)(void*));
SetupResult save_setup(const std::u16string& path, const SetupForm& form, const void* data);

// The bytes of a file that holds the record alone.
std::string make_setup_image(const SetupForm& form, const void* data);
// Reads the record from an image, after releasing what it held. When the image has no such record,
// the plain fields stay as they are.
void read_setup_image(const SetupForm& form, void* data, std::string_view image);
// Takes a console's image into the file. With `replace`, the image takes the file's place;
// otherwise it is merged attribute by attribute, and what it does not name stays. Refuses an image
// that is too large or holds anything but this record. Before the file is written, `is_fit` gets
// its new bytes; when it returns false, the file stays as it was.
SetupResult take_setup_image(const std::u16string& path, const SetupForm& form,
                             std::string_view image, bool replace,
                             const std::function<bool(std::string_view)>& is_fit);

}  // namespace zn
