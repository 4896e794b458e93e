#include "app/panels/shared/camera_name.h"

#include "app/panels/shared/panel_help.h"
#include "services/events/event_words.h"

namespace zn {
namespace {

std::u16string name_of(const AppCtx* recorder, int camera) {
    const char16_t* const name = recorder ? recorder->GetCamName(camera) : nullptr;
    return name_or_number(LoadStringW(u"IDS_CAMERA"), camera, name ? name : u"");
}

}  // namespace

std::u16string camera_name(int camera) { return name_of(current_ctx(), camera); }

std::u16string camera_names(const AppCtx* recorder, uint64_t cameras) {
    const int count = recorder ? recorder->GetCamCount() : 0;
    const uint64_t all = count < 64 ? (uint64_t{1} << count) - 1 : ~uint64_t{0};
    if (count > 1 && (cameras & all) == all) return LoadStringW(u"IDS_APPLY_ALL");
    std::u16string names;
    for (int camera = 0; camera < 64; ++camera) {
        if (cameras >> camera & 1)
            names += (names.empty() ? u"" : u", ") + name_of(recorder, camera);
    }
    return names;
}

}  // namespace zn
