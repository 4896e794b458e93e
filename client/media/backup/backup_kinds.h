// The kinds of backups, and what there is to know of each. All code that treats them differently
// asks this table, from the dialog that offers them to the process that copies.
#pragma once

#include <cstdint>
#include <iterator>

#include "client/media/backup/package/package_format.h"

namespace zn {

// Packets and "baklist.xml" hold these numbers.
enum BakType : uint32_t { kBakNative, kBakPackage, kBakAvi, kBakBmp, kBakJpeg, kBakTypes };

enum BakWriterKind : uint32_t {
    kNoWriter,
    kNativeWriter,
    kAviWriter,
    kPackageWriter,
    kImageWriter
};

struct BakKind {
    BakWriterKind writer = kNoWriter;
    const char16_t* folder = u"";    // that its copies lie in
    const char16_t* name = u"None";  // in the list of backups
    const char16_t* text_id = u"";   // where a user chooses it
    bool takes_one_camera = false;
    bool is_pictures = false;      // of one moment; the others copy a range, and its sound
    bool is_as_recorded = false;   // its writer takes the recorder's blocks as they are
    bool chooses_kinds = false;    // of recordings, of which sound is one; the others take all
    bool needs_size = false;       // of the recordings, before it begins
    bool is_encoded_anew = false;  // by a compressor and in a quality that the user chooses
    bool has_viewer = false;       // in the same file
    uint64_t largest = UINT64_MAX;
};

inline constexpr BakKind kBakKinds[] = {
    {.writer = kNativeWriter,
     .folder = u"ZNB",
     .name = u"Time",
     .text_id = u"IDS_BAK_DATABASE",
     .is_as_recorded = true,
     .chooses_kinds = true,
     .needs_size = true},
    {.writer = kPackageWriter,
     .folder = u"SFX",
     .name = u"SFX",
     .text_id = u"IDS_BAK_PACKAGE",
     .takes_one_camera = true,
     .is_as_recorded = true,
     .has_viewer = true,
     .largest = kLargestPackage},
    {.writer = kAviWriter,
     .folder = u"AVI",
     .name = u"AVI",
     .text_id = u"IDS_BAK_AVI",
     .takes_one_camera = true,
     .is_encoded_anew = true},
    {.writer = kImageWriter,
     .folder = u"BMP",
     .name = u"BMP",
     .text_id = u"IDS_BAK_BMP",
     .is_pictures = true},
    {.writer = kImageWriter,
     .folder = u"JPEG",
     .name = u"JPEG",
     .text_id = u"IDS_BAK_JPEG",
     .is_pictures = true},
};
static_assert(std::size(kBakKinds) == kBakTypes, "each kind of backup has its row");

// The row of a kind. An unknown number, which may come from outside, gives a kind without a writer.
inline const BakKind& bak_kind(uint32_t type) {
    static constexpr BakKind kNone;
    return type < kBakTypes ? kBakKinds[type] : kNone;
}

}  // namespace zn
