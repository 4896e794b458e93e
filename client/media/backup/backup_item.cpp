#include "client/media/backup/backup_item.h"

namespace zn {
namespace {

// By BakType.
constexpr struct {
    BakWriterKind writer;
    const char16_t* folder;
} kTypes[] = {{kNativeWriter, u"ZNB"},
              {kPackageWriter, u"SFX"},
              {kAviWriter, u"AVI"},
              {kImageWriter, u"BMP"},
              {kImageWriter, u"JPEG"}};

// By BakMedium.
constexpr BakTargetKind kTargets[] = {kNoTarget,   kUsbTarget,  kFolderTarget, kFolderTarget,
                                      kDiscTarget, kDiscTarget, kNoTarget,     kTapeTarget};

}  // namespace

const char16_t* backup_type_folder(uint32_t type) {
    return type < std::size(kTypes) ? kTypes[type].folder : u"";
}

void BakupItem::SetBakupType(uint32_t code) {
    type = code;
    if (code < std::size(kTypes)) writer_kind = kTypes[code].writer;
}

void BakupItem::SetMediaType(uint32_t code) {
    medium = code;
    if (code < std::size(kTargets) && kTargets[code] != kNoTarget) target_kind = kTargets[code];
}

}  // namespace zn
