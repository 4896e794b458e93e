#include "app/panels/timeline/event_kinds.h"

#include <bit>
#include <utility>

#include "gui/engine/loaders/loaders.h"

namespace zn {
namespace {

constexpr std::pair<uint32_t, const char16_t*> kTexts[] = {
    {kEventContinuous, u"IDS_EVT_NORMAL"}, {kEventMotion, u"IDS_EVT_MOTION"},
    {kEventAlarm, u"IDS_EVT_ALARM"},       {kEventVideoLoss, u"IDS_EVT_VIDLOSS"},
    {kEventInstant, u"IDS_EVT_INSTANT"},   {kEventPos, u"IDS_EVT_ATMPOS"},
    {kEventAtm, u"IDS_EVT_ATMPOS"},        {kEventObject, u"IDS_EVT_OBJWCH"},
    {kEventPreAlarm, u"IDS_EVT_PREARM"},   {kEventAudio, u"IDS_EVT_AUDIO"},
};

// Of several kinds, the first of these gives the colour.
constexpr uint32_t kByWeight[] = {kEventAudio,   kEventPreAlarm, kEventAlarm,
                                  kEventInstant, kEventPos,      kEventAtm,
                                  kEventObject,  kEventMotion,   kEventVideoLoss};

}  // namespace

uint32_t kinds_of(const PKB_TIMELINE_RSP::Span& span) {
    uint32_t kinds = 0;
    for (const auto& cause : span.causes) kinds |= cause.kind;
    return kinds;
}

const char16_t* event_text(uint32_t kinds) {
    const uint32_t kind = kinds & kEventPreAlarm ? kEventPreAlarm
                          : kinds & kEventAudio  ? kEventAudio
                                                 : EventKind(kinds);
    for (const auto& [known, text] : kTexts) {
        if (known == kind) return LoadStringW(text);
    }
    return LoadStringW(u"IDS_EVT_ETC");
}

int timeline_type(uint32_t kinds) {
    for (const uint32_t kind : kByWeight) {
        if (kinds & kind) return std::countr_zero(kind);
    }
    return std::countr_zero<uint32_t>(kEventContinuous);
}

}  // namespace zn
