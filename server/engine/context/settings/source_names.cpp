#include "server/engine/context/settings/source_names.h"

#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "server/engine/context/settings/server_settings.h"

namespace zn {
namespace {

template <class Record>
std::u16string text_of(ServerSettings& settings, const char16_t* noun, int index) {
    return number_and_name(noun, index, settings.Get<Record>()->items.get(index).szName.c_str());
}

}  // namespace

std::u16string camera_text(ServerSettings& settings, int camera) {
    return text_of<cfgSET_CAMERA>(settings, kCameraNoun, camera);
}

std::u16string alarm_output_text(ServerSettings& settings, int output) {
    return text_of<cfgSET_ARMOUT>(settings, kAlarmOutputNoun, output);
}

std::u16string source_text(ServerSettings& settings, EventKind kind, int index) {
    return kind == kEventAlarmIn ? text_of<cfgSET_ARMIN>(settings, source_noun(kind), index)
                                 : camera_text(settings, index);
}

}  // namespace zn
