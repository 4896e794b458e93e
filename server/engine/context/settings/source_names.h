// What the settings call the recorder's cameras and contacts: "Camera 2 (Door)".
#pragma once

#include <string>

#include "services/events/event_words.h"

namespace zn {

class ServerSettings;

std::u16string camera_text(ServerSettings& settings, int camera);
std::u16string alarm_output_text(ServerSettings& settings, int output);
std::u16string source_text(ServerSettings& settings, EventKind kind, int index);

}  // namespace zn
