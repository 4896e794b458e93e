#include "media/base/qualities.h"

#include <algorithm>
#include <iterator>

#include "media/base/video_formats.h"

namespace zn {

// A code has the step in bits 0 to 3, the family of recorders in bits 8 to 11, and 0x1000 for
// recording or 0x2000 for transfer.
int quality_of_code(uint16_t code) {
    static const int32_t* const kTables[][2] = {{vqt_tab_zn_trs, vqt_tab_zn_rec},
                                                {vqt_tab_816_trs, vqt_tab_816_rec},
                                                {vqt_tab_304_trs, vqt_tab_304_rec},
                                                {vqt_tab_616_trs, vqt_tab_616_rec},
                                                {vqt_tab_716_trs, vqt_tab_716_rec}};
    const size_t step = (code & 0xF) - 1, family = (code >> 8 & 0xF) - 1;
    if (code < 0x1000 || step >= std::size(vqt_tab_zn_rec) || family >= std::size(kTables))
        return 0;
    return std::max(0, kTables[family][code >> 12 & 1][step]);
}

}  // namespace zn
