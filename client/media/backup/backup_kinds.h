// The kinds of backups, and what there is to know of each. All code that treats some kinds
// differently asks this table: the dialog that offers them as well as the process that copies.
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
    const char16_t* folder = u"";    // its copies lie in a folder of this name
    const char16_t* name = u"None";  // its name in the list of backups
    const char16_t* text_id = u"";   // its name where a user chooses the kind
    bool takes_one_camera = false;
    bool is_pictures = false;      // copies pictures of one moment, not a range with its sound
    bool is_as_recorded = false;   // its writer takes the recorder's blocks as they are
    bool chooses_kinds = false;    // the user chooses which kinds of recordings it copies
    bool needs_size = false;       // must know the size of the recordings before it begins
    bool is_encoded_anew = false;  // the user chooses the compressor and the quality
    bool has_viewer = false;       // the file contains a viewer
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
