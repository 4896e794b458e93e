// The version that works, kept beside the program folder while another one is installed. It stays
// there until that one has proven itself: an agent that finds it at its start was killed in
// between, and puts it back.
//
// Files are kept by hard links, which take neither time nor room, and links as links. What programs
// write there (their settings, lists and packages) is neither kept nor put back.
#pragma once

namespace zn {

bool keep_version();  // false when there was no way: nothing is kept
bool has_kept_version();
// May be repeated after it was interrupted anywhere.
bool put_version_back();
void forget_kept_version();

}  // namespace zn
