// Settings files that are missing, damaged or cannot be read. The recorder goes on with the first
// values of what they held, and tells its owner what to do until he has done it.
#pragma once

#include <string>

namespace zn {

class ServerLog;
class ServerSettings;

// A damaged file is kept as "<name>.bad" when another takes its place. Of one that is gone or empty
// there is nothing to keep, so an empty copy stands for it. Call it before the file is made anew.
void mark_if_lost(const std::u16string& path);
// Whether such a copy lies there, which its owner deletes when he has looked.
bool was_lost(const std::u16string& path);
// Its owner has saved these settings anew, or loaded them from a copy: what is left of the old ones
// needs no look any more, and becomes "<name>.old".
void note_saved_anew(const std::u16string& path);

// A line for each file that is lost or cannot be read. At every start.
void tell_lost_settings(ServerSettings& settings, ServerLog& log);
// Why the file has not taken the settings that a console has sent.
void tell_unsaved(const std::u16string& path, bool came_whole, ServerLog& log);

}  // namespace zn
