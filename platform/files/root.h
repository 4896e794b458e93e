// The PC as a folder: everything that its programs share lies below one root.
#pragma once

#include <string>

namespace platform {

// $ZORVANE_ROOT, by default "zorvane" in the user's data folder. Made on first use with all that
// belongs in it, readable by its owner alone.
const std::string& root_folder();

// The native folder in which this library lies, and the programs beside it.
std::string built_folder();

// Whether this program is installed, and not one that runs in the folder where it was built.
bool is_installed();

// A new inotify descriptor, readable when a file right in the root was written, replaced or given
// to another user; -1 when the user has too many of them.
int watch_root();

// Makes a native folder with all that is missing above it, for its owner alone.
bool make_folders(const std::string& path);

// Links the programs in `from`, with the folders that they use, into a PC's program folder. If
// `from` holds the recorder's program, the new links replace existing ones, so that a program that
// a user starts in `from` finds the others of its own build. If not, they only fill gaps (a dead
// link is one), because `from` may be gone tomorrow: it may be a console on a stick. An installer's
// folder gives no links.
void link_programs(const std::string& from, const std::string& program_folder);

// Where the programs lie, and their settings beside them. Relative paths start here.
constexpr char16_t kProgramFolder[] = u"C:\\zorvane";

}  // namespace platform
