// Settings files that are missing, damaged or cannot be read. The recorder goes on with default
// settings in their place, and tells its owner what to do until he has done it.
#pragma once

#include <string>

namespace zn {

class ServerLog;
class ServerSettings;

// Makes an empty "<name>.bad" for a file that is missing or empty. Call it before the file is made
// anew. A damaged file needs no mark: config/setup_file keeps it as "<name>.bad" when it replaces
// it.
void mark_if_lost(const std::u16string& path);
// Whether there is a "<name>.bad". The owner deletes it when he has checked the settings.
bool was_lost(const std::u16string& path);
// Call it when these settings were saved anew, or loaded from a copy. The owner need not check
// "<name>.bad" any more, so it becomes "<name>.old".
void note_saved_anew(const std::u16string& path);

// Logs a line for each settings file that is lost or cannot be read.
void tell_lost_settings(ServerSettings& settings, ServerLog& log);
// Logs why the settings that a console has sent could not be saved to this file.
void tell_unsaved(const std::u16string& path, bool came_whole, ServerLog& log);

}  // namespace zn
