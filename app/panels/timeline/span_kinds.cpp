#include "app/panels/timeline/span_kinds.h"

#include <bit>
#include <utility>

#include "gui/engine/loaders/loaders.h"

namespace zn {
namespace {

constexpr std::pair<uint32_t, const char16_t*> kTexts[] = {
    {kRecContinuous, u"IDS_EVT_NORMAL"}, {kRecMotion, u"IDS_EVT_MOTION"},
    {kRecAlarm, u"IDS_EVT_ALARM"},       {kRecVideoLoss, u"IDS_EVT_VIDLOSS"},
    {kRecInstant, u"IDS_EVT_INSTANT"},   {kRecPos, u"IDS_EVT_ATMPOS"},
    {kRecAtm, u"IDS_EVT_ATMPOS"},        {kRecObjectWatch, u"IDS_EVT_OBJWCH"},
    {kRecPrealarm, u"IDS_EVT_PREARM"},   {kRecAudio, u"IDS_EVT_AUDIO"},
};

// Of several kinds, the first of these gives the colour.
constexpr uint32_t kByWeight[] = {kRecAudio, kRecPrealarm,    kRecAlarm,  kRecInstant,  kRecPos,
                                  kRecAtm,   kRecObjectWatch, kRecMotion, kRecVideoLoss};

}  // namespace

uint32_t kinds_of(const PKB_TIMELINE_RSP::Span& span) {
    uint32_t kinds = 0;
    for (const auto& cause : span.causes) kinds |= cause.kind;
    return kinds;
}

const char16_t* event_text(uint32_t kinds) {
    const uint32_t kind = kinds & kRecPrealarm ? kRecPrealarm
                          : kinds & kRecAudio  ? kRecAudio
                                               : RecordKind(kinds);
    for (const auto& [known, text] : kTexts) {
        if (known == kind) return LoadStringW(text);
    }
    return LoadStringW(u"IDS_EVT_ETC");
}

int timeline_type(uint32_t kinds) {
    for (const uint32_t kind : kByWeight) {
        if (kinds & kind) return std::countr_zero(kind);
    }
    return std::countr_zero<uint32_t>(kRecContinuous);
}

}  // namespace zn
