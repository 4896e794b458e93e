// The PC as a folder: everything that its programs share lies below one root.
#pragma once

#include <string>

namespace platform {

// $ZORVANE_ROOT, by default "zorvane" in the user's data folder. Made on first use with all that
// belongs in it, readable by its owner alone.
const std::string& root_folder();

// Where the build put programs and libraries: the native folder of this library.
std::string built_folder();

// Whether this program is an owner's, and not one that he tries in the folder where it was built.
bool is_installed();

// A new inotify, readable when a file right in the root was written, replaced or given to somebody;
// -1 when the user has no more.
int watch_root();

// Makes a native folder with all that is missing above it, for its owner alone.
bool make_folders(const std::string& path);

// Links the programs in `from`, with the folders that they use, into a PC's program folder. Of a
// folder that holds the recorder's program the last one wins: what a user starts finds the others
// of its own build. A console or viewer that was brought along only fills gaps (a dead link is
// one), for it may be gone tomorrow. An installer's folder gives no links.
void link_programs(const std::string& from, const std::string& program_folder);

// Where the programs lie, and their settings beside them. Relative paths start here.
constexpr char16_t kProgramFolder[] = u"C:\\zorvane";

}  // namespace platform
