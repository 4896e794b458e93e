#include "programs/setup/page/cameras/pictures.h"

#include "app/panels/shared/panel_help.h"
#include "config/setup_manager.h"

namespace zn {
namespace {

constexpr const char16_t* kQualities[] = {u"IDS_QUALITY_BEST", u"IDS_QUALITY_HIGH",
                                          u"IDS_QUALITY_NORMAL", u"IDS_QUALITY_LOW",
                                          u"IDS_QUALITY_LOWEST"};

std::vector<uint16_t> in_order(const std::map<int32_t, uint16_t>& codes) {
    std::vector<uint16_t> result;
    for (const auto& [position, code] : codes) result.push_back(code);
    return result;
}

}  // namespace

std::vector<uint16_t> quality_codes(PictureUse use) {
    std::map<int32_t, uint16_t> codes;
    SetupManager().CreateQualityData(current_ctx() ? current_ctx()->GetSvrModel() : 0,
                                     static_cast<uint16_t>(use), codes);
    return in_order(codes);
}

std::vector<uint16_t> resolution_codes(uint16_t standard) {
    std::map<int32_t, uint16_t> codes;
    SetupManager().CreateResolutionData(current_ctx() ? current_ctx()->GetSvrModel() : 0, standard,
                                        codes);
    return in_order(codes);
}

std::u16string quality_text(uint16_t code) {
    const size_t step = code & kStepBits;
    return step && step <= std::size(kQualities) ? LoadStringW(kQualities[step - 1]) : u"";
}

std::u16string size_text(SIZE size) { return format(u"%d×%d", size.cx, size.cy); }

}  // namespace zn
