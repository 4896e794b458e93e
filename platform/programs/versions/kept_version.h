// While another version is installed, and until that one has proven itself, the version that works
// is kept beside its folder. An upgrade agent that finds a kept version when it starts puts that
// version back: an earlier upgrade was interrupted, or could not put it back itself.
//
// Files are kept as hard links, which take neither time nor room, and symbolic links are copied.
// Only what an installer has brought is kept and put back. Settings, lists and packages, which
// programs write in the same folder, stay as they are, and so do the files of an owner who has
// installed the suite among them.
#pragma once

namespace platform {

// What an installer notes in the registry about the version that it has installed; "Path" is its
// folder.
constexpr char16_t kVersionKey[] = u"SOFTWARE\\Zorvane";
constexpr const char16_t* kVersionValues[] = {u"Path", u"Version", u"BuildNumber", u"OEM",
                                              u"Model"};

bool keep_version();  // false when one is kept already, or on failure
bool has_kept_version();
// False when none is kept, and then nothing changes. False also on failure. After a failure or an
// interruption it can be repeated.
bool put_version_back();
// To be called also when a version is installed or removed by hand, because the previous one must
// not come back then.
void forget_kept_version();

}  // namespace platform
