#include "client/media/backup/backup_item.h"

namespace zn {
namespace {

// The kind of target for each BakMedium.
constexpr BakTargetKind kTargets[] = {kNoTarget,   kUsbTarget,  kFolderTarget, kFolderTarget,
                                      kDiscTarget, kDiscTarget, kNoTarget,     kTapeTarget};

}  // namespace

void BakupItem::SetBakupType(uint32_t code) {
    type = code;
    if (bak_kind(code).writer != kNoWriter) writer_kind = bak_kind(code).writer;
}

void BakupItem::SetMediaType(uint32_t code) {
    medium = code;
    if (code < std::size(kTargets) && kTargets[code] != kNoTarget) target_kind = kTargets[code];
}

}  // namespace zn
